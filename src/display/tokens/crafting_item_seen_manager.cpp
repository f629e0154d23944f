#include "display/tokens/crafting_item_seen_manager.hpp"

#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "net/commands/progress/things.hpp"

namespace {
constexpr double delay = 3;
PerWorld<std::vector<int32_t>> itemIds;
PerWorld<bool> pendingSend;

void sendSeen() {
    Server::CraftingItemSeen(std::exchange(*itemIds, {}), CraftingItemSeenManager::afterSeen);
}
}  // namespace

void CraftingItemSeenManager::afterSeen(const ServerRequest&) {
    *pendingSend = false;
}

bool CraftingItemSeenManager::setSeen(int32_t id) {
    TabulonRowSet* rows = Game::Me() ? (*Game::Me())["crafting_items"] : nullptr;
    if (!rows || rows->getOrCreate(id)->getInt("seen") == 1 || std::ranges::find(*itemIds, id) != itemIds->end())
        return false;
    itemIds->push_back(id);
    if (!std::exchange(*pendingSend, true)) Game::DelayedCallback(sendSeen, delay);
    return true;
}
