#include <cmath>
#include <map>
#include <set>

#include "data/user/user.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/panels/announcements.hpp"
#include "framework/screens/context.hpp"
#include "lobby/queue/main_queue.hpp"
#include "server/definitions/schedule.hpp"
#include "server/players/player_world.hpp"
#include "sync/conversion/modal_items_converted.hpp"
#include "sync/rewards/login_reward_groups.hpp"
#include "sync/rewards/login_reward_groups_sync.hpp"
#include "sync/rewards/mission_sync.hpp"
#include "tests/journeys/support/journey.hpp"

using testing::ElementsAre;

namespace {
class CalendarJourney : public Journey {
protected:
    static constexpr int32_t events = 2, rooms = 7;  // threads

    double untilMidnight() { return day - std::fmod(now(), day); }
    void note(const std::string& what) { diary.push_back(std::to_string(evening) + " " + what); }

    // He reads what pops up, and closes it.
    void visitLobby() {
        Ref queue = Context::Get<MainQueue>();
        int popUps = 0;
        while (waitFor([&] { return queue->completed() || dialog(); }) && dialog()) {
            bool isPresent = dialog<ModalItemsReceived>(), isSwap = dialog<ModalItemsConverted>();
            std::string what = dialog<ModalNotice>() ? "a notice"
                               : isPresent           ? "what he left unclaimed"
                               : isSwap              ? "what his supplies have become"
                                                     : "pop-up of " + announced();
            look(what, isPresent ? 3 : 1);
            note(what);
            ASSERT_TRUE(isPresent || isSwap ? tapText("button_collect") : tap("panel/close"));
            if (isPresent) waitFor([&] { return !dialog<ModalItemsReceived>(); });
            ASSERT_LE(++popUps, 2);
            run(0.6);
        }
    }

    // He starts the game just before midnight, and is still there when the day has turned.
    void stayUp() {
        for (int32_t thread : {events, rooms})
            for (LiveOperation* operation : LiveOps::FindItemsByThread(thread, LiveOps::Which::All)) {
                auto tell = [=, this](Event<>& event, const char* what) {
                    event.add([=, this] { note(nameOf(*operation) + what); });
                };
                tell(operation->onPreviewStart, " is announced");
                tell(operation->onStarted, " starts");
                tell(operation->onEnded, " ends");
            }
        visitLobby();
        run(untilMidnight() + 10);
        for (int32_t thread : {events, rooms}) {
            LiveOperation* operation = LiveOps::FindItemByThread(thread);
            ASSERT_TRUE(operation && operation->isReady()) << "thread " << thread << ", evening " << evening;
            EXPECT_EQ(stored("scheduler_data", std::to_string(operation->id()))["has_reset"], Value(1));
        }
    }

    // The ids of those that he has now.
    std::set<int> missionsOf(int group) {
        std::set<int> ids;
        for (TabulonRow& mission : (*Game::Me())["missions"])
            if (mission.getInt("group") == group && mission.getBool("active")) ids.insert(mission.getInt("type"));
        return ids;
    }

    // Each can be had once.
    void collect(int32_t gift) {
        int32_t code = 0;
        auto claim = [&] {
            return LoginRewardGroups::LoginRewardGroupClaim(gift, [&](auto& reply) { code = reply.code(); }, {});
        };
        ASSERT_EQ(claim(), LoginRewardGroups::Sent) << "gift " << gift << ", evening " << evening;
        waitFor([&] { return code == 1; });
        EXPECT_EQ(claim(), LoginRewardGroups::NotYet);
    }

    std::vector<std::string> diary;
    int evening = 0;

private:
    static std::string nameOf(const LiveOperation& operation) {
        return operation.thread()->id() == rooms ? "Rooms" : "event " + std::to_string(operation.typeId());
    }
    std::string announced() {
        for (LiveOperation* event : LiveOps::FindItemsByThread(events, LiveOps::Which::All))
            if (event->title() == textAt("head/ribbon/title")) return nameOf(*event);
        return "something unknown";
    }
};
}  // namespace

TEST_F(CalendarJourney, AFortnightPasses) {
    constexpr double early = 25;
    constexpr int32_t dailyGift = 8, visitWeek = 30;
    std::map<std::string, int> sent;
    pass(untilMidnight() - early);
    begin({.player = "settled", .popUps = true, .dailyGift = false});
    for (evening = 1; evening <= 14; ++evening) {
        waitFor(MissionSync::initialized);
        std::set<int> daily = missionsOf(1), weekly = missionsOf(2);
        int giftsReady = 0;
        Context::Get<LoginRewardGroupsSync>()->onLoginRewardGroupReady.add([&](TabulonRow*) { ++giftsReady; });
        stayUp();
        EXPECT_EQ(giftsReady, evening == 1 ? 0 : 2) << "evening " << evening;
        EXPECT_THAT(missionsOf(1), testing::AllOf(testing::SizeIs(3), testing::Ne(daily))) << "evening " << evening;
        EXPECT_THAT(missionsOf(2), testing::SizeIs(5));
        EXPECT_EQ(missionsOf(2) != weekly, evening == 4 || evening == 11) << "on Mondays; evening " << evening;
        for (int32_t gift : {dailyGift, visitWeek}) collect(gift);
        if (evening == 1) {
            server.setRow(me(), "currencies", "25", {{"amount", 30}});
            server.setRow(me(), "crafting_items", "1", {{"type", 1}, {"amount", 7}});
            server.setRow(me(), "crafting_recipes", "1101", {{"type", 1101}, {"crafts", 1}});
        }
        if (evening == 6) EXPECT_EQ(storedAmount(25), 30);
        if (evening == 7) EXPECT_EQ(storedAmount(25), 0) << "each event counts from nothing";

        std::map<std::string, int> tonight;
        for (const std::string& command : server.commands()) ++tonight[command], ++sent[command];
        for (auto& [command, times] : tonight) EXPECT_LE(times, 3) << command << ", evening " << evening;
        server.forgetCommands();
        run(2);  // he sees his gifts
        restart(untilMidnight() - early);
    }

    EXPECT_THAT(diary, ElementsAre("1 pop-up of event 7", "2 a notice", "3 a notice", "6 event 8 is announced",
                                   "7 event 7 ends", "7 event 8 starts", "8 what he left unclaimed",
                                   "8 pop-up of event 8", "10 Rooms is announced", "11 Rooms ends", "11 Rooms starts",
                                   "12 what his supplies have become", "13 event 9 is announced", "14 event 8 ends",
                                   "14 event 9 starts"));
    for (auto [command, times] : {std::pair{"SchedulerSync", 14},
                                  {"MissionsSync", 14 * 2 - 1},           // a new season brings them by itself
                                  {"LoginRewardsGroupSync", 14 * 2 + 3},  // the start, the Tea Tray, new series
                                  {"EventsSync", 14},
                                  {"TournamentsSync", 14 + 2},  // again when the contests turn, on Mondays
                                  {"LiveOpsResetMilestone", 3},
                                  {"SchedulerSetFlag", 2},
                                  {"LiveOpsResetProgressCrafting", 2},
                                  {"LiveOpsProgressCraftingEnd", 1},
                                  {"RollCall", 2}})
        EXPECT_EQ(sent[command], times) << command;
    constexpr int lastOfAWeek = 510, wholeWeek = 2350, firstOfAWeek = 360;  // four, seven and three days of visits
    EXPECT_EQ(storedAmount(27), 12'400 + 14 * 640 + lastOfAWeek + wholeWeek + firstOfAWeek + 210 + 600)
        << "his gifts, seven leftovers, and the event";
    EXPECT_EQ(stored("crafting_items", "1")["amount"].number(-1), 0);
    EXPECT_EQ(stored("crafting_recipes", "1101")["crafts"], Value(0));

    // The first notice has waited long enough, but was shown as often as it may be.
    diary.clear();
    visitLobby();
    EXPECT_THAT(diary, ElementsAre("15 pop-up of event 9"));
    EXPECT_NE(send("RollCall", {{"rollCall", 11000}})["code"], Value(1));
}

TEST_F(CalendarJourney, ADeveloperSeesItAndItsPopUps) {
    begin({.player = "dev", .popUps = true, .dailyGift = false});
    visitLobby();
    EXPECT_THAT(diary, ElementsAre("0 pop-up of event 7"));
    tap("developer");
    tapText("Calendar");
    look("calendar");
    Ref<Context> before = Game::Context();
    tap("visitLobby");
    waitFor([&] { return !before; });
}

TEST_F(CalendarJourney, InWinterSnowFallsInTheLobbyAndOnTheWayThere) {
    begin("settled");
    look("in January");
    EXPECT_TRUE(Scene::current().find("winter"));
    server.delayNextReply("LogSession", 2);
    restartAndStay(minute);
    waitFor([] { return Scene::current().find("winterDoor"); });
    look("on the way");
    reachLobby();

    server.setDefinition("lobby_variants", 2, {{"loading_art", "scene/forest"}, {"welcome_art", "scene/forest"}});
    restart(minute);
    server.delayNextReply("LogSession", 2);
    restartAndStay(minute);
    waitFor([] { return Scene::current().find("scene/season"); });
    look("a painting does, too");
    EXPECT_TRUE(Scene::current().find("scene/season")->active());
    reachLobby();
    restart(60 * day);
    EXPECT_FALSE(Scene::current().find("winter"));
    restartAndStay(minute);
    waitFor([] { return Scene::current().find("usual"); });
    EXPECT_FALSE(Scene::current().find("winterDoor"));
}

TEST_F(CalendarJourney, ANewPlayerIsLeftInPeace) {
    begin({.popUps = true});
    visitLobby();
    EXPECT_THAT(diary, ElementsAre());
}

TEST_F(CalendarJourney, ARefusalOrALostReplyHarmsNobody) {
    server.refuseNext("LiveOpsResetMilestone");
    begin({.player = "settled", .popUps = true, .dailyGift = false});
    visitLobby();
    EXPECT_THAT(diary, ElementsAre("0 pop-up of event 7"));
    waitFor([] { return LiveOps::FindItemByThread(events)->isReady(); });  // without a restart

    server.refuseNext("RollCall");
    restart(minute);
    visitLobby();
    EXPECT_THAT(diary, ElementsAre(testing::_));
    server.loseNextReply("RollCall");
    restart(minute);
    visitLobby();
    EXPECT_THAT(diary, ElementsAre(testing::_, "0 a notice"));
    EXPECT_TRUE(LiveOps::FindItemByThread(events)->isReady());
    EXPECT_EQ(stored("roll_calls", "11000")["seen_total"], Value(1));
}

TEST_F(CalendarJourney, TheServerKeepsToItsCalendar) {
    begin({.player = "settled", .popUps = true, .dailyGift = false});
    run(1);
    int32_t running = LiveOps::FindItemByThread(events)->id(), next = running + 1;
    auto accepts = [&](const char* command, const Map& parameters) {
        return send(command, parameters)["code"] == Value(1);
    };
    EXPECT_TRUE(accepts("SchedulerSetFlag", {{"schedulerId", running}, {"flag", "has_seen"}, {"value", 1}}));
    EXPECT_FALSE(accepts("SchedulerSetFlag", {{"schedulerId", running}, {"flag", "has_reset"}, {"value", 0}}));
    for (int64_t id : {int64_t{next}, int64_t{-1}, int64_t{1} << 60})
        EXPECT_FALSE(accepts("SchedulerSetFlag", {{"schedulerId", id}, {"flag", "has_seen"}, {"value", 1}})) << id;
    EXPECT_FALSE(accepts("LiveOpsResetMilestone", {{"schedulerId", next}, {"rewardMilestoneId", 13080}}));
    EXPECT_FALSE(accepts("LiveOpsResetMilestone", {{"schedulerId", running}, {"rewardMilestoneId", 265}}));

    // Rules get the same answers on both sides.
    server.setRow(me(), "currencies", "25", {{"amount", 12}});
    EXPECT_TRUE(accepts("LiveOpsResetMilestone", {{"schedulerId", running}, {"rewardMilestoneId", 13070}}));
    auto answers = [running] {
        std::string all;
        for (auto& [kind, arguments] : Map{{"SchedulerLookup", List{events, 7}},
                                           {"SchedulerCategoryLookup", List{"event", 8}},
                                           {"SchedulerIdLookup", List{running}},
                                           {"RewardNextTarget", List{13070}}}) {
            Map token{{"type", "abstract"}, {"class", "MLToken" + kind.string()}, {"construct", arguments}};
            all += Convert::text(TabulonML::Make(List{token})->progress());
        }
        return all;
    };
    EXPECT_EQ(answers(), "1012");
    int64_t player = *Convert::parseInteger(me().id);
    server.inside([&](PracticeGame& game) {
        PlayerWorld there(game.definitions(), game.store().objects, player);
        EXPECT_EQ(answers(), "1012");
    });
}

TEST_F(CalendarJourney, NoThreadHasAGapAndEachThatIsPlayedHasItsKind) {
    server.inside([](PracticeGame& game) {
        for (auto& [id, thread] : game.definitions().rows("scheduler_threads")) {
            if (thread["active"] == Value(1)) EXPECT_TRUE(ClassInfo::find(thread["class_name"].text())) << id.view();
            int64_t number = thread["id"].integer();
            auto turnOf = [&](int64_t which, double at) {
                return !Timetable::current(game.definitions(), which, static_cast<int64_t>(at)).none();
            };
            for (double at = firstMoment; at < firstMoment + 130 * day; at += day)
                EXPECT_TRUE(number < 65 ? turnOf(number, at) : turnOf(65, at) != turnOf(66, at)) << number;
        }
    });
}
