#include <set>

#include "base/value/convert.hpp"

#include "common/settings/constants_bingo.hpp"
#include "tests/journeys/round/bare_round.hpp"

// ROUNDS=10000 plays that many in each of these.
namespace {
class ManyRoundsJourney : public BareRound {
protected:
    void SetUp() override {
        BareRound::SetUp();
        change("bingo_room_groups", 1, "ball_timer_per_card", "static/1");
    }
    static int rounds(int usually) {
        const char* wanted = std::getenv("ROUNDS");
        return wanted ? std::atoi(wanted) : usually;
    }

    // By looking at the card, as a player would.
    static int linesOn(const BingoCard& card) {
        auto all = [&](auto place) {
            for (int i = 0; i < 5; ++i)
                if (auto [column, row] = place(i); !card.cell(column, row).daubed()) return 0;
            return 1;
        };
        int lines = all([](int i) { return std::pair(i, i); }) + all([](int i) { return std::pair(i, 4 - i); }) +
                    all([](int i) { return std::pair(i % 2 * 4, i / 2 % 2 * 4); });
        for (int n = 0; n < 5; ++n)
            lines += all([n](int i) { return std::pair(n, i); }) + all([n](int i) { return std::pair(i, n); });
        return lines;
    }

    double bingosARound(int cardCount, PowerUps use, int count) {
        givePowerUps(1'000'000);
        int bingos = 0;
        for (int i = 0; i < count && !HasFailure(); ++i) {
            give("currencies", 27, 10'000);
            open(candlelight, cardCount);
            playCarefully(use);
            waitForTheEnd();
            bingos += player().numBingos();
            server.forgetCommands();
        }
        return static_cast<double>(bingos) / count;
    }
};
using CarefulRoundsJourney = ManyRoundsJourney;  // a suite of its own, to run beside the other
}  // namespace

TEST_F(ManyRoundsJourney, EveryKindEndsWithTheBingosThatItsCardsShowAndTheServerPays) {
    enum Kind { Random, Guaranteed, Tutorial, Rigged, RiggedGame, Graded, Kinds };
    const int rooms[] = {candlelight, lanternlight, eventRoom, 5, 125};
    givePowerUps(1'000'000);

    for (int round = 0; round < rounds(120) && !HasFailure(); ++round) {
        int kind = round % Kinds, cardCount = round / Kinds % 4 + 1, room = rooms[round / (Kinds * 4) % 5];
        SCOPED_TRACE(testing::Message() << "round " << round << ", kind " << kind << ", room " << room);
        give("currencies", 27, 10'000);
        give("currencies", 16, kind == Guaranteed || kind == Tutorial);
        server.setRow(me(), "personal", "", {{"next_rigged_id", kind == Rigged ? 1 : 0}});
        setting(591, kind == RiggedGame ? 1 : 0);
        setting(600, kind == Graded ? 1 : 0);
        change("bingo_rigged_games", 1, "round", stored("stats", "games_played")["c"].integer() + 1);

        open(room, cardCount, [&](Map&) {
            if (kind == Tutorial) the<ActiveCards>().setTutorialActive();
        });
        ASSERT_EQ(card().cardData() != nullptr, kind == RiggedGame || kind == Graded);
        std::multiset<const BingoCard*> instantWins;
        player().onDaubbed.add([&](BingoCardCell& cell, Reason) {
            if (cell.prize() == Constants::CellPrizes::InstantWinId) instantWins.insert(cell.card());
        });
        playCarefully();
        ASSERT_TRUE(waitForTheEnd());

        std::set<int> called;
        for (const CalledBall& ball : the<BingoBallCaller>().history()) ASSERT_TRUE(called.insert(ball.number).second);
        List expected;
        int64_t daubs = 0;
        for (BingoCard* each : cards()) {
            expected.add(linesOn(*each) + static_cast<int>(instantWins.count(each)));
            for (BingoCardCell* cell : each->allCells()) {
                if (cell->isFreeCell()) continue;
                daubs += cell->daubed();
                bool free = cell->daubed() && cell->reason() != Reason::Called;
                ASSERT_TRUE(free || cell->daubed() == called.contains(cell->number())) << cell->number();
            }
        }
        Map report = server.commands("BingoGameEnd").back();
        EXPECT_EQ(report["bingosPerCard"].text(), Convert::text(expected).view());
        EXPECT_EQ(Convert::integer(report["daubs"]), daubs);
        if (room < eventRoom && (kind == Guaranteed || kind == Tutorial || kind == RiggedGame))
            EXPECT_GT(player().numBingos(), 0);
        server.forgetCommands();
    }
}

TEST_F(CarefulRoundsJourney, CarefulPlayGivesTheBingosThatTheEconomyCountsOn) {
    struct Case {
        int cards;
        PowerUps use;
        double bingos;
    };
    // Few cards need many rounds to tell.
    std::vector<Case> cases{{4, PowerUps::Used, 6.1}};
    if (rounds(0) >= 1000)
        cases.insert(
            cases.end(),
            {{4, PowerUps::Unused, 2.8}, {3, PowerUps::Used, 3.7}, {2, PowerUps::Used, 2.0}, {1, PowerUps::Used, 0.8}});
    for (auto [cardCount, use, bingos] : cases) {
        double found = bingosARound(cardCount, use, rounds(240));
        EXPECT_NEAR(found, bingos, bingos * 0.15) << cardCount << " cards";
        if (rounds(0)) std::printf("%d cards: %.2f bingos, planned %.1f\n", cardCount, found, bingos);
    }
}
