#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class InputField;
class MLDisplay;
class ServerRequest;
class TabulonML;
class ToggleStateButton;

// Founds a club: its name, a few words about it, and who may come in.
class ModalAllianceCreate : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalAllianceCreate> initialization = {}, const Text& prefabKey = "modal_alliance_create");

    void make() override;
    void toggleOpenJoin(bool, ToggleStateButton& button) { choose(0, button); }
    void toggleInviteOnly(bool, ToggleStateButton& button) { choose(1, button); }
    void toggleClosedJoin(bool, ToggleStateButton& button) { choose(2, button); }
    void tapCreate();
    void tapJoinRulesHelp();

private:
    void showCost();
    void choose(int32_t joinRules, ToggleStateButton& button);
    void afterCreate(const ServerRequest& reply);

    // Authored.
    Ref<InputField> _name, _description;
    Ref<Button> _createButton;
    Ref<MLDisplay> _price;
    Ref<ToggleStateButton> _buttonOpenJoin, _buttonInviteOnly, _buttonClosedJoin;
    std::vector<Ref<ToggleStateButton>> _toggleButtons;

    std::shared_ptr<TabulonML> _cost;
    int32_t _joinRules = 0;  // of a club
};
