/*
 * Carries the bonus offer from the player's yes to the payout. accept() notes the yes on the
 * device, has the wrapper prompt, and on permission goes to claimBonus(), which asks the server
 * and shows what came. claimLeftOver() picks up from the same note later.
 */
#include "services/notifications/offers/notification_offer.hpp"

#include "common/game/session.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/commands/account/consent.hpp"
#include "services/notifications/notification_wrapper.hpp"

namespace NotificationOffer {
bool answered() {
    const Settings& device = Settings::current();
    // Presence decides, not value: a stored 0 is an answer too.
    return device.has(NotificationWrapper::PreferenceKey()) || device.has(NotificationWrapper::AcceptedOfferKey());
}

bool paid() {
    return Game::Me() && Game::Me()->personal()->getBool("notif_bonus_paid");
}

int32_t amount() {
    auto tokens = Helpers::settingZML(Constants::Settings::NotificationBonus, 1)->tokens();
    return tokens.empty() ? 0 : static_cast<int32_t>(tokens.front()->target());
}

void accept(std::function<void(bool allowed)> answered, Action done) {
    // Written before the prompt, so claimLeftOver() finds it even if the game ends while the
    // device is asking.
    Settings::current().set(NotificationWrapper::AcceptedOfferKey(), 1);
    NotificationWrapper::PromptForPushNotificationsWithUserResponse([answered, done](bool allowed) {
        if (answered) answered(allowed);
        if (allowed) return claimBonus(done);
        if (done) done();
    });
}

void claimBonus(Action done) {
    if (paid()) return done ? done() : void();
    ServerBase::IOSNotifBonus(whenFreeToSee([done](const ServerRequest& reply) {
        // `done` runs after a failed reply too, so the caller is not left waiting.
        if (!reply.wasSuccessful()) apologizeForReward();
        ModalItemsReceived* bonus = reply.wasSuccessful() ? ModalItemsReceived::Make(reply) : nullptr;
        if (bonus && !bonus->closing()) bonus->setLayer(CanvasManager::Layer::TopMost);
        if (done) done();
    }));
}

void claimLeftOver(Action next) {
    TabulonRowPtr mine = Game::Me()->personal();
    // A row without notifs_disabled tells nothing yet and does not count as permission.
    bool allows = mine->nativeData().has("notifs_disabled") && !mine->getBool("notifs_disabled");
    bool agreed = Settings::current().has(NotificationWrapper::AcceptedOfferKey());
    if (!allows || !agreed) return next();
    claimBonus(std::move(next));
}
}  // namespace NotificationOffer
