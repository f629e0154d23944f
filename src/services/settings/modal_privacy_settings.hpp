#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class ServerRequest;

// What the player allows: that the game counts how it is played, that it sends notifications, and that advertisements
// are chosen for him. He can read the terms here, and withdraw from them.
class ModalPrivacySettings : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    // The moods of a row; their looks are the template's. For notifications the first two mean the contrary.
    class StateOptOut;
    class StateOptedOut;
    class StateLoading;

    static void Make();
    void make() override;

    void tapTOS();
    void tapPP();
    void tapOptOutNotifs();
    void tapTargetedAds();
    void tapOutZolvane();  // out of the terms
    void tapOutEngine();   // out of being counted

private:
    void showChoices();
    void showAnalytics();
    void showNotifications();
    void showTargetedAds();
    static void withdrawFromTerms();

    // Authored.
    Ref<Object> _pushServiceButton, _pushServiceTitle, _targetedAdsTitle, _targetedAdsArea;
    Ref<Object> _withdrawButton;  // for those who have accepted the terms
    Ref<MonoStateMachine> _analyticsStateMachine, _notifStateMachine, _targetedAdsStateMachine;
    TextLocalized _optOutConfirm;
};

namespace DataPrivacy {
Text PrivacyURL();
// From now on the services that count what players do hear no more of this one, or hear of him again.
void OptOut(bool optedOut, std::function<void(const ServerRequest&)> callback);
}  // namespace DataPrivacy
