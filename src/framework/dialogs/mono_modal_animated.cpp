#include "framework/dialogs/mono_modal_animated.hpp"

#include "base/time/clock.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/on_its_way.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/screens/waiting_veil.hpp"

namespace {
const EnumNames<MonoModalAnimated::AnimationMode> modes("MonoModalAnimated.AnimationMode",
                                                        {{"Basic", MonoModalAnimated::AnimationMode::Basic},
                                                         {"None", MonoModalAnimated::AnimationMode::None}});

constexpr double sliding = 0.75, turning = 0.25;
constexpr double appearing = 0.25, vanishing = 0.15;
constexpr double unveiling = 0.45;              // by then the panel has left the screen
constexpr float tiltedIn = -10, tiltedOut = 5;  // degrees

// Without what it is written on, a dialog's text cannot be read.
bool frameIsOnItsWay(const Object& panel) {
    constexpr float share = 0.2f;  // of the panel
    auto isFrame = [least = share * panel.width() * panel.height()](const Image& image) {
        return image.sprite() && image.object().width() * image.object().height() > least;
    };
    return std::ranges::any_of(panel.getAllBelow<Image>(),
                               [&](Image* image) { return isFrame(*image) && isOnItsWay(*image->sprite()); });
}

// Not for ever: whoever has no line at all reads it without.
void waitForFrame(MonoModalAnimated& dialog, Sequence way, const Object& panel) {
    constexpr double longest = 4;
    std::shared_ptr<void> veil(nullptr, [uncover = WaitingVeil::cover()](void*) { uncover(); });
    way.pause();
    dialog.eachFrame([=, &dialog, &panel, end = Clock::current().gameTime() + longest]() mutable {
        if (Clock::current().gameTime() < end && !dialog.closing() && frameIsOnItsWay(panel)) return true;
        veil.reset();
        way.play();
        return false;
    });
}

Vec2 belowTheScreen(const Object& panel, const Object* layer) {
    return panel.anchoredPosition() - Vec2{0, 1.25f * (layer ? layer->size().y : 0) + 100};
}
}  // namespace

const ClassInfo MonoModalAnimated::info("MonoModalAnimated", &MonoModal::info, makes<MonoModalAnimated>(),
                                        {field("_animationMode", &MonoModalAnimated::_animationMode),
                                         field("_modal", &MonoModalAnimated::_modal),
                                         field("_introEase", &MonoModalAnimated::_introEase),
                                         field("_outroEase", &MonoModalAnimated::_outroEase),
                                         field("_animateOnMake", &MonoModalAnimated::_animateOnMake)},
                                        {method("closeNoAnimation", &MonoModalAnimated::closeNoAnimation)});

void MonoModalAnimated::make() {
    if (_animateOnMake && slides()) rootCanvasGroup().setAlpha(0);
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

// What stands beside the panel fades in and out, while the panel itself is out of sight.
Sequence MonoModalAnimated::intro() {
    if (slides()) {
        _targetPos = _modal->anchoredPosition();
        _enterPos = belowTheScreen(*_modal, object().parent());
        _modal->setAnchoredPosition(_enterPos);
        _modal->setRotation(tiltedIn);
        rootCanvasGroup().setAlpha(0);
    }
    Sequence way = slide(_targetPos, _introEase, 0);
    if (slides()) way.insert(0, tween::fadeTo(rootCanvasGroup(), 1, appearing));
    if (slides() && frameIsOnItsWay(*_modal)) waitForFrame(*this, way, *_modal);
    return way.call([this] { afterIntro(); });
}

void MonoModalAnimated::afterIntro() {
    setMoving(false);
}

void MonoModalAnimated::close() {
    if (!closing()) outro();
}

Sequence MonoModalAnimated::outro() {
    setClosing();
    if (slides() && _enterPos == Vec2{})
        _enterPos = belowTheScreen(*_modal, object().parent());  // it has come in by a way of its own
    Sequence way = slide(_enterPos, _outroEase, tiltedOut);
    if (slides()) {
        way.insert(unveiling - vanishing, tween::fadeTo(rootCanvasGroup(), 0, vanishing).ease(Ease::InQuad));
        way.insertCall(unveiling, [this] { rootCanvasGroup().setTakesTaps(false); });  // as its veil does by then
        if (ModalBlocker* veil = blocker(); veil && veil->isFadeBlocker()) veil->fadeBlocker(unveiling);
    }
    way.call([this] { closeNoAnimation(); });
    onLeaving();
    return way;
}

void MonoModalAnimated::closeNoAnimation() {
    MonoModal::close();
}
