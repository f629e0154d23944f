#pragma once

#include "framework/core/promise.hpp"
#include "framework/states/mono_state_machine.hpp"

class Label;

// Types a text out, as mascots speak. What is still to come keeps its place, so that no line jumps. A dialog can end
// the typing when the player taps.
class Teletype : public MonoStateMachine {
    REGISTERED_CLASS
public:
    // Calls when the text was typed to its end, or in the next frame when this goes before; not when another text
    // takes its place.
    void play(const Text& text, Action callback = {});
    // Shows all at once. The callback is then not made: whoever ends the typing goes on by himself.
    void endNow();

    void setSpeed(float characters) { charactersPerSecond = characters; }  // a second

    bool isTyping() const;
    bool isIdle() const;
    Label* richLabelText() const { return _richLabelText.get(); }

    class StateIdle;
    class StateWaiting;
    class StateTyping;

protected:
    void onCreated() override;

private:
    void playText(const Text& text) { play(text); }

    // Authored.
    float charactersPerSecond = 50;
    bool autoPlay = false;  // types the label's own text by itself
    float autoPlayDelay = 0;
    float regularPlayDelay = 0;  // before the first letter
    Ref<Label> _richLabelText;   // the one on this object when none is named

    Promise::Handle _awaited;
};
