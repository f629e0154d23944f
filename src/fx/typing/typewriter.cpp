#include "fx/typing/typewriter.hpp"

#include <algorithm>

#include "base/text/characters.hpp"
#include "base/time/clock.hpp"
#include "common/audio/sound_player.hpp"
#include "common/settings/settings.hpp"
#include "engine/input/input.hpp"

const ClassInfo Typewriter::info(
    "Typewriter", &Component::info, makes<Typewriter>(),
    {field("_textBox", &Typewriter::_textBox), field("_charactersPerSecond", &Typewriter::_charactersPerSecond),
     field("_punctuationDelayTime", &Typewriter::_punctuationDelayTime),
     field("_typingSound", &Typewriter::_typingSound), field("_playSoundOnTyping", &Typewriter::_playSoundOnTyping),
     field("_fadeDurationOnStop", &Typewriter::_fadeDurationOnStop),
     field("_skipDisabled", &Typewriter::_skipDisabled)},
    {method("typeOutText", &Typewriter::typeOutText), method("skip", &Typewriter::skip),
     method("hideText", &Typewriter::hideText), method("showText", &Typewriter::showText),
     method("setDisableSound", &Typewriter::setDisableSound), method("setSkipDisabled", &Typewriter::setSkipDisabled)});

float Typewriter::autoSkipTime() {
    return Helpers::settingFloat("typewriter_auto_skip", 1);
}

void Typewriter::hideText() {
    if (_textBox) _textBox->setVisibleCharacters(0);
}
void Typewriter::showText() {
    if (_textBox) _textBox->setVisibleCharacters(SIZE_MAX);
}

void Typewriter::typeOutText() {
    _currentlySkipping = false;
    _phase = Phase::Resting;
    _currentVisibleCharacterIndex = 0;
    stopSound();
    hideText();
    if (!running() || !_textBox) return;
    _phase = Phase::Typing;
    _wait = 0;
    OnTextRevealStarted();
    if (_phase == Phase::Typing) type();
}

void Typewriter::skip() {
    if (std::exchange(_currentlySkipping, true)) return;
    triggerCompleteWithoutFinishingType();
}

void Typewriter::triggerCompleteWithoutFinishingType() {
    _phase = Phase::Resting;
    stopSound();
    showText();
    OnCompleteTextRevealed();
}

void Typewriter::onFrame() {
    auto& touches = Input::current().touches();
    bool tapped = !touches.empty() && touches.front().phase == Touch::Phase::Began;
    if (tapped && !_skipDisabled) skip();
    if (_phase == Phase::Resting) return;
    _wait -= Clock::current().frameTime();
    while (_wait <= 1e-6 && _phase == Phase::Typing) type();
    if (_wait > 1e-6 || _phase != Phase::Complete) return;
    _phase = Phase::Resting;
    OnCompleteTextRevealed();
}

// One character more, and the time until the next.
void Typewriter::type() {
    if (!_textBox) return void(_phase = Phase::Resting);
    auto& characters = _textBox->layout().characters();
    size_t at = _currentVisibleCharacterIndex++;
    if (at + 1 >= characters.size()) {
        showText();
        stopSound();
        _phase = Phase::Complete;
        _wait += autoSkipTime();
        return;
    }
    startSound();
    _textBox->setVisibleCharacters(at + 1);
    constexpr std::u32string_view pauses = U"!,-.:;?";
    bool breath = pauses.find(characters[at].code) != pauses.npos && Characters::isBlank(characters[at + 1].code);
    if (breath) stopSound();
    _wait += breath ? _punctuationDelayTime : 1 / std::max(1.f, _charactersPerSecond);
}

void Typewriter::onDisabled() {
    stopSound();
}

void Typewriter::startSound() {
    if (_typingSound.empty() || !_playSoundOnTyping || _sound) return;
    _sound = SoundPlayer::PlayLoopingSound(_typingSound);
}
void Typewriter::stopSound() {
    if (SoundSource* sound = _sound.get()) sound->fadeOut(_fadeDurationOnStop);
    _sound = nullptr;
}
