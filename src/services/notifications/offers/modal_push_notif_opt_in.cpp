/*
 * Runs the dialog that offers a bonus for letting notifications through. make() first decides
 * whether to appear at all, then fills in the texts. Accepting hands over to NotificationOffer,
 * which asks the device and claims the bonus, and the dialog closes when that is done.
 */
#include "services/notifications/offers/modal_push_notif_opt_in.hpp"

#include "base/life/callback.hpp"
#include "common/localization/string_localized.hpp"
#include "common/settings/config.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/screens/context_queue.hpp"
#include "services/notifications/offers/notification_offer.hpp"

const ClassInfo ModalPushNotifOptIn::info("ModalPushNotifOptIn", &MonoModalAnimated::info, makes<ModalPushNotifOptIn>(),
                                          {field("_rewardText", &ModalPushNotifOptIn::_rewardText),
                                           field("_descriptionText", &ModalPushNotifOptIn::_descriptionText)},
                                          {method("tapAccept", &ModalPushNotifOptIn::tapAccept),
                                           method("tapDecline", &ModalPushNotifOptIn::tapDecline)});

namespace {
// Goes by the store, not the hardware: a phone build from another store gets no offer.
bool storeHasNotifications() {
    return Config::DistributionPlatform() == DistributionPlatform::AppleAppStore ||
           Config::DistributionPlatform() == DistributionPlatform::GooglePlay;
}

const DialogSample optInSample("modal_push_notif_optin", nullptr);  // only on a phone
}  // namespace

void ModalPushNotifOptIn::Make(Step<ModalPushNotifOptIn> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalPushNotifOptIn>(std::move(initialization), prefabKey);
}

void ModalPushNotifOptIn::make() {
    // Leaves before pops are disabled, so a dialog that never shows does not touch the
    // ContextQueue.
    if (!storeHasNotifications() || NotificationOffer::answered() || NotificationOffer::paid())
        return closeNoAnimation();
    ContextQueue::disablePops();
    _rewardText->setText(StringLocalized("push_notif_optin_reward", {NotificationOffer::amount()}).value());
    _descriptionText->setText(StringLocalized("push_notif_optin_title").value());
    MonoModalAnimated::make();
}

// The bonus comes also when the dialog has gone meanwhile.
void ModalPushNotifOptIn::tapAccept() {
    // The dialog stays open while the device and the server answer, so its buttons rest to keep a
    // second tap from starting the offer again.
    for (Button* answer : object().getAllBelow<Button>()) answer->setResting(true);
    NotificationOffer::accept({}, whileAlive(this, [this] { close(); }));
}
