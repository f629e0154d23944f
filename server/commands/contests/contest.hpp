#pragma once

#include "data/types/type_row.hpp"
#include "server/store/standings.hpp"

struct CommandCall;

// One turn of a row of "tournaments", as one player meets it. The daily contest has one board for everybody and all the
// regulars. In a tournament with leagues each player has a room of his own, with the nineteen regulars of his league.
// His row of "_tournaments" says which turn he has joined last, and in which league he plays.
class Contest {
public:
    static constexpr int32_t daily = 1;  // its type

    // Also closes the turn that he had joined, if that is over: its prize is laid out, and he may rise.
    static Contest running(CommandCall& call, const TypeRow& type);
    static std::vector<Contest> allRunning(CommandCall& call);

    const TypeRow& type() const { return *_type; }
    int64_t id() const { return _type->getInt("first_id") + _turn; }
    int64_t start() const;
    int64_t end() const;
    int32_t league() const { return _league; }  // 0 where there are none
    int64_t room() const;

    bool joined() const { return score().has_value(); }
    bool mayJoin() const;
    std::optional<int64_t> score() const;
    void addPoints(int64_t points);  // joins him, too

    Standings standings() const;
    bool rises(const Standings::Line& line) const;  // at the end, to the next league
    // The rows of "tiered_rewards", the best first, each with the last place that wins it.
    struct Tier {
        int32_t id;
        int64_t lastPlace;
    };
    std::vector<Tier> tiers(int64_t entrants) const;

private:
    Contest(CommandCall& call, const TypeRow& type, int64_t turn);
    Scores::Board board() const;
    void close();

    CommandCall* _call;
    const TypeRow* _type;
    int64_t _turn;
    int32_t _league;
};
