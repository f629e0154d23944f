#include "framework/dialogs/mono_modal_animated.hpp"

#include "engine/motion/move.hpp"
#include "framework/dialogs/modal_blocker.hpp"

namespace {
const EnumNames<MonoModalAnimated::AnimationMode> modes("MonoModalAnimated.AnimationMode",
                                                        {{"Basic", MonoModalAnimated::AnimationMode::Basic},
                                                         {"None", MonoModalAnimated::AnimationMode::None}});

constexpr double sliding = 0.75, turning = 0.25, unveiling = 0.45;  // by then the panel has left the screen
constexpr float tiltedIn = -10, tiltedOut = 5;                      // degrees
}  // namespace

const ClassInfo MonoModalAnimated::info("MonoModalAnimated", &MonoModal::info, makes<MonoModalAnimated>(),
                                        {field("_animationMode", &MonoModalAnimated::_animationMode),
                                         field("_modal", &MonoModalAnimated::_modal),
                                         field("_introEase", &MonoModalAnimated::_introEase),
                                         field("_outroEase", &MonoModalAnimated::_outroEase),
                                         field("_animateOnMake", &MonoModalAnimated::_animateOnMake)},
                                        {method("closeNoAnimation", &MonoModalAnimated::closeNoAnimation)});

void MonoModalAnimated::make() {
    MonoModal::make();
    if (_animateOnMake) intro();
}

Sequence MonoModalAnimated::slide(Vec2 to, AnimationEase ease, float tilt) {
    setMoving(true);
    _motion.kill();
    _motion = Sequence(this);
    if (slides())
        _motion.append(tween::moveTo(_modal, to, sliding).ease(AnimationCurveLibrary::GetCurve(ease)))
            .insert(turning, tween::turnTo(_modal, tilt, turning));
    return _motion;
}

Sequence MonoModalAnimated::intro() {
    if (slides()) {
        _targetPos = _modal->anchoredPosition();
        _enterPos = _targetPos - Vec2{0, 1.25f * CanvasManager::SizeDelta().y + 100};
        _modal->setAnchoredPosition(_enterPos);
        _modal->setRotation(tiltedIn);
    }
    return slide(_targetPos, _introEase, 0).call([this] { afterIntro(); });
}

void MonoModalAnimated::afterIntro() {
    setMoving(false);
}

void MonoModalAnimated::close() {
    if (!closing()) outro();
}

Sequence MonoModalAnimated::outro() {
    setClosing();
    if (ModalBlocker* veil = blocker(); slides() && veil && veil->isFadeBlocker()) veil->fadeBlocker(unveiling);
    Sequence way = slide(_enterPos, _outroEase, tiltedOut).call([this] { closeNoAnimation(); });
    onLeaving();
    return way;
}

void MonoModalAnimated::closeNoAnimation() {
    MonoModal::close();
}
