#include "framework/buttons/shared_toggle.hpp"

#include "common/audio/sound_player.hpp"
#include "net/pipeline/server_request.hpp"

const ClassInfo SharedToggle::info("SharedToggle", &Toggle::info, nullptr,
                                   {field("_clipOn", &SharedToggle::_clipOn),
                                    field("_clipOff", &SharedToggle::_clipOff)},
                                   {method("tapToggle", &SharedToggle::tapToggle)});

void SharedToggle::onStarted() {
    Toggle::onStarted();
    _started = true;
    getServerState() ? toggleOn() : toggleOff();
}

void SharedToggle::onDestroyed() {
    _callback = {};
    if (_started) saveToServer();
    Toggle::onDestroyed();
}

void SharedToggle::tapToggle() {
    const Text& sound = isOn() ? _clipOff : _clipOn;
    if (!sound.empty()) SoundPlayer::PlaySound(sound);
    isOn() ? toggleOff() : toggleOn();
}

void SharedToggle::toggleOn() {
    setOn(true);
    if (actionToggleOn) actionToggleOn(true);
}

void SharedToggle::toggleOff() {
    setOn(false);
    if (actionToggleOff) actionToggleOff(false);
}

void SharedToggle::sendStateToServer(Action callback) {
    _callback = std::move(callback);
    saveToServer();
}

void SharedToggle::afterServerCall(const ServerRequest& request) {
    Action callback = std::exchange(_callback, {});
    if (callback && request.wasSuccessful()) callback();
}
