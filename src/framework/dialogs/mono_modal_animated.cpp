#include "framework/dialogs/mono_modal_animated.hpp"

#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "framework/dialogs/modal_blocker.hpp"

namespace {
const EnumNames<MonoModalAnimated::AnimationMode> modes("MonoModalAnimated.AnimationMode",
                                                        {{"Basic", MonoModalAnimated::AnimationMode::Basic},
                                                         {"None", MonoModalAnimated::AnimationMode::None}});

constexpr float smallest = 0.85f;
constexpr double arriving = 0.26, appearing = 0.16, leaving = 0.16;
constexpr double overshoot = 2;  // goes to 1.02 on the way from 0.85 to 1
}  // namespace

const ClassInfo MonoModalAnimated::info("MonoModalAnimated", &MonoModal::info, makes<MonoModalAnimated>(),
                                        {field("_animationMode", &MonoModalAnimated::_animationMode),
                                         field("_modal", &MonoModalAnimated::_modal),
                                         field("_animateOnMake", &MonoModalAnimated::_animateOnMake)},
                                        {method("closeNoAnimation", &MonoModalAnimated::closeNoAnimation)});

Object& MonoModalAnimated::panel() const {
    return _modal ? *_modal : object();
}

void MonoModalAnimated::make() {
    MonoModal::make();
    _size = panel().scale();
    if (_animateOnMake) intro();
}

Sequence MonoModalAnimated::intro() {
    setMoving(true);
    _motion.kill();
    _motion = Sequence(this);
    if (_animationMode == AnimationMode::Basic) {
        panel().setScale(_size * smallest);
        rootCanvasGroup().setAlpha(0);
        _motion.append(tween::scaleTo(panel(), _size, arriving).ease(Ease::OutBack, overshoot))
            .join(tween::fadeTo(rootCanvasGroup(), 1, appearing));
    }
    return _motion.call([this] { afterIntro(); });
}

void MonoModalAnimated::afterIntro() {
    setMoving(false);
}

void MonoModalAnimated::close() {
    if (!closing()) outro();
}

Sequence MonoModalAnimated::outro() {
    setClosing();
    setMoving(true);
    _motion.kill();
    _motion = Sequence(this);
    if (_animationMode == AnimationMode::Basic) {
        _motion.append(tween::scaleTo(panel(), _size * smallest, leaving))
            .join(tween::fadeTo(rootCanvasGroup(), 0, leaving));
        if (ModalBlocker* veil = blocker(); veil && veil->isFadeBlocker()) veil->fadeBlocker(leaving);
    }
    return _motion.call([this] { closeNoAnimation(); });
}

void MonoModalAnimated::closeNoAnimation() {
    MonoModal::close();
}
