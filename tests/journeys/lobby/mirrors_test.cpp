#include "common/platform/navigation.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/screens/context.hpp"
#include "lobby/observers/main_observers.hpp"
#include "net/realtime/socket_manager.hpp"
#include "services/alerts/alert_manager.hpp"
#include "sync/conversion/item_conversion_sync.hpp"
#include "sync/events/event_sync.hpp"
#include "sync/experiments/bucket_testing.hpp"
#include "sync/rewards/mission_sync.hpp"
#include "sync/small/currency_sync.hpp"
#include "tests/journeys/support/round_journey.hpp"

namespace {
class MirrorsJourney : public RoundJourney {
protected:
    // As if it had happened elsewhere, and the device has heard of it.
    void change(const char* rowSet, const std::string& key, const Map& columns) {
        server.setRow(me(), rowSet, key, columns);
        send("EmptyRequest");
        run(0.1);
    }
    void have(int currency, int amount) {
        change("currencies", std::to_string(currency), {{"type", currency}, {"amount", amount}});
    }
    int64_t code(const char* command, const Map& parameters = {}) {
        return send(command, parameters)["code"].integer();
    }
    size_t sent(const char* command) { return server.commands(command).size(); }
    void openAnotherLobby() {
        Ref<Context> before = Game::Context();
        Helpers::reloadContext();
        waitFor([&] { return !before && Game::Context(); });
        run(0.5);
    }
    // One of today's.
    TabulonRowPtr dailyMission() {
        waitFor(MissionSync::initialized);
        return (*Game::Me())["missions"]->where("active", "=", 1)->where("group", "=", 1)->first();
    }
    void fulfil(const TabulonRow& mission) {
        std::string counter = "mission_" + mission.getString("key").string();
        change("stats", counter, {{"name", counter}, {"c", 9999}});
    }
};
}  // namespace

TEST_F(MirrorsJourney, AMissionIsCountedOnEveryLobbyAndPaidOnceOnItsDay) {
    begin({.player = "settled", .rows = R"({"users": {"": {"level": 3}}})"});
    waitFor(MissionSync::initialized);
    EXPECT_EQ(MissionSync::activeMissionCount(), 0);
    AlertPtr badge = AlertManager::GetOrCreateAlert("goals", "AlertMissions", {Value(List{1})});

    openAnotherLobby();  // the missions come when the first mirror has gone
    change("users", "", {{"level", 4}});
    run(31);
    EXPECT_EQ(MissionSync::activeMissionCount(), 3 + 5);
    TabulonRowPtr mission = dailyMission();
    Map claim{{"missionType", mission->getInt("type")}};
    EXPECT_EQ(code("MissionsClaim", claim), 0);
    fulfil(*mission);
    EXPECT_EQ(badge->count(), 1);

    int64_t tokens = storedAmount(27);
    server.loseNextReply("MissionsClaim");
    Context::Get<MissionSync>()->missionClaim(mission->getInt("type"), {});
    waitFor([&] { return badge->count() == 0; });
    EXPECT_EQ(code("MissionsClaim", claim), 0);
    EXPECT_EQ(storedAmount(27), tokens + 200);
    EXPECT_EQ(storedAmount(201), 20);

    pass(day);
    send("MissionsSync");
    mission = dailyMission();
    fulfil(*mission);
    pass(day);
    claim.set("missionType", mission->getInt("type"));
    EXPECT_EQ(code("MissionsClaim", claim), 1) << "it was fulfilled in time";
    EXPECT_EQ(code("MissionsClaim", claim), 0);
    change("stats", "mission_full_cards", {{"name", "mission_full_cards"}, {"c", 9}});
    EXPECT_EQ(code("MissionsClaim", {{"missionType", 18}}), 0) << "he was never given it";
}

TEST_F(MirrorsJourney, ARoundCountsForMissionsAndAchievements) {
    server.setDefinition(
        "missions", 900,
        {{"key", "call_many_bingos"}, {"deed", "call_bingos"}, {"group", 2}, {"active", 0}, {"requires", "[]"}});
    begin("dev");
    startRound({.cards = 4});
    playToTheEnd();
    Map report = server.commands("BingoGameEnd").at(0);
    for (auto [counter, reported] : {std::pair{"mission_daub_numbers", "daubs"},
                                     {"total_call_bingos", "numBingos"},
                                     {"mission_call_many_bingos", "numBingos"},
                                     {"mission_play_cards", "cardAmount"}})
        EXPECT_EQ(Convert::text(stored("stats", counter)["c"]), Convert::text(report[reported])) << counter;
    backToLobby();
    waitFor([&] { return stored("achievements", "1")["claimed"] == Value(1); });
    look("first line");
}

TEST_F(MirrorsJourney, GiftsThatRunInTheShopGetAnAlertEach) {
    begin({.player = "settled", .waits = false});
    ASSERT_TRUE(waitFor([] { return Game::Context(); }));
    TypeSelect::Select("login_reward_groups", 20)->set("location", "IAPTab");
    openAnotherLobby();
    EXPECT_FALSE(AlertManager::GetAlert("8_login_reward"));
    AlertPtr badge = AlertManager::GetAlert("20_login_reward");
    ASSERT_TRUE(badge && badge->count() == 1);
    send("LoginRewardsGroupClaim2", {{"row_id", 20}});
    openAnotherLobby();
    EXPECT_EQ(badge->count(), 0);
    pass(4 * hour);
    run(2);
    EXPECT_EQ(badge->count(), 1);
}

TEST_F(MirrorsJourney, GiftsKeepTheirTimes) {
    begin();
    auto claim = [&](int gift) { return code("LoginRewardsGroupClaim2", {{"row_id", gift}}); };
    EXPECT_EQ(claim(8), 0) << "from level 2";
    EXPECT_EQ(claim(21), -1) << "not bought";
    EXPECT_EQ(claim(20), 1);
    pass(4 * hour - minute);
    EXPECT_EQ(claim(20), -3);
    pass(minute);
    EXPECT_EQ(claim(20), 1);
    EXPECT_EQ(storedAmount(27), 2500 + 2 * 200);
}

TEST_F(MirrorsJourney, TokensRefillFromTheMomentTheyAreSpent) {
    begin("settled");
    pass(day);
    send("EmptyRequest");
    have(27, 850);
    run(130);
    EXPECT_EQ(storedAmount(27), 1050);
    EXPECT_NEAR(CurrencySync::timeToNext(27), 50, 2);
    restart(hour);
    run(1);
    EXPECT_EQ(storedAmount(27), 1200);
    run(130);
    EXPECT_LE(sent("CurrencySync"), 4u);

    have(27, 0);
    pass(10 * minute);
    run(1);
    EXPECT_GT((*Game::Me())["currencies"]->get(27)->getInt("amount"), 0) << "at once when he comes back";
}

TEST_F(MirrorsJourney, HisClubJoinsTheContestByItself) {
    begin({.player = "settled", .rows = R"({"users": {"": {"alliance": 0}}})"});
    EventSync::Event* contest = Context::Get<EventSync>()->findCurrentEvent(1);
    ASSERT_TRUE(contest && !contest->hasJoin());
    EXPECT_EQ(code("EventsJoin", {{"eventId", contest->id()}}), 0);
    for (int club : {9001, 9002}) {
        change("users", "", {{"alliance", club}});
        Context::Get<EventSync>()->runAutoJoin();
        waitFor([&] { return contest->hasJoin() && contest->join()->allianceAtJoin() == club; });
    }
    server.forgetCommands();
    restart(hour);
    run(1);
    EXPECT_EQ(Context::Get<EventSync>()->getJoinedEvents().size(), 1u);
    EXPECT_EQ(sent("EventsJoin"), 0u);
}

TEST_F(MirrorsJourney, FeaturesOpenWithTheLevel) {
    begin();
    EXPECT_EQ(server.rows(me(), "feature_unlocks").size(), 1u);
    change("users", "", {{"level", 3}});
    run(10);  // it looks that often
    EXPECT_EQ(server.rows(me(), "feature_unlocks").size(), 5u);
    EXPECT_EQ(code("FeatureUnlocksSetFeatureUnlocked", {{"featureUnlockId", 7}}), 0);
}

TEST_F(MirrorsJourney, OldTokensAreChangedWhenAskedForOrWithAClaim) {
    begin();
    Context::Get<MainObservers>()->pause();
    auto& conversions = *Context::Get<ItemConversionSync>();
    EXPECT_FALSE(conversions.hasPendingConversion());
    have(1, 30);
    ASSERT_TRUE(conversions.hasPendingConversion());
    conversions.runPendingConversion({});
    run(6);
    EXPECT_EQ(storedAmount(27), 2530);
    EXPECT_FALSE(conversions.hasPendingConversion());

    have(1, 5);
    Value reply = send("LoginRewardsGroupClaim2", {{"row_id", 20}, {"item_conversions_auto", 1}});
    EXPECT_EQ(reply["item_conversions"]["25000"]["items_converted"], Value(5));
    change("crafting_items", "1", {{"type", 1}, {"amount", 7}});
    EXPECT_EQ(code("ItemConversionsRunGroup", {{"conversionGroupId", 14000}}), 0) << "only a season's end runs it";
}

TEST_F(MirrorsJourney, ABucketChangesSettingsAndDialogsForItsPlayers) {
    begin({.player = "settled", .rows = R"({"personal": {"": {"bucket_joins": [[1, 2], [2, 3]]}}})"});
    EXPECT_EQ(Helpers::settingInt("lobby_pop_ups_per_visit", 2), 1);
    ModalConfirm1::Make(StringLocalized("account_disconnect_confirm"));
    run(1);
    EXPECT_EQ(dialog()->object().child("panel/message")->get<Label>()->size(), 54);
    look("larger words");
}

TEST_F(MirrorsJourney, ATestThatIsUnderWayTakesPlayersInOnce) {
    server.setDefinition("_bucket_tests", 1, {{"active", 1}, {"buckets", "[2]"}});
    begin("settled");
    EXPECT_EQ(Helpers::settingInt("lobby_pop_ups_per_visit", 2), 1);
    server.setDefinition("_bucket_tests", 1, {{"buckets", "[1]"}});
    restart();
    EXPECT_EQ(BucketTesting::MyBucket(1), 2);
    EXPECT_EQ(stored("personal")["bucket_id"], Value(2));
}

TEST_F(MirrorsJourney, MetricsAndAlarmsAreReportedOnce) {
    begin({.player = "settled",
           .rows = R"({"users": {"": {"level": 96}}, "personal": {"": {"bucket_joins": [[1, 1]]}}})"});
    run(65);
    openAnotherLobby();
    EXPECT_EQ(BucketTesting::MyBucket(1), 1);
    ASSERT_EQ(sent("BucketTestingUpdate"), 1u);
    EXPECT_EQ(server.commands("BucketTestingUpdate")[0]["data"], Value("0.25000,1.25001"));
    EXPECT_EQ(stored("personal")["bt_m0"].number(), 24);
    EXPECT_EQ(code("BucketTestingUpdate", {{"data", "1.25000"}}), 0);
    EXPECT_EQ(sent("ContentAlarm"), 1u);
}

TEST_F(MirrorsJourney, TournamentsThatHaveChangedAreFetchedHoweverLatelyHeHasAsked) {
    begin("settled");
    size_t before = sent("TournamentsSync");
    for (int change = 0; change < 2; ++change) {
        (*SocketManager::OnTournamentSync)();
        run(1);
    }
    EXPECT_EQ(sent("TournamentsSync"), before + 2);
}
