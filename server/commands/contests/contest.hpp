#pragma once

#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"
#include "server/store/standings.hpp"

class Regular;
struct CommandCall;

// One turn of a row of "tournaments", as one player meets it. The daily contest has one board for everybody and all the
// regulars. In a tournament with leagues each player has a room of his own, with the nineteen regulars of his league.
// His row of "_tournaments" says in which turn he has scored last, and in which league he plays. A turn that is over is
// closed before his next post: its prize is laid out in "tournament_prizes", and he may rise. A tournament that
// "counts" a currency is scored by what he is paid of that, and is played for the honour alone; in one for clubs that
// goes to his club.
//
// The regulars keep step with the player, so that he has somebody just above and just below him, and is sometimes
// first, whether he plays one round a day or all evening. None of them overtakes him in his sleep: a turn that ends in
// the night after his visit ends with the place that he has last seen. Who was there earlier meets the whole field.
class Contest {
public:
    static constexpr int32_t daily = 1;  // its type

    static Contest running(CommandCall& call, const TypeRow& type);
    static Contest today(CommandCall& call);
    static std::vector<Contest> allRunning(CommandCall& call);
    static std::optional<Contest> find(CommandCall& call, int64_t id);  // one that runs or is over
    static void closeWhatIsOver(CommandCall& call);
    // What a regular has scored since he joined a founded club that he leaves now.
    static void keepForClub(CommandCall& call, int64_t club, const Regular& regular, int64_t joined);

    const TypeRow& type() const { return *_type; }
    int64_t id() const { return _type->getInt("first_id") + _turn; }
    int64_t start() const;
    int64_t end() const;
    int32_t league() const { return _league; }  // 0 where there are none
    int64_t room() const;
    bool forClubs() const { return _type->getString("object") == "alliance"; }
    int64_t entrant() const;                                             // the player, or his club; 0 without one
    int32_t countedCurrency() const { return _type->getInt("counts"); }  // 0: the points of rounds

    bool joined() const { return score().has_value(); }
    bool mayJoin() const;
    std::optional<int64_t> score() const;
    void addPoints(int64_t points);  // joins him, too

    Standings standings() const;
    bool rises(const Standings::Line& line) const;  // at the end, to the next league

    // The rows of "tiered_rewards", the best first, each with the last place that wins it. Shares are those of whoever
    // has played, and have room for the first at least. Who has no point yet is in the last one, wherever he stands.
    struct Tier {
        int32_t id;
        int64_t lastPlace;
    };
    class Tiers {
    public:
        Tiers(const TypeRow& type, int64_t players);
        const Tier* of(const Standings::Line& line) const { return line.score > 0 ? at(line.place) : &_all.back(); }
        const Tier* wonBy(const Standings::Line& line) const { return line.score > 0 ? at(line.place) : nullptr; }
        // While few have played, some have no place: the next is the one that its place wins.
        const Tier* above(const Tier& tier) const {
            return &tier == &_all.front() ? nullptr : at((&tier - 1)->lastPlace);
        }
        const Tier* below(const Tier& tier) const { return &tier == &_all.back() ? nullptr : at(tier.lastPlace + 1); }

    private:
        const Tier* at(int64_t place) const;  // none behind the last

        std::vector<Tier> _all;
    };

private:
    Contest(CommandCall& call, const TypeRow& type, int64_t turn);
    Scores::Board board() const;
    int64_t lastMoment() const;  // until which the regulars have played
    int64_t pointsOfRegulars(int64_t club, int64_t until) const;
    std::vector<Scores::Entry> clubs(int64_t until) const;
    int64_t paceOn(int64_t day) const;
    std::vector<Scores::Entry> keepingStep(const std::vector<Regular>& rivals, int64_t until) const;
    void tellClub();
    void close();

    CommandCall* _call;
    const TypeRow* _type;
    int64_t _turn;
    int32_t _league = 0;
};

// What his last rounds have paid, and no contest has got yet.
TabulonRowPtr pointsInHand(CommandCall& call);
// The moment for which they count: when he has won them, even if his game hands them in after midnight. Without any it
// is now.
int64_t momentOfPoints(CommandCall& call);

// Hands out what a row of "tournament_prizes" holds. It is empty when that was taken before, or nothing was won.
TabulonMLPtr takePrize(TabulonRow& prize);

// A line of a board as replies list it: "userid", "user_name", "name", "rank" and "score". The device is told who it
// is.
Map describeEntrant(CommandCall& call, const Standings::Line& line);

// The top players are those whose seals and ribbons of the daily contest are worth most. Every four weeks begin anew.
namespace Honours {
int32_t ribbonOf(const Standings::Line& line);  // a row of "tournament_ribbons", or 0
void add(CommandCall& call, int64_t day, int32_t tier, int32_t ribbon);
}  // namespace Honours
