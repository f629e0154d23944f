#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

class Label;

// Asks whether the game may send notifications, and promises a bonus for it. Only phones of the two large stores see
// it, and nobody who has answered such an offer before: it then closes without having been there.
class ModalPushNotifOptIn : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalPushNotifOptIn> initialization = {}, const Text& prefabKey = "modal_push_notif_optin");
    void make() override;

    void tapAccept();
    void tapDecline() { close(); }

private:
    Ref<Label> _rewardText, _descriptionText;
};
