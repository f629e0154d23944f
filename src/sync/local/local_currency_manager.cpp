/*
 * Offers the shown amounts of currencies by number, with one manager per world. On creation it
 * copies the player's currencies to the local set; after that its calls turn the id into a row key
 * and leave the work to FollowedRows.
 */
#include "sync/local/local_currency_manager.hpp"

#include "data/user/user.hpp"
#include "engine/scene/object.hpp"
#include "framework/root/game.hpp"

const ClassInfo LocalCurrencyManager::info("LocalCurrencyManager", &Component::info, makes<LocalCurrencyManager>());

namespace {
PerWorld<Ref<LocalCurrencyManager>> liveCurrencyManager;
}

LocalCurrencyManager* LocalCurrencyManager::Instance() {
    return liveCurrencyManager->get();
}

void LocalCurrencyManager::onCreated() {
    // Returns before the live reference is replaced and before the copy, which would overwrite the
    // amounts shown at present.
    if (Instance()) return object().destroy();
    *liveCurrencyManager = this;
    if (Game::Me()) Game::Me()->copyRowsetLocally("currencies", FollowedRows::getLocalRowsetName("currencies"));
}

void LocalCurrencyManager::makeLocalCurrencyRow(int32_t currencyId) {
    _currencies.follow(std::to_string(currencyId));
}
void LocalCurrencyManager::removeListener(int32_t currencyId) {
    _currencies.unfollow(std::to_string(currencyId));
}
void LocalCurrencyManager::resetLocalCurrency(int32_t currencyId) {
    _currencies.reset(std::to_string(currencyId));
}
void LocalCurrencyManager::addCurrency(int32_t currencyId, int32_t amount) {
    // Touches the twin alone, so the currency need not be followed: 14 becomes the key "14".
    _currencies.add(std::to_string(currencyId), amount);
}
int32_t LocalCurrencyManager::getLocalCurrencyDelta(int32_t currencyId, bool useLastLocalValue) const {
    return _currencies.delta(std::to_string(currencyId), useLastLocalValue);
}
