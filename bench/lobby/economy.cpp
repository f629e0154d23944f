// Plays the game as one player for some days, ten minutes each, and prints his diary as a line of JSON. What he does
// wrong, or what goes wrong with him, stands before it. tools/economy/measure.py plays many and compares them with the
// plan: PLAYER=careful|sloppy|bold DAYS=30 SEED=1 BOOSTERS=0|1
#include <cstdio>

#include "base/value/json.hpp"
#include "tests/journeys/daily/daily_player.hpp"

namespace {
std::string wanted(const char* name, const char* usually) {
    const char* set = std::getenv(name);
    return set ? set : usually;
}
}  // namespace

TEST_F(DailyPlayer, PlaysOn) {
    std::string player = wanted("PLAYER", "careful");
    int days = std::stoi(wanted("DAYS", "30"));
    beginFor(player == "sloppy" ? sloppy : player == "bold" ? bold : careful, std::stoull(wanted("SEED", "1")));
    buysBoosters = wanted("BOOSTERS", "0") == "1";
    for (int played = 0; played < days; ++played) {
        playDay();
        std::fprintf(stderr, "%s, day %d: %zu rounds, level %d, %lld tokens\n", player.c_str(), played + 1,
                     diary.rounds.size(), diary.highest("levels"), static_cast<long long>(diary.purse));
    }
    std::printf("diary %s\n", Json::write(diary.toMap()).c_str());
}
