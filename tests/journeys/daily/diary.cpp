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
    Map moments;
    for (auto& [what, numbers] : reached) {
        Map all;
        for (auto& [number, moment] : numbers)
            all.set(std::to_string(number),
                    Map{{"round", moment.round}, {"day", moment.day}, {"minutes", moment.minutes}});
        moments.set(what, all);
    }
    auto bySource = [](const std::map<std::string, int64_t>& amounts) {
        Map sources;
        for (auto& [source, amount] : amounts) sources.set(source, amount);
        return sources;
    };
    return {{"rounds", played},   {"tokens", bySource(tokens)}, {"pink tickets", bySource(pinkBySource)},
            {"reached", moments}, {"minutes", minutes},         {"longestWait", longestWait},
            {"purse", purse},     {"pinkTickets", pinkTickets}};
}
