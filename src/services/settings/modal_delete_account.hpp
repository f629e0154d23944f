#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class InputField;

// Deletes the player's account, after he has been asked three times; the last time he has to type a word. When it has
// gone, the only way on is out of the game.
class ModalDeleteAccount : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalDeleteAccount> initialization = {}, const Text& prefabKey = "modal_delete_account");
    void make() override;
    void processInput() override;

    void tapToStepTwo();
    void tapToStepThree();
    void validateInput(const Text& typed);
    void tapStartDeletion();
    void tapFinishStepFour();

private:
    class ParentState;
    class StateConfirmOne;
    class StateConfirmTwo;
    class StateConfirmThree;
    class StateLoading;
    class StateConfirmFinal;

    // Authored.
    Ref<Label> _bannerText;
    TextLocalized _stepOneBannerText, _stepTwoBannerText, _stepThreeBannerText, _stepFourBannerText;
    Ref<Button> _confirmButtonThree;
    Ref<Object> _banner, _closeButton;
    TextLocalized _stepThreeTopText;
    Ref<InputField> _inputField;
};
