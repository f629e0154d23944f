#include "framework/dialogs/modal_confirm1.hpp"

#include "engine/ui/button.hpp"

class ModalConfirm1::ParentState : public StateOf<ModalConfirm1> {};
class ModalConfirm1::StateReady : public ParentState {};
class ModalConfirm1::StateLoading : public ParentState {};

const ClassInfo ModalConfirm1::info("ModalConfirm1", &ModalWords::info, makes<ModalConfirm1>(),
                                    {field("_yesButtonText", &ModalConfirm1::_yesButtonText),
                                     field("_noButtonText", &ModalConfirm1::_noButtonText)},
                                    {method("tapYes", &ModalConfirm1::tapYes), method("tapNo", &ModalConfirm1::tapNo)});

void ModalConfirm1::Make(const StringLocalized& message, Step<ModalConfirm1> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalConfirm1>(
        [=](ModalConfirm1& modal) {
            modal.initialize(message);
            if (initialization) initialization(modal);
        },
        prefabKey);
}

void ModalConfirm1::Make(const StringLocalized& message, Action yesCallback, Step<ModalConfirm1> initialization,
                         const Text& prefabKey) {
    Make(
        message,
        [=](ModalConfirm1& modal) {
            if (initialization) initialization(modal);
            modal.initYesButtonCallback(yesCallback);
        },
        prefabKey);
}

void ModalConfirm1::MakeParting(const StringLocalized& message, Action yesCallback,
                                Step<ModalConfirm1> initialization) {
    Make(message, std::move(yesCallback), std::move(initialization), "modal_confirm_parting");
}

ModalConfirm1& ModalConfirm1::initYesButtonText(const StringLocalized& text) {
    _yesButtonText.setText(text);
    return *this;
}
ModalConfirm1& ModalConfirm1::initNoButtonText(const StringLocalized& text) {
    _noButtonText.setText(text);
    return *this;
}
ModalConfirm1& ModalConfirm1::initYesButtonCallback(Action callback, OnYes onYes) {
    _yesCallback = std::move(callback);
    _onYes = onYes;
    return *this;
}
ModalConfirm1& ModalConfirm1::initNoButtonCallback(Action callback) {
    _noCallback = std::move(callback);
    return *this;
}

void ModalConfirm1::make() {
    ModalWords::make();
    toState<StateReady>();
}

void ModalConfirm1::showTexts() {
    ModalWords::showTexts();
    _yesButtonText.show();
    _noButtonText.show();
}

void ModalConfirm1::tapYes() {
    if (!state<StateReady>() || closing()) return;
    Ref<ModalConfirm1> self(this);
    if (_onYes == OnYes::StayOpen) {  // first: the work may end within the call
        toState<StateLoading>();
        for (Selectable* button : object().getAllBelow<Selectable>()) button->setResting(true);
    }
    if (_yesCallback) _yesCallback();
    if (self && _onYes == OnYes::Close) close();
}

void ModalConfirm1::tapNo() {
    if (closing()) return;
    Ref<ModalConfirm1> self(this);
    if (_noCallback) _noCallback();
    if (self) close();
}

// What he has said yes to goes its way, and cannot be had back.
void ModalConfirm1::processInput() {
    if (!state<StateLoading>()) close();
}
