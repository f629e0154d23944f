#include "tests/journeys/daily/diary.hpp"

Map Diary::toMap() const {
    List played;
    for (const Round& round : rounds)
        played.add(Map{{"day", round.day},
                       {"light", round.light},
                       {"cards", round.cards},
                       {"balls", round.balls},
                       {"stake", round.stake},
                       {"bingos", round.bingos},
                       {"ink", round.ink},
                       {"chests", round.chests},
                       {"seconds", round.seconds}});
    Map moments, sources;
    for (auto& [what, numbers] : reached) {
        Map all;
        for (auto& [number, moment] : numbers)
            all.set(std::to_string(number),
                    Map{{"round", moment.round}, {"day", moment.day}, {"minutes", moment.minutes}});
        moments.set(what, all);
    }
    for (auto& [source, amount] : tokens) sources.set(source, amount);
    return {{"rounds", played},           {"tokens", sources}, {"reached", moments},        {"minutes", minutes},
            {"longestWait", longestWait}, {"purse", purse},    {"pinkTickets", pinkTickets}};
}
