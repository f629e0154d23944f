#include "tests/server/post_test.hpp"

namespace {
struct DeskGamesTest : PostTest {
    void open(int type, const char* offer, int64_t session = 0) {
        Map row{{"type", type},
                {"offer", Json::write(Map{{type == 3 ? "payout_id" : "payout", offer}})},
                {"session", session}};
        game->store().objects.save({"user", "1"}, {"_bonus_game", "", Json::write(row)});
    }
    bool end(int type, const char* won) {
        return code({{"c", "MiniGameEnd"}, {"gameId", std::to_string(type)}, {"payoutIds", won}}) == 1;
    }
};

TEST_F(DeskGamesTest, PayOnceWhatCanHaveBeenWon) {
    enum { Pairs = 1, Forest, Potions };
    constexpr int refused = -1;
    const struct {
        int game;
        const char *offer, *won;
        int tokens;
    } cases[] = {
        {Pairs, "[3,1,4,2]", "4,1", 250},
        {Pairs, "[3,1,4,2]", "", 0},
        {Pairs, "[3,1,4,2]", "1,1", refused},
        {Pairs, "[3,1]", "4", refused},
        {Forest, "[2,1,3,4,6,5,9,8,7]", "2", 150},
        {Forest, "[2,1,3,4,6,5,9,8,7]", "2,6,9", 150 + 400 + 1500},
        {Forest, "[2,1,3,4,6,5,9,8,7]", "", refused},
        {Forest, "[2,1,3,4,6,5,9,8,7]", "9", refused},
        {Forest, "[2,1,3,4,6,5,9,8,7]", "2,1", refused},
        {Forest, "[2,1,3,4,6,5,9,8,7]", "2,6,9,7", refused},
        {Potions, "[1,2,3]", "", 0},
        {Potions, "[1,2,3]", "1,2,3", 800},
        {Potions, "[1,2,3]", "3", refused},
    };
    for (const auto& [game, offer, won, paid] : cases) {
        open(game, offer);
        double before = tokens();
        EXPECT_EQ(end(game, won), paid != refused) << game << " " << won;
        EXPECT_EQ(tokens(), before + std::max(paid, 0)) << game << " " << won;
        if (paid != refused) EXPECT_FALSE(end(game, won)) << "it is over";
    }
}

TEST_F(DeskGamesTest, WhatIsBrokenOffPaysWhatWasWonOrGivesTheTicketBack) {
    enum { Pairs = 1, Forest };
    const struct {
        int game;
        const char *offer, *won;  // none: he has not begun
        bool lost;
        int tokens, tickets;
    } cases[] = {
        {Pairs, "[3,1,4,2]", nullptr, false, 0, 1},
        {Pairs, "[3,1,4,2]", "", true, 0, 0},
        {Pairs, "[3,1,4,2]", "4,1", false, 250, 0},
        {Forest, "[2,1,3,4,6,5,9,8,7]", "2", true, 150, 0},
    };
    auto tickets = [&] { return told(post({{"c", "GetMe"}}), "currencies", "4")["amount"].number(); };
    for (const auto& [game, offer, won, lost, paid, back] : cases) {
        SCOPED_TRACE(won ? won : "not begun");
        open(game, offer);
        change("personal", "", {{"game_restore_items", R"(["promised"])"}});
        double before = tokens(), had = tickets();
        auto tell = [&](const char* prizes, bool over) {
            return code({{"c", "MiniGameLog"},
                         {"gameId", std::to_string(game)},
                         {"payoutIds", prizes},
                         {"over", over ? "1" : "0"}}) == 1;
        };
        if (won) EXPECT_TRUE(tell(won, lost));
        if (lost) EXPECT_FALSE(tell(won, false)) << "what is lost stays lost";
        EXPECT_EQ(code({{"c", "BingoGameReimburse"}}) == 1, paid + back > 0);
        EXPECT_FALSE(end(game, game == Pairs ? "4,1,3" : "2,6")) << "nobody wins more afterwards";
        EXPECT_EQ(code({{"c", "BingoGameReimburse"}}), 0);
        if (paid + back > 0)
            EXPECT_EQ(row("personal", "")["game_restore_items"], Value("[]")) << "or each start asks for it again";
        EXPECT_EQ(tokens() - before, paid);
        EXPECT_EQ(tickets() - had, back);
    }
}

TEST_F(DeskGamesTest, ANewGameMakesGoodTheOneThatWasNotEnded) {
    give("users", "", R"({"level": 5})");
    auto tickets = [&] { return told(post({{"c", "GetMe"}}), "currencies", "4")["amount"].number(); };
    open(1, "[3,1,4,2]");
    double had = tickets(), before = tokens();
    EXPECT_EQ(code({{"c", "MiniGameLog"}, {"gameId", "1"}, {"payoutIds", "4,1"}, {"over", "0"}}), 1);
    EXPECT_EQ(code({{"c", "MiniGameStart"}}), 1);
    EXPECT_EQ(tokens(), before + 250);
    auto dealt = [&] { return game->store().objects.columns({"user", "1"}, "_bonus_game")["offer"]; };
    Value first = dealt();
    EXPECT_EQ(code({{"c", "MiniGameStart"}}), 1);
    EXPECT_EQ(tickets(), had - 1);
    EXPECT_EQ(dealt(), first) << "nobody looks for a better one by leaving";
    open(1, "[3,1,4,2]", 1'000'000);
    EXPECT_FALSE(end(1, "4,1")) << "another device has begun it";
    EXPECT_EQ(code({{"c", "BingoGameReimburse"}}), 0) << "and plays on";
}

TEST_F(DeskGamesTest, AMissionGetsTheGameThatItAsksFor) {
    give("users", "", R"({"level": 3})");  // which brings no missions of its own
    give("currencies", "4", R"({"type": 4, "amount": 4})");
    for (auto [mission, game] : {std::pair(44, "1"), {45, "3"}, {46, "2"}, {47, "8"}}) {
        open(0, "[]");
        Map given{{"type", mission}, {"active", 1}, {"expiration_time", 2'000'000'000}};
        give("missions", "1", Json::write(given).c_str());
        EXPECT_EQ(post({{"c", "MiniGameStart"}})["game_type"], Value(game));
    }
}

TEST_F(DeskGamesTest, ARoundThatBeginsMakesGoodTheGameThatWasNotEnded) {
    open(1, "[3,1,4,2]");
    EXPECT_EQ(code({{"c", "MiniGameLog"}, {"gameId", "1"}, {"payoutIds", "4,1"}, {"over", "0"}}), 1);
    Value round = post({{"c", "BingoGameBegin"}, {"bingoRoom", "1"}, {"cardAmount", "1"}});
    EXPECT_TRUE(round["pregame_payout"].ifList()) << "which is shown to him";
    EXPECT_FALSE(end(1, "4,1"));
}
}  // namespace
