/*
 * Adds a timed hold, a breathing loop and companions that shrink along to the plain button. A
 * press stops the breath and starts the hold timer; a release, or a hold that ends the press, lets
 * the breath start again. _holdFired links the steps: once the hold has fired, the click is
 * dropped, and with _clearAfterHold so is the later release.
 */
#include "framework/buttons/anim_button.hpp"

#include "engine/motion/move.hpp"
#include "framework/buttons/multi_image_target.hpp"

const ClassInfo AnimButton::info(
    "AnimButton", &Button::info, makes<AnimButton>(),
    {field("_animateScale", &AnimButton::_animateScale), field("_duration", &AnimButton::_duration),
     field("_downDuration", &AnimButton::_downDuration), field("_clearAfterHold", &AnimButton::_clearAfterHold),
     field("_scaleDownSize", &AnimButton::_scaleDownSize), field("_scaleUpSize", &AnimButton::_scaleUpSize),
     field("_upDuration", &AnimButton::_upDuration), field("_flip", &AnimButton::_flip),
     field("_affectedTransformList", &AnimButton::_affectedTransformList),
     field("_afterClick", &AnimButton::_afterClick), field("_pointerDown", &AnimButton::_pointerDown),
     field("_pointerUp", &AnimButton::_pointerUp), field("_pointerHold", &AnimButton::_pointerHold)},
    {method("manualInteractableChange", &AnimButton::manualInteractableChange),
     method("stopLooping", &AnimButton::stopLooping)});

const ClassInfo ButtonController::info("ButtonController", &AnimButton::info, makes<ButtonController>());

void AnimButton::onCreated() {
    Button::onCreated();
    // The factor multiplies the authored scale, and a flip negates x alone: (1, 1) with a
    // _scaleUpSize of 1.2 and _flip becomes (-1.2, 1.2).
    if (_flip || _scaleUpSize != 1)
        moving().setScale(moving().scale() * Vec2{_flip ? -_scaleUpSize : _scaleUpSize, _scaleUpSize});
}

void AnimButton::onEnabled() {
    Button::onEnabled();
    if (_animateScale) breathe();
}

void AnimButton::onDisabled() {
    // Otherwise the timer could still fire a hold on a button that is switched off.
    _hold.stop();
    rest();
    Button::onDisabled();
}

void AnimButton::show(State state, bool instantly) {
    // The old state is read before Button::show gets the new one. The companions move only on
    // entering or leaving Pressed, so going from Normal to Highlighted leaves them alone.
    bool pressed = state == State::Pressed, changes = pressed || this->state() == State::Pressed;
    Button::show(state, instantly);
    MultiImageTarget::show(*this, state, instantly);
    // They come back to a scale of 1 and not to an authored one, so they should stand at 1 in the
    // template.
    for (auto& other : _affectedTransformList)
        if (other && changes)
            tween::scaleTo(*other, pressed ? _scaleDownSize : 1, instantly ? 0 : pressed ? 0.07 : _upDuration);
}

// Pressing and holding

void AnimButton::onPress(const PointerEvent& event) {
    rest();
    Button::onPress(event);
    _holdFired = false;
    // Without a listener no timer runs, and a long press remains a tap.
    if (!_pointerHold.empty() || !onHold.empty())
        _hold = afterSeconds(_downDuration, [this, event] { holdFor(event); });
    call(_pointerDown);
}

void AnimButton::holdFor(const PointerEvent& event) {
    // The button may have stopped answering during the wait; _holdFired then stays false.
    if (!answers()) return;
    _holdFired = true;
    if (_clearAfterHold) letGo(event);
    // The bindings may destroy the button, so the event is raised only if it is still there.
    Ref<AnimButton> self(this);
    call(_pointerHold);
    if (self) onHold();
}

void AnimButton::onRelease(const PointerEvent& event) {
    _hold.stop();
    // Returning here also means that _pointerUp is not called for such a press.
    if (_holdFired && _clearAfterHold) return;  // it ended with the hold
    letGo(event);
    call(_pointerUp);
}

void AnimButton::letGo(const PointerEvent& event) {
    Button::onRelease(event);
    if (_animateScale) breathe();
}

void AnimButton::onClick(const PointerEvent& event) {
    if (_holdFired) return;
    Ref<AnimButton> self(this);
    Button::onClick(event);
    if (self) call(_afterClick);
    if (self) afterClick();
}

// Breathing

void AnimButton::breathe() {
    // Enabling and letting go both come here; a breath under way goes on instead of starting over.
    if (_breath.active()) return;
    // The share runs from 0 to 1 and back, so the size swings between 1 and 1.03; by default 1.2
    // each way.
    _breath = tween::between(this, 0.f, 1, _duration, [this](float share) { giveWay(1 + 0.03f * share); })
                  .ease(Ease::InOutSine)
                  .loops(-1, Loop::Yoyo)
                  .delay(0.3);  // a release comes to rest first
}

void AnimButton::rest() {
    // The size is put back before the kill, or the button would stay as large as the breath had
    // made it.
    if (_breath.active()) giveWay(1);
    _breath.kill();
}

void AnimButton::stopLooping() {
    rest();
    // With the flag cleared, neither enabling nor letting go starts the breath again.
    _animateScale = false;
}
