/*
 * Keeps the craft-all switch in the player's personal data, and sends a request only when the
 * switch differs from the stored value.
 */
#include "features/decorating/recipe/shared_craft_all_toggle.hpp"

#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "net/commands/live/operations.hpp"

const ClassInfo SharedCraftAllToggle::info("SharedCraftAllToggle", &SharedToggle::info, makes<SharedCraftAllToggle>());

namespace {
constexpr const char* craftAll = "craft_all_enabled_VV";
}

SharedCraftAllToggle* SharedCraftAllToggle::Make() {
    return Helpers::Create<SharedCraftAllToggle>("shared/SharedCraftAllToggle");
}

bool SharedCraftAllToggle::getServerState() {
    // Without a player the switch reads as off, and a stored value other than zero means on.
    return Game::Me() && Game::Me()->personal()->getInt(craftAll) != 0;
}

void SharedCraftAllToggle::saveToServer() {
    if (Game::Me() && isOn() != getServerState())
        Server::LiveOpsVovudiVevovCraftAllToggle(isOn(), anticipate(craftAll));
}
