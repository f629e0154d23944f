#include <array>

#include "base/value/convert.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "framework/root/game.hpp"
#include "net/commands/connection.hpp"
#include "tests/journeys/monkey/monkey_journey.hpp"

bool MonkeyJourney::isFree() {
    return Game::Me() && !Context::Get<BingoState>() && MonoModal::OpenModals().empty() && _onlineAgain <= _played;
}

// What takes a person days comes at once: he has nearly reached the next level or chapter, or suddenly owns what opens
// games, boxes, chests and club cards.
void MonkeyJourney::beLucky() {
    struct Find {
        const char* currency;
        int64_t most;
    };
    static constexpr std::array finds{Find{"2", 900}, Find{"4", 6},     Find{"10", 3},   Find{"13", 60},
                                      Find{"15", 12}, Find{"25", 90},   Find{"27", 900}, Find{"203", 3},
                                      Find{"23", 2},  Find{"201", 120}, Find{"202", 60}};
    _lucky = _played;
    auto add = [this](const char* rowSet, std::string_view key, const char* column, int64_t most) {
        note("suddenly has more: " + std::string(rowSet) + "/" + std::string(key));
        int64_t has = Convert::integer(stored(rowSet, key)[column]).value_or(0);
        Map row{{"type", *Convert::parseInteger(key)}};
        row.set(column, has + _chance.integer(1, most));
        server.setRow(me(), rowSet, key, row);
    };
    if (_chance.percent(60)) {
        const Find& find = finds[static_cast<size_t>(_chance.integer(0, finds.size()))];
        add("currencies", find.currency, "amount", find.most);
    } else
        for (auto& [key, story] : server.rows(me(), "crafting_recipes"))
            if (story["progress"].integer() > 0 && story["crafts"].integer() == 0)
                add("crafting_recipes", key.view(), "progress", 200);
    server.forgetMishaps();  // he hears of it at once
    Server::Heartbeat();
}
