#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class InputField;
class Label;
class MascotEntrence;
class ServerRequest;

// Asks the player for the first time what he wants to be called. A name stands there already; who closes the dialog
// keeps it. While he writes it says whether the name will do, and the server has the last word.
class ModalSetName : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalSetName> initialization = {}, const Text& prefabKey = "modal_set_name");
    static void MakeTutorial(int32_t prefabId);  // of a row of "prefabs"; below 1 the usual one

    void make() override;
    void close() override;
    void afterIntro() override;
    void tapSubmit();
    void tapClose();

private:
    class StateValid;
    class StateInvalid;
    class StateInvalidLengthFew;
    class StateInvalidLengthMany;

    void setDefaultName();
    void followName();
    void handleTextChanged();
    void checkInputName();
    void setNameResponse(const ServerRequest& reply);

    // Authored.
    Ref<InputField> _inputField;
    Ref<Button> _buttonSubmit;
    Ref<Label> _characterLimitText;
    Ref<MascotEntrence> _mascotEntrence;

    int32_t _characterCountMax = 0;
    Text _defaultName;
    bool _leaving = false;
};
