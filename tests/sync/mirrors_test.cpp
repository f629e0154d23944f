/*
 * Tests the objects that keep the player's events, milestones, tournaments, unlocks, gifts,
 * buckets and daily bonus in step with the server. A test writes definitions and the player's
 * rows, prepares replies by command name, lets the robot run for some seconds and compares the
 * commands that were sent. Reading commands() also empties it, so an expectation covers only what
 * was sent since the one before. Time matters throughout: due times are set relative to the
 * server's clock, and the seconds given to the robot decide which of them are reached.
 */
#include "sync/events/reward_milestones_sync.hpp"
#include "sync/experiments/bucket_testing.hpp"
#include "sync/rewards/login_reward_groups_sync.hpp"
#include "sync/small/daily_login_bonus_sync.hpp"
#include "sync/tournaments/tournament_sync.hpp"
#include "sync/unlocks/feature_unlocks_sync.hpp"
#include "tests/features/liveops/operations_test.hpp"

namespace {
// The server answers each command with what `replies` holds under its name.
class MirrorsTest : public OperationsTest {
protected:
    MirrorsTest() {
        // The row set hangs on the player, so a test that changes the player has to add it again.
        Game::Me()->addLocalRowset("feature_unlocks", {"type"});
        // A command without a prepared reply succeeds with a bare code 1, so a test only prepares
        // replies that must carry data or fail.
        answer = [this](const Map& post) {
            const Value& reply = replies[post["c"].text()];
            return reply.none() ? std::string(R"({"code":1})") : Json::write(reply);
        };
        // What was sent while the base fixture was set up does not count.
        posts.clear();
    }
    // Serves as a requirement and also as a measure. As a measure it gives the amount held and not
    // just whether the target is met: 35 tokens against a target of 1 count as 35.
    static List tokensAtLeast(int amount) { return List{Value(cell("currencies", 27, ">=", amount))}; }
    static void tokens(int amount) { set("currencies", 27, "amount", amount); }
    static int32_t in(int32_t seconds) { return ServerTime::Now() + seconds; }
    // Writes both halves of a gift: its definition and the player's row with the time of the next
    // claim. The empty requirement leaves that time to decide when it is ready; a dueIn of 0 means
    // now.
    static void gift(int32_t id, int32_t dueIn, Map type) {
        type.set("req_ml", "[]");
        row("login_reward_groups", id, type);
        (*Game::Me())["login_reward_groups_2"]->create(
            {{"type_id", id}, {"end_time", -1}, {"next_claim_time", in(dueIn)}}, id);
    }

    Map replies;
    Object& screen = Object::make("screen");
};

// Found by its prefab name, ModalThanks. It goes on at once, but only for reward 7, so a claim
// whose reply named another reward would hold up the lobby's step.
const LoginRewardDialog thanks("ModalThanks", nullptr, [](const TypeRowPtr& reward, const TabulonRowPtr&, Action done) {
    if (reward->id() == 7) done();
});
}  // namespace

TEST_F(MirrorsTest, EventsThatFailAreNotAskedForAgainAtOnce) {
    replies.set("EventsSync", Map{{"code", 0}});
    auto& events = screen.add<EventSync>();
    robot.run(5);
    EXPECT_EQ(commands(), "EventsSync");
    // Asks once more by itself, and this one fails as well: one request in each stretch of five
    // seconds, not a row of them.
    events.runAutoJoin();
    robot.run(5);
    EXPECT_EQ(commands(), "EventsSync");
}

TEST_F(MirrorsTest, AScheduledEventIsFetchedAMinuteAfterItsStartAndAJoinReportsItsScore) {
    row("events", 1, {{"scoring_method", "ZML"}, {"scoring", tokensAtLeast(1)}});
    // Both events have type 1 and end 1000 seconds from now; event 5 has yet to start, event 6 is
    // running.
    auto event = [](int id, int phase, int start) {
        return Value(Map{{"id", id}, {"type", 1}, {"phase", phase}, {"start_time", in(start)}, {"end_time", in(1000)}});
    };
    replies.set("EventsSync", Map{{"events", List{event(5, 0, 30), event(6, 1, -1000)}},
                                  {"joins", List{Value(Map{{"event_id", 6}, {"score", 0}})}}});
    replies.set("EventsSingleUpdate", Map{{"event", event(5, 1, 30)}});
    auto& events = screen.add<EventSync>();
    robot.run(1);
    // Event 6 began 1000 seconds ago and ends in 1000, so it is half over.
    EXPECT_NEAR(events.findCurrentEvent(1)->progress(), 0.5, 0.01);
    tokens(3);
    robot.run(85);
    // 86 seconds have passed. Event 5 starts at 30 and is due for fetching at 90, so only the new
    // score has been sent.
    EXPECT_EQ(commands(), "EventsSync EventsScoreUpdate");
    EXPECT_EQ(events.findCurrentEventWithId(6)->join()->eventId(), 6) << "a reply without a join leaves it whole";
    robot.run(20);
    // Now 106 seconds have passed, and the 90 lie behind.
    EXPECT_EQ(commands(), "EventsSingleUpdate");
    EXPECT_EQ(events.findCurrentEvents(1)->size(), 2u);
}

TEST_F(MirrorsTest, AnEventsTrackKnowsItsPlaceAndItsLoops) {
    row("reward_milestones", 1, {{"progress_ml", tokensAtLeast(1)}, {"loop_modulus", 10}});
    row("reward_milestone_targets", 1, {{"reward_milestone", 1}, {"target", 10}});
    // The looping target repeats at steps of the modulus: 20, 30, 40 and so on.
    row("reward_milestone_targets", 2, {{"reward_milestone", 1}, {"target", 20}, {"looping", 1}});
    set("reward_milestones", 1, "last_claim", 30);
    tokens(35);
    auto at = RewardMilestonesSync::Info(1);
    // At 35 the last target is 30 and the next 40: 5 of the 10 between them, or 35 of 40 in all.
    EXPECT_EQ(at.progressHumanText.string() + " " + at.totalProgressHumanText.string(), "5/10 35/40");
    std::string list;
    for (auto& reward : RewardMilestonesSync::RewardList(1, 1))
        list += std::to_string(reward.target) + (reward.claimed ? "+" : "-");
    // Claimed goes by last_claim, which is 30, so 40 and 50 are still open.
    EXPECT_EQ(list, "10+20+30+40-50-");

    RewardMilestonesSync::RewardMilestoneDispatcher dispatcher(1);
    std::vector<bool> told;
    dispatcher.onClaimedUpdated.add([&](bool ready) { told.push_back(ready); });
    for (int amount : {39, 40, 41}) tokens(amount);
    // The claim is at 30 and the next target is 40: 39 changes nothing, 40 makes it ready, and 41
    // is no news.
    EXPECT_EQ(told, std::vector{true});
}

TEST_F(MirrorsTest, ThoseWhoWaitForTournamentsShareARequestAndAreCalledAlsoWhenItFails) {
    int called = 0;
    // Asks twice in a row, which must lead to one request at most, and only then lets time pass.
    auto ask = [&](double thenWait) {
        for (int twice = 0; twice < 2; ++twice) TournamentSync::SyncTournaments([&] { ++called; });
        robot.run(thenWait);
        return commands();
    };
    // The bare reply has no tournaments and counts as a failure, so the next call may ask again
    // without delay.
    EXPECT_EQ(ask(1), "TournamentsSync");
    replies.set("TournamentsSync", Map{{"tournaments", List()}});
    EXPECT_EQ(ask(55), "TournamentsSync");
    // Comes 55 seconds after the good reply, which still holds. The next call comes after 65, when
    // it is too old.
    EXPECT_EQ(ask(10), "");
    EXPECT_EQ(ask(1), "TournamentsSync");
    // Four rounds of two callers: the failed request and the answer still at hand call them too.
    EXPECT_EQ(called, 8);
}

TEST_F(MirrorsTest, ARefusedUnlockReleasesItsWaitersAndIsAskedForAtTheNextChange) {
    row("feature_unlocks", 1, {{"active", 1}, {"req_ml", tokensAtLeast(5)}});
    replies.set("FeatureUnlocksSetFeatureUnlocked", Map{{"code", 0}});
    FeatureUnlocksSync::Instance().syncfeatureUnlock({});
    tokens(5);
    int released = 0;
    FeatureUnlocksSync::Instance().waitForPendingUnlocks([&] { ++released; });
    // The request is on its way, so the waiter is held and not called at once.
    EXPECT_EQ(released, 0);
    robot.run(30);
    EXPECT_EQ(commands(), "FeatureUnlocksSetFeatureUnlocked");
    replies.clear();
    // The refusal is gone from the replies: 6 asks again and is granted, so 7 has nothing left to
    // ask.
    for (int amount : {6, 7}) tokens(amount), robot.run(30);
    EXPECT_EQ(commands(), "FeatureUnlocksSetFeatureUnlocked");
    EXPECT_EQ(released, 1);

    Game::setMe(TabulonAuthorityServer::Singleton().get<User>("44"));
    Game::Me()->addLocalRowset("feature_unlocks", {"type"});
    (*ServerBase::OnAfterGetMe)();
    tokens(5);
    robot.run(1);
    EXPECT_EQ(commands(), "FeatureUnlocksSetFeatureUnlocked") << "another player is watched anew";
}

TEST_F(MirrorsTest, TheLobbysStepClaimsShowsOrPassesEachDueGift) {
    row("login_rewards", 7, {{"group_id", 1}});
    replies.set("LoginRewardsGroupClaim2", Map{{"code", 1}, {"reward_id", 7}});
    // Gift 1 belongs to the tray and gift 3 is not due, so the lobby's step leaves both alone.
    // Gift 2 is claimed by itself, gift 4 names a prefab that does not exist and is passed over,
    // and gift 5 opens a message.
    gift(1, 0, {{"claim_mode", "Manual"}, {"location", "LobbyTray"}, {"prefab", "modal_message"}});
    gift(2, 0, {{"claim_mode", "Auto"}, {"prefab", "ModalThanks"}});
    gift(3, 99, {{"claim_mode", "Auto"}});
    gift(4, 0, {{"claim_mode", "Manual"}, {"location", "MainQueue"}, {"prefab", "ModalUnknown"}});
    gift(5, 0, {{"claim_mode", "Manual"}, {"location", "MainQueue"}, {"prefab", "modal_message"}});
    auto& gifts = screen.add<LoginRewardGroupsSync>();
    int wentOn = 0;
    gifts.mainQueue([&] { ++wentOn; });
    robot.run(1);
    EXPECT_EQ(commands(), "LoginRewardsGroupClaim2");
    ASSERT_EQ(MonoModal::OpenModals().size(), 1u);
    // The step goes on only when the open message has been closed.
    EXPECT_EQ(wentOn, 0);
    MonoModal::CloseAll();
    robot.run(1);
    gifts.mainQueue([&] { ++wentOn; });
    // One for each call: the second finds nothing more to show and goes on before any time passes.
    EXPECT_EQ(wentOn, 2);
}

TEST_F(MirrorsTest, ABackgroundGiftIsClaimedOnceEachTimeItComes) {
    setting("appointment_sync_freq", "1");
    gift(1, 3, {{"claim_mode", "Background"}});
    screen.add<LoginRewardGroupsSync>();
    // The reply does not move the claim time, so the gift stays overdue for some seconds and must
    // still be claimed only once. A new time makes it a new gift.
    for (int twice = 0; twice < 2; ++twice) {
        robot.run(10);
        EXPECT_EQ(commands(), "LoginRewardsGroupClaim2");
        set("login_reward_groups_2", 1, "next_claim_time", in(3));
    }
}

TEST_F(MirrorsTest, ABucketChangesTheTables) {
    row("economy", 1, {{"price", 5}});
    row("bucket_test_buckets", 3, {{"type_overrides", R"({"economy": {"1": {"price": 7}}})"}});
    // A pair is a test and the bucket the player is in: bucket 3 of test 2.
    Game::Me()->personal()->set("bucket_joins", read("[[2, 3]]"));
    BucketTesting::AfterGetMe();
    EXPECT_EQ(TypeSelect::Select("economy", 1)->getInt("price"), 7);

    Game::setMe(TabulonAuthorityServer::Singleton().get<User>("44"));
    BucketTesting::AfterGetMe();
    // The definitions are shared by all players, so the change has to be taken back when the
    // player changes.
    EXPECT_EQ(TypeSelect::Select("economy", 1)->getInt("price"), 5) << "not for another player";
    EXPECT_EQ(BucketTesting::MyBucket(2), -1);
}

TEST_F(MirrorsTest, ABucketWhoseChangesAreNoMapTakesTheOldOnesBack) {
    row("economy", 1, {{"price", 5}});
    row("bucket_test_buckets", 3, {{"type_overrides", R"({"economy": {"1": {"price": 7}}})"}});
    row("bucket_test_buckets", 4, {{"type_overrides", "{}"}});
    row("bucket_test_buckets", 5, {{"type_overrides", "[]"}});
    // The order counts, as each bucket starts from what the last one left: 3 sets the price to 7,
    // the empty map of 4 changes nothing, and the list of 5 brings back 5.
    for (auto [bucket, price] : {std::pair{3, 7}, {4, 7}, {5, 5}}) {
        Game::Me()->personal()->set("bucket_test", 1);
        Game::Me()->personal()->set("bucket_id", bucket);
        BucketTesting::AddNewOverrides();
        EXPECT_EQ(TypeSelect::Select("economy", 1)->getInt("price"), price) << bucket;
    }
}

TEST_F(MirrorsTest, TheDailyBonusEndsOrBeginsAgain) {
    table("daily_login_bonus", R"({"1": {}, "2": {}, "3": {}})");
    // Sets the day and the number of the last gift, then asks for the next one.
    auto next = [](int daysAgo, int gift) {
        Game::Me()->personal()->set("daily_login_day", ServerTime::getDay() - daysAgo);
        Game::Me()->personal()->set("daily_login_gift", gift);
        return DailyLoginBonusSync::nextBonus();
    };
    // A missed day does not matter here, and after the last of three gifts the third comes again.
    // With both settings on, each of these cases begins at 1.
    EXPECT_EQ((std::vector{next(1, 1), next(2, 1), next(1, 3)}), (std::vector{2, 2, 3}));
    setting("daily_login_reset_on_miss", "1");
    setting("daily_login_reset_on_end", "1");
    EXPECT_EQ((std::vector{next(1, 1), next(2, 1), next(1, 3)}), (std::vector{2, 1, 1}));
}
