#pragma once

#include "framework/standard_dialogs/modal_text_input.hpp"
#include "framework/states/mono_state_machine.hpp"

class Button;
class InputField;
class ModalPickEmoji;

// The button beside an input field that opens the choice of emojis for it. Phones have theirs on the keyboard, so there
// it does not show.
class EmojiPlacer : public MonoStateMachine, public ITextInserter {
    REGISTERED_CLASS
public:
    void tapEmoji(bool isChat);
    void setInput(InputField* input) override;
    ModalPickEmoji* modalEmoji() const;  // while it is open

private:
    class ParentState;
    class StateModalClosed;
    class StateModalOpened;
    void onStarted() override;

    Ref<InputField> _input;
    Ref<ModalPickEmoji> _modal;
    ScopedConnection _cleaning;
};
