/*
 * Runs a switch with two states, from reading the server's value to saving the player's choice. At
 * the start it enters the state that getServerState names; after that, taps flip it. Saving goes
 * through the subclass's saveToServer, and afterServerCall settles the waiting callback.
 * SwitchKnob listens to a state machine and moves its object to match.
 */
#include "framework/buttons/shared_toggle.hpp"

#include "common/audio/sound_player.hpp"
#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/canvas.hpp"
#include "fx/sequence/polishing_sequence.hpp"
#include "net/pipeline/server_request.hpp"

class SharedToggle::ParentState : public StateOf<SharedToggle> {};
class SharedToggle::StateOn : public ParentState {
    // _isOn is written by the states alone, so it follows the machine however a subclass overrides
    // toggleOn and toggleOff.
    void enter() override { _m->_isOn = true; }
};
class SharedToggle::StateOff : public ParentState {
    void enter() override { _m->_isOn = false; }
};

const ClassInfo SharedToggle::info("SharedToggle", &MonoStateMachine::info, nullptr,
                                   {field("_dimRaycaster", &SharedToggle::_dimRaycaster),
                                    field("_dim", &SharedToggle::_dim), field("_clipOn", &SharedToggle::_clipOn),
                                    field("_clipOff", &SharedToggle::_clipOff)},
                                   {method("tapToggle", &SharedToggle::tapToggle)});
const ClassInfo SwitchKnob::info("SwitchKnob", &Component::info, makes<SwitchKnob>(),
                                 {field("_switch", &SwitchKnob::_switch), field("_way", &SwitchKnob::_way)});

void SharedToggle::onStarted() {
    _isActive = true;
    // This takes the same path as a tap, so the toggle actions run now too, but with _touched
    // still false.
    getServerState() ? toggleOn() : toggleOff();
}

void SharedToggle::onDestroyed() {
    MonoStateMachine::onDestroyed();
    // Dropped before the last save, so that its reply cannot call somebody who waited for an
    // earlier one.
    _callback = {};
    if (_isActive && _touched) saveToServer();
}

void SharedToggle::tapToggle() {
    // Before the first state there is nothing to flip.
    if (!state()) return;
    _touched = true;
    const Text& sound = isOn() ? _clipOff : _clipOn;
    if (!sound.empty()) SoundPlayer::PlaySound(sound);
    isOn() ? toggleOff() : toggleOn();
}

void SharedToggle::toggleOn() {
    toState<StateOn>();
    if (actionToggleOn) actionToggleOn(true);
}

void SharedToggle::toggleOff() {
    toState<StateOff>();
    if (actionToggleOff) actionToggleOff(false);
}

void SharedToggle::sendStateToServer(Action callback) {
    _callback = std::move(callback);
    saveToServer();
}

void SharedToggle::afterServerCall(const ServerRequest& request) {
    // Taken out before it is called, so the callback may itself ask for another save. A failed
    // reply discards it.
    Action callback = std::exchange(_callback, {});
    if (callback && request.wasSuccessful()) callback();
}

std::function<void(const ServerRequest&)> SharedToggle::anticipate(const Text& column) const {
    TabulonRowPtr row = Game::Me()->personal();
    int32_t before = row->getInt(column), chosen = isOn();
    row->set(column, chosen);
    // Captures copies and not the switch, so it may outlive the page. The old value returns only
    // if the column still holds this choice: after 0 to 1 and back to 0, a refusal of the 1
    // changes nothing.
    return [=](const ServerRequest& reply) {
        if (!reply.wasSuccessful() && row->getInt(column) == chosen) row->set(column, before);
    };
}

void SwitchKnob::onCreated() {
    _switch->onStateChanged.add(this, [this](MonoState*, MonoState* before) {
        _slide.kill();
        // The first state has none before it, so the knob is placed at once; later changes slide.
        // With a _way of 20 it stands at 20 or -20.
        _slide = tween::moveXTo(object(), _switch->stateName() == "StateOn" ? _way : -_way, before ? 0.16 : 0)
                     .ease(Ease::OutBack, 1.2);
    });
}
