#include "base/value/json.hpp"
#include "data/ml/features/feature_link.hpp"
#include "data/types/type_select.hpp"
#include "data/user/alliance.hpp"
#include "tests/net/server_test.hpp"

using testing::ElementsAre;

namespace {
class UserTest : public ServerTest {
protected:
    UserTest() {
        auto& server = TabulonAuthorityServer::Singleton();
        server.addDef("user", *read(R"({"users":[],"personal":[],"currencies":["type"],"power_ups":["type"],
            "stats":["name"],"puzzles":["type"],"puzzle_groups":["type"],"puzzles_completed":["type"],
            "customization_slots":["type"],"tutorials":["key_name"],"login_reward_groups_2":["id"],
            "event_seasons":["type"]})")
                                   .ifMap());
        server.addDef("alliance", *read(R"({"alliances":[],"personal":[],"members":["userid"]})").ifMap());
        server.becomePlayer({"43", "credential"});
        me = server.me();
        User::OnAttribute->add(
            [this](const Text& name, int32_t value) { tell(name.string() + "=" + std::to_string(value)); });
    }
    void set(const char* rowSet, const Value& key, const char* column, const Value& value) {
        me->getRowSet(rowSet)->getOrCreate(key)->set(column, value);
    }
    void table(const char* name, std::string_view rows) {
        TypeSelect::Singleton().register_(name, TypeTable::make(name, *read(rows).ifMap()));
    }

    User* me = nullptr;
};

struct Round : RoundLink {
    int32_t cardBoostLevel() override { return boost; }
    int32_t boost = 0;
};
}  // namespace

TEST_F(UserTest, whoHeIs) {
    me->defaultRow()->set("name", "A\\B");
    EXPECT_EQ(me->name(), "AB");
    EXPECT_EQ(me->alliance(), nullptr);
    me->defaultRow()->set("alliance", 9);
    ASSERT_TRUE(me->alliance());
    EXPECT_EQ(me->alliance()->id(), "9");
    EXPECT_EQ(me->alliance()->rank(), 0);
    me->alliance()->getRowSet("members")->getOrCreate(43)->set("rank", 3);
    EXPECT_EQ(me->alliance()->rank(), 3);
    EXPECT_EQ(me->alliance()->descriptionPrivate(), "");

    me->defaultRow()->set("level", 30);
    table("tutorials", R"({"1":{"key_name":"levelMigration","req_ml":"1"}})");
    EXPECT_EQ(me->getLevel(), 30);
    me->getRowSet("tutorials")->getOrCreate("levelMigration");
    EXPECT_EQ(me->getLevel(), 1);
    set("tutorials", "levelMigration", "seen", 1);
    EXPECT_EQ(me->getLevel(), 30);
}

TEST_F(UserTest, puzzles) {
    std::string all;
    for (int piece = 0; piece < 35; ++piece)
        if (piece % 10 < 5) all += std::to_string(piece) + "_";
    const struct {
        std::string progress;
        int completed;
        bool expected;
    } cases[] = {{all, 0, true}, {all.substr(0, all.size() - 3), 0, false}, {"", 1, true}, {"0_99_-1_x_5", 0, false}};
    EXPECT_FALSE(User::isPuzzleCompleted(4));
    for (auto& [progress, completed, expected] : cases) {
        set("puzzles", 4, "progress", progress);
        set("puzzles", 4, "completed", completed);
        EXPECT_EQ(User::isPuzzleCompleted(4), expected) << progress;
    }

    table("puzzles", R"({"1":{"group_id":5},"2":{"group_id":5},"3":{"group_id":6}})");
    set("puzzles_completed", 1, "count", 1);
    EXPECT_FALSE(User::canClaimPuzzleGroup(5));
    set("puzzles_completed", 2, "count", 1);
    EXPECT_TRUE(User::canClaimPuzzleGroup(5));
    EXPECT_TRUE(User::canClaimPuzzleGroup(7));
    set("puzzle_groups", 5, "claimed", 1);
    EXPECT_FALSE(User::canClaimPuzzleGroup(5));
}

TEST_F(UserTest, theActivePuzzleIsFetchedOnce) {
    set("puzzles", 4, "end_time", 1'800'000'100);
    answer = [](const Map&) { return R"({"code":1,"type":"4"})"; };
    auto got = [this](const TabulonRowPtr& row) { tell(row ? row->rowKey().view() : "none"); };
    me->activePuzzleGet(got);
    frames(3);
    me->activePuzzleGet(got);
    frames(3);
    EXPECT_EQ(take(), "4 4 ");
    EXPECT_EQ(commands(), "PuzzlesCurrentInfo");

    set("puzzles", 4, "end_time", 5);
    answer = [](const Map&) { return R"({"code":3})"; };
    User::OnGameError->add([this](StringLocalized& text) { tell(text.localizationsKey().view()); });
    me->activePuzzleGet(got);
    frames(3);
    EXPECT_EQ(take(), "game_error ");
}

TEST_F(UserTest, levelUpsKeepTheirCallers) {
    answer = [](const Map&) { return R"({"code":1,"batches":[{"code":1,"new_level":8,"payout":[]},{"code":3}]})"; };
    User::OnLevelUp->add([this](int32_t level, TabulonML&) { tell("up" + std::to_string(level)); });
    me->levelUp([this](const ServerRequest&) { tell("first"); });
    me->levelUp([this](const ServerRequest& reply) { tell("second" + std::to_string(reply.code())); });
    frames(6);
    EXPECT_EQ(take(), "up8 level=8 first second3 ");
}

TEST_F(UserTest, roundModes) {
    Round& round = RoundLink::use<Round>();
    setting("auto_play", "1");
    me->personal()->set("auto_play", 1);
    round.boost = 5;
    EXPECT_FALSE(me->fastMode());  // in no round
    me->defaultRow()->set("fast_mode", 1);
    EXPECT_FALSE(me->fastMode());
    me->defaultRow()->set("dev", 1);
    EXPECT_TRUE(me->fastMode());
    EXPECT_FALSE(me->autoDaub());
    me->defaultRow()->set("fast_mode_daub", 1);
    EXPECT_TRUE(me->autoDaub());
}

TEST_F(UserTest, lobbies) {
    table("settings", R"({"544":{"name":"lobby","value":"contextLobby"}})");
    table("naming_service", R"({"119":{"name":"plain","value":0}})");
    EXPECT_EQ(User::getLobbyContext(), "contextProgressionLobby");
    table("naming_service", R"({"119":{"name":"plain","value":1}})");
    EXPECT_EQ(User::getLobbyContext(), "contextLobby");
    me->personal()->set("preferred_lobby", "mine");
    EXPECT_EQ(User::getLobbyContext(), "mine");
    me->setLobbyContext("mine");
    me->setLobbyContext("other");
    frames(2);
    EXPECT_EQ(commands(), "UserSetPreferredLobby");
}

TEST_F(UserTest, genericPowerUps) {
    table("power_ups", R"({"3":{"rarity":1},"4":{"rarity":1},"5":{"rarity":9}})");
    auto cell = [](const char* rowSet, int key, int target) {
        return Map{{"type", "cell"},     {"operator", "+="}, {"rowSet", rowSet},
                   {"column", "amount"}, {"rowKey", key},    {"target", target}};
    };
    const List tokens = {cell("power_ups", 3, 3),  cell("power_ups", 4, 2),  cell("power_ups", 5, 9),
                         cell("currencies", 7, 5), cell("currencies", 1, 4), cell("currencies", 1, 4)};
    TabulonMLPtr payout = TabulonML::Make(tokens);
    EXPECT_TRUE(User::convertPowerupsToGeneric(payout)->tokens().empty());
    setting("use_generic_powerups", "1");
    std::string got;
    for (auto& token : User::convertPowerupsToGeneric(payout)->tokens())
        got += Convert::text(token->asArray()["rowKey"]).string() + ":" + std::to_string(token->target())[0] + " ";
    EXPECT_EQ(got, "1:8 6:5 7:5 ");
    EXPECT_EQ(payout->target(), 27);
}

TEST_F(UserTest, banksAndDays) {
    table("power_ups", R"({"3":{"rarity":1},"4":{"rarity":2}})");
    set("power_ups", 3, "amount", 3);
    set("power_ups", 4, "amount", 4);
    set("currencies", 14, "amount", 7);
    EXPECT_EQ(User::powerUpBank(), 7);
    EXPECT_EQ(User::powerupCountOfRarity(2), 4);
    EXPECT_EQ(User::pinkTicketBank(), 7);
    EXPECT_TRUE(User::dailyRewardReset());
    set("login_reward_groups_2", 2, "type_id", 8);
    set("login_reward_groups_2", 2, "next_claim_time", 1'800'000'100);
    EXPECT_FALSE(User::dailyRewardReset());
    EXPECT_GT(User::dailyRewardCoolDown(), 90);
    Game::setMe(nullptr);
    EXPECT_EQ(User::powerUpBank(), 0);
    EXPECT_FALSE(User::hasDesignerPass());
}

TEST_F(UserTest, analyticsHearOfWhatHasChanged) {
    set("stats", "games_completed", "c", 20);
    set("currencies", 27, "amount", 10);
    me->personal()->set("bucket_id", 2);
    me->initUserAnalytics();
    me->initUserAnalytics();
    EXPECT_EQ(take(), "bucket_id=2 ");
    for (int games : {29, 30, 35, 41}) set("stats", "games_completed", "c", games);
    EXPECT_EQ(take(), "games_completed=30 games_completed=40 ");
    for (int amount : {11, 100, 1001, 9'999'999}) set("currencies", 27, "amount", amount);
    EXPECT_EQ(take(), "token_balance=10 token_balance=1000 token_balance=100000 ");
    me->personal()->set("rating_state", 2);
    me->personal()->set("rating_state", 2);
    EXPECT_EQ(take(), "rating_state=2 ratingSubmit=2 ");
    me->defaultRow()->set("alliance", 6);
    me->getRowSet("power_ups")->update({{"key", 1}}, {{"type", 1}, {"amount", 50}});
    EXPECT_EQ(take(), "alliance_id=6 powerup_balance=10 ");
}
