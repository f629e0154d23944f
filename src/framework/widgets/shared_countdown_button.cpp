/*
 * Runs a countdown that ends with a tap to use, a tap to skip, or the time running out, which
 * counts as a skip. All three pass through choose(), which calls stop() before the action, so
 * _running is already false and a further tap does nothing. initialize() sets the actions and the
 * time but leaves the buttons resting; startButtonCountDown() wakes them, and can be called again
 * for a new round.
 */
#include "framework/widgets/shared_countdown_button.hpp"

#include "common/audio/sound_player.hpp"
#include "engine/motion/fade.hpp"

const ClassInfo SharedCountDownButton::info(
    "SharedCountDownButton", &Component::info, makes<SharedCountDownButton>(),
    {field("_useButton", &SharedCountDownButton::_useButton), field("_skipButton", &SharedCountDownButton::_skipButton),
     field("_skipTextButton", &SharedCountDownButton::_skipTextButton),
     field("_buttonFill", &SharedCountDownButton::_buttonFill),
     field("_buttonTimeDownImage", &SharedCountDownButton::_buttonTimeDownImage),
     field("_buttonTimeDownGroup", &SharedCountDownButton::_buttonTimeDownGroup),
     field("_timeCountDownClip", &SharedCountDownButton::_timeCountDownClip),
     field("_timerDuration", &SharedCountDownButton::_timerDuration), field("_used", &SharedCountDownButton::_used),
     field("_skipped", &SharedCountDownButton::_skipped)},
    {method("startButtonCountDown", &SharedCountDownButton::startButtonCountDown),
     method("tapUse", &SharedCountDownButton::tapUse), method("tapSkip", &SharedCountDownButton::tapSkip)});

void SharedCountDownButton::onCreated() {
    setInteractable(false);
    flash(false);
}

void SharedCountDownButton::initialize(Action onUse, Action onSkip, float duration) {
    _onUse = std::move(onUse);
    _onSkip = std::move(onSkip);
    _timerDuration = duration;
    setInteractable(false);
}

void SharedCountDownButton::startButtonCountDown() {
    // Ends an earlier round without running its action, so that two sequences never drain the fill
    // at once.
    stop();
    fill(1);
    setInteractable(true);
    _running = true;
    _countDown = Sequence(this);
    _countDown.wait(1)
        .append(tween::between(this, 1.f, 0, _timerDuration, [this](float left) { fill(left); }).ease(Ease::Linear))
        .insertCall(1 + _timerDuration / 2, [this] { startFlashing(); })
        .onComplete([this] { tapSkip(); });
}

void SharedCountDownButton::tapUse() {
    if (!_running) return;
    // A use empties the fill at once; a skip leaves it as it stands.
    fill(0);
    choose(_onUse, _used);
}

void SharedCountDownButton::tapSkip() {
    if (_running) choose(_onSkip, _skipped);
}

// The action is taken by value, so it stays whole even if it calls initialize() and replaces the
// field that it came from.
void SharedCountDownButton::choose(Action action, const Bindings& bindings) {
    stop();
    Bindings authored = bindings;  // the action may end this object
    if (action) action();
    call(authored);
}

void SharedCountDownButton::stop() {
    _running = false;
    setInteractable(false);
    _countDown.kill();
    _flashing.kill();
    // The kill may have come while the light was on.
    flash(false);
}

// Once a second, with a tick.
void SharedCountDownButton::startFlashing() {
    _flashing = Sequence(this);
    _flashing
        .call([this] {
            flash(true);
            if (!_timeCountDownClip.empty()) SoundPlayer::PlaySound(_timeCountDownClip);
        })
        .wait(0.3)
        .call([this] { flash(false); })
        .wait(0.7)
        .loops(-1);
}

void SharedCountDownButton::flash(bool on) {
    if (_buttonTimeDownGroup) _buttonTimeDownGroup->setAlpha(on ? 1 : 0);
}

void SharedCountDownButton::fill(float amount) {
    for (auto& image : {_buttonFill, _buttonTimeDownImage})
        if (image) image->setFillAmount(amount);
}

void SharedCountDownButton::setInteractable(bool interactable) {
    for (auto& button : {_useButton, _skipButton, _skipTextButton})
        if (button) button->setResting(!interactable);
}
