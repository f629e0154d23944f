#include "display/tokens/crafting_item_seen_manager.hpp"

#include "common/game/per_player.hpp"
#include "data/user/my_rows.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "net/commands/progress/things.hpp"

namespace {
constexpr double delay = 3;
PerPlayer<std::vector<int32_t>> itemIds;
PerPlayer<bool> pendingSend;

// Whatever the server says, the next batch may go: of what he has looked at meanwhile, too.
void afterSeen(const ServerRequest&);

void sendSeen() {
    if (itemIds->empty()) return;  // he has left
    Server::CraftingItemSeen(std::exchange(*itemIds, {}), afterSeen);
}

void afterSeen(const ServerRequest&) {
    *pendingSend = !itemIds->empty();
    if (*pendingSend) Game::DelayedCallback(sendSeen, delay);
}
}  // namespace

bool CraftingItemSeenManager::setSeen(int32_t id) {
    TabulonRowSet* rows = Game::MyRows("crafting_items");
    if (!rows || rows->getOrCreate(id)->getInt("seen") == 1 || std::ranges::find(*itemIds, id) != itemIds->end())
        return false;
    itemIds->push_back(id);
    if (!std::exchange(*pendingSend, true)) Game::DelayedCallback(sendSeen, delay);
    return true;
}
