#include "features/store/web/webstore.hpp"

#include "base/log/log.hpp"
#include "base/text/format.hpp"
#include "common/game/session.hpp"
#include "common/platform/navigation.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "features/store/offers/checkout.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "net/commands/shop/purchases.hpp"
#include "net/pipeline/server_time.hpp"

bool Webstore::webstoreEnabled() {
    return Helpers::settingBool("enable_webstore", false) && mayHaveOrders();
}
bool Webstore::mayHaveOrders() {
    return Game::Me() &&
           (*Game::Me())["feature_unlocks"]->getOrCreate(Constants::FeatureUnlocks::WebStoreId)->getInt("unlocked") > 0;
}
bool Webstore::usesDevStore() {
    return Game::Me()->personal()->getBool("dev_webstore");
}
int32_t Webstore::nextGiftTime() {
    return Game::Me()->personal()->getInt("next_webstore_free_claim");
}
bool Webstore::giftIsReady() {
    return nextGiftTime() < ServerTime::Now();
}

void Webstore::openStore(const Text& landingPage) {
    Text format =
        Helpers::settingString(usesDevStore() ? "webstore_dev_link_formatter" : "webstore_live_link_formatter", "");
    const Value parts[] = {Game::Me()->id(), landingPage};
    std::string address = Format::compose(format, parts);
    if (address.starts_with("https://") || address.starts_with("http://")) return Helpers::OpenUrl(address);
    Log::warning("The web store's address is none of the web");
}

void Webstore::CheckForPurchase(ServerRequest::Callback callback) {
    Server::WebstoreCheckForPurchase(std::move(callback));
}

void Webstore::CheckForPurchase(Action afterMIR, bool skipMessage) {
    CheckForPurchase([goOn = Action(once(std::move(afterMIR))), skipMessage](const ServerRequest& reply) {
        if (!reply["paid"].none()) return Checkout::handOver(Helpers::ServerRequestPayout(reply, "paid"), reply, goOn);
        if (skipMessage) return goOn();
        const char* answer = reply.wasSuccessful() ? "modal_settings_webstore_no_purchases_message" : "game_error";
        ModalMessage::Make(StringLocalized(answer), [goOn](ModalMessage& message) { message.onClose.add(goOn); });
    });
}
