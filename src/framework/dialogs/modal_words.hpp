#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

// A dialog that is a title and a message, in the player's language at any moment. What one answers is its descendants'.
class ModalWords : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    // For the set-up.
    void initialize(const StringLocalized& message) { _textMessage.setText(message); }
    void initTitle(const StringLocalized& title) { _textTitle.setText(title); }

    void make() override;

protected:
    virtual void showTexts();

private:
    TextLocalized _textTitle, _textMessage;  // with the labels that show them
    Ref<Object> _head;                       // with the title; not there when there is none
};
