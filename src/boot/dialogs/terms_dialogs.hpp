#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class Label;

// Base of the dialog in which the start itself asks for consent to the terms, and waits for it.
class AbstractModalTOS : public MonoModal {
    REGISTERED_CLASS
public:
    Event<> onTOSAccept;  // the server knows
    void handleAcceptTOS();
    void processInput() override {}
};

// That dialog in this game.
class ModalStartUpTerms : public AbstractModalTOS {
    REGISTERED_CLASS
public:
    void make() override;

private:
    Ref<Label> _linkText;
};

// The welcome screen's dialog of the terms, for who has never accepted them and for who knows older ones. There is no
// way past it but to accept.
class ModalTermsAccept : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    class StateNeverAccepted;
    class StateTermsUpdated;

    static void Make(Step<ModalTermsAccept> initialization = {}, const Text& prefabKey = "modal_terms_accept");
    Event<> onTapAccepted;  // the server knows

    void make() override;
    void tapAccept();
    void processInput() override {}

private:
    Ref<Button> _acceptButton, _updatedAcceptButton;
    Ref<Label> _linkText, _updatedLinkText;
};
