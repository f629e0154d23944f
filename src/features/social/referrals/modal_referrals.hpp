#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class InputField;
class MLDisplay;
class MonoTray2;

// The player's invitations: his link, which he can share, and everybody who came by it, with the rewards for that.
class ModalReferrals : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalReferrals> initialization = {}, const Text& prefabKey = "modal_referrals");
    void make() override;

    void tapShare();
    void tapCopyLink();
    void tapCopyUserID();  // no button here; the settings have one
    void tapRewardInfo();
    // Asks friends on the social network who don't play yet. The network names none of them any more, so that no button
    // leads here.
    void tapInvite();

private:
    void determineReferralURL();
    void updateMyURL();
    void fillPlayers();
    void gotNames();

    // Authored.
    Ref<InputField> _myURL;
    Ref<MonoTray2> _playerTray;
    Ref<MLDisplay> _maxPayout;  // all that one guest can bring
    Ref<Button> _buttonShare;
    Ref<Object> _nobody;
};

// What there is to win for each guest.
class ModalReferralRewards : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalReferralRewards> initialization = {}, const Text& prefabKey = "modal_referral_rewards");
    void make() override;

private:
    Ref<MonoTray2> _tray;  // authored
};
