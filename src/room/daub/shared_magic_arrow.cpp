/*
 * Makes an arrow that waits unseen at its parent, turns to a target and flies there once fired.
 * initArrow() must come before each shot, as it brings the arrow back and stores the target that
 * fireArrow() reads.
 */
#include "room/daub/shared_magic_arrow.hpp"

#include <numbers>

#include "common/templates/templates.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"

using Arrow = SharedMagicArrow;

const ClassInfo Arrow::info("SharedMagicArrow", &MonoStateMachine::info, makes<Arrow>(),
                            {field("_trail", &Arrow::_trail), field("_arrowCanvas", &Arrow::_arrowCanvas),
                             field("_arrowTransform", &Arrow::_arrowTransform),
                             field("_arrowScaledownPoint", &Arrow::_arrowScaledownPoint),
                             field("_arrowScaledownValue", &Arrow::_arrowScaledownValue),
                             field("_arrowScaledownDuration", &Arrow::_arrowScaledownDuration)});

Arrow* Arrow::Make(Object* target, Object* parent, const Text& key) {
    auto* arrow = Helpers::CreatePrefab<Arrow>(key);
    if (arrow) arrow->initialize(target, parent);
    return arrow;
}

void Arrow::initialize(Object* target, Object* parent) {
    _arrowParent = parent;
    initArrow(target);
}

void Arrow::initArrow(Object* target) {
    _arrowTarget = target;
    // Hidden before it moves, so that the way back to the parent isn't seen.
    showFlying(false);
    object().setParent(_arrowParent.get());
    object().setLocalPosition({});
    object().setScale(1);
    if (!target || !_arrowParent) return;
    // Measured from the parent, where the arrow now lies. A target straight along positive y gives
    // 90 degrees, and one to the right gives 0, which is how the art points.
    Vec2 way = _arrowParent->toLocal(target->worldPosition());
    tween::turnTo(object(), std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float>, 0.15);
}

void Arrow::showFlying(bool flying) {
    if (_arrowCanvas) _arrowCanvas->setAlpha(flying ? 1 : 0);
    // The last shot left it shrunk.
    if (_arrowTransform && flying) _arrowTransform->setScale(1);
    if (!_trail) return;
    _trail->object().setActive(flying);
    if (flying)
        _trail->restart();
    else
        _trail->stop();
}

Sequence Arrow::fireArrow(double duration, Action callback) {
    // The end is fixed here, so a target that moves later isn't followed. Without a target the
    // arrow stays where it is.
    Vec2 end = (_arrowTarget ? *_arrowTarget : object()).worldPosition();
    return Sequence(this)
        .call([this] { showFlying(true); })
        .append(tween::moveWorldTo(object(), end, duration).ease(Ease::OutSine))
        .insert(_arrowScaledownPoint * duration,
                tween::scaleTo(_arrowTransform, _arrowScaledownValue, _arrowScaledownDuration).ease(Ease::OutSine))
        .call([this] { showFlying(false); })
        .call(std::move(callback));
}
