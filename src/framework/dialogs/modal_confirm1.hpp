#pragma once

#include "framework/dialogs/modal_words.hpp"

// Asks the player something that has a yes and a no. The back key says neither.
class ModalConfirm1 : public ModalWords {
    REGISTERED_CLASS
public:
    class ParentState;
    class StateReady;    // the buttons can be used
    class StateLoading;  // yes was said, and whoever asked is still at work

    static void Make(const StringLocalized& message, Step<ModalConfirm1> initialization = {},
                     const Text& prefabKey = "modal_confirm");
    static void Make(const StringLocalized& message, Action yesCallback, Step<ModalConfirm1> initialization = {},
                     const Text& prefabKey = "modal_confirm");
    // For a Yes by which the player leaves or loses something: there No is the green button.
    static void MakeParting(const StringLocalized& message, Action yesCallback,
                            Step<ModalConfirm1> initialization = {});

    // For the set-up.
    ModalConfirm1& initYesButtonText(const StringLocalized& text);
    ModalConfirm1& initNoButtonText(const StringLocalized& text);
    enum class OnYes { Close, StayOpen };  // then the caller closes the dialog when his work is done
    ModalConfirm1& initYesButtonCallback(Action callback, OnYes onYes = OnYes::Close);
    ModalConfirm1& initNoButtonCallback(Action callback);

    void make() override;
    void tapYes();
    void tapNo();
    void processInput() override;

private:
    void showTexts() override;

    TextLocalized _yesButtonText, _noButtonText;  // with the labels that show them
    Action _yesCallback, _noCallback;
    OnYes _onYes = OnYes::Close;
};
