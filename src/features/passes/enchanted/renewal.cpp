/*
 * Tells from the end times in the player's pass rows and the server's clock whether a renewal is
 * due.
 */
#include "features/passes/enchanted/renewal.hpp"

#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "net/pipeline/server_time.hpp"

bool Helpers::IsEnchantedPassReadyToRenew() {
    constexpr int32_t groups[] = {21, 22, 23}, fourDays = 4 * 24 * 60 * 60;
    TabulonRowSet* passes = Game::Me() ? Game::Me()->getRowSet("login_reward_groups_2") : nullptr;
    int32_t now = ServerTime::Now(), end = 0;
    for (int32_t group : groups) {
        TabulonRowPtr pass = passes ? passes->where("type_id", "=", group)->first() : nullptr;
        if (pass && pass->getInt("end_time") > now) end = pass->getInt("end_time");
    }
    // With no pass running end is still 0, so the difference is negative and the answer true.
    return end - now < fourDays;
}
