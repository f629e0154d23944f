#include "common/rules/newcomer.hpp"

#include "data/user/user.hpp"

bool Helpers::IsNewcomer(User& player) {
    TabulonRowPtr rounds = player["stats"]->get("games_completed");
    return player.getLevel() <= 1 && (!rounds || rounds->getInt("c") == 0) && player["iaps"]->count() == 0;
}
