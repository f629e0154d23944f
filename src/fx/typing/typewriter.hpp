#pragma once

#include "engine/sound/source.hpp"
#include "engine/text/label.hpp"

// Reveals a label's text letter by letter, with a breath behind commas and full stops and the sound of a quill. A tap
// anywhere shows the rest.
class Typewriter : public Component {
    REGISTERED_CLASS
public:
    Event<> OnTextRevealStarted;
    // After the last letter and a pause that the server sets, or at once by a skip. A tap on a text that stands there
    // already tells it once more.
    Event<> OnCompleteTextRevealed;

    void typeOutText();
    void skip();
    void triggerCompleteWithoutFinishingType();
    void hideText();
    void showText();
    void setDisableSound(bool disable) { _playSoundOnTyping = !disable; }
    void setSkipDisabled(bool disabled) { _skipDisabled = disabled; }

    static float autoSkipTime();  // seconds of that pause
    Label* richLabelText() const { return _textBox.get(); }

protected:
    void onFrame() override;
    void onDisabled() override;

private:
    enum class Phase : uint8_t { Resting, Typing, Complete };  // Complete: waits before it tells
    void type();
    void startSound();
    void stopSound();

    // Authored.
    Ref<Label> _textBox;
    float _charactersPerSecond = 50, _punctuationDelayTime = 0.3f;
    Text _typingSound;
    bool _playSoundOnTyping = false;
    float _fadeDurationOnStop = 0.25f;
    bool _skipDisabled = false;

    Phase _phase = Phase::Resting;
    size_t _currentVisibleCharacterIndex = 0;
    double _wait = 0;
    Ref<SoundSource> _sound;
    bool _currentlySkipping = false;
};
