#include "base/value/json.hpp"
#include "data/user/user.hpp"
#include "engine/scene/scene.hpp"
#include "features/gifts/daily/modal_daily_reward.hpp"
#include "features/tutorial/guides/tapigator.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "lobby/queue/main_queue.hpp"
#include "services/ads/ad_player.hpp"
#include "tests/journeys/support/round_journey.hpp"

using Zolvane::Tutorial::Tapigator;
using Zolvane::Tutorial::Tutorial;

namespace {
// What a player is shown when a feature has opened to him.
class LessonsJourney : public RoundJourney {
protected:
    // Plays the round that brings him to this level.
    void riseTo(int level) {
        server.setRow(me(), "users", "", {{"level", level - 1}});
        server.setRow(me(), "currencies", "2", {{"type", 2}, {"amount", 200 + 160 * (level - 1)}});
        restart(minute);
        playRound();
    }
    void playRound() {
        arriveAfterRound({});
        postGame()->skip();
    }
    // Through all that has opened, to the one that offers to lead there.
    void celebrate(Where where = Where::current()) {
        waitFor([&] { return shows("button_later") || (tapAnyText({"button_continue", "okay"}), false); }, 60, where);
    }
    // Follows the hand, and looks at each place that it points at. A lesson may begin with pages that explain, and lead
    // into the next.
    void follow(const std::string& lesson, Where where = Where::current()) {
        waitFor([&] { return runs() || shows("okay"); }, 10, where);
        if (!runs()) tapText("okay", where);
        for (int step = 1; !HasFailure() && robot.waitFor(runs, 3); ++step) {
            bool points = robot.waitFor([] { return Tapigator::CurrentTarget() || !runs(); }, 3);
            if (!runs()) continue;
            if (points || step == 1) look(lesson + " " + std::to_string(step), 1.2, where);
            EXPECT_FALSE(hidesTarget()) << lesson << ": the bubble lies over what the hand points at";
            if (!followHand(2, where) && shows("button_collect")) tapText("button_collect", where);
        }
    }
    static bool runs() { return !Tutorial::Running().empty(); }
    static bool hidesTarget() {
        Object* target = Tapigator::CurrentTarget();
        for (const char* paper : {"bubble/paper", "plank/paper"}) {
            Object* bubble = target ? Scene::current().find(paper) : nullptr;
            Rect common = bubble ? bubble->worldRect().common(target->worldRect()) : Rect();
            if (common.width > 1 && common.height > 1) return true;
        }
        return false;
    }
    // The lobby leads somewhere only when it has nothing else to tell.
    void letNothingElseCome() {
        for (const char* others : {"lobby_announcements_per_visit", "lobby_offers_per_visit"})
            server.setSetting(others, 0);
        server.setDefinition("roll_calls", 21400, {{"active", 0}});
    }
    // As if each feature had been celebrated, and its lesson not been seen yet.
    static constexpr const char* lessons[] = {"firstLetter", "firstBonusGame", "firstEvent", "firstMission",
                                              "firstPuzzle", "firstClub",      "firstChat"};
    void beginWithAllLessonsAhead() {
        Map tutorials;
        for (std::string feature : {"Letters", "MiniGame", "Events", "Missions", "Rooms", "Puzzle", "Club"})
            tutorials.set("tutorial" + feature + "UnlockProgression",
                          Map{{"key_name", "tutorial" + feature + "UnlockProgression"}, {"seen", 1}});
        for (const char* lesson : lessons) tutorials.set(lesson, Map{{"seen", 0}});
        letNothingElseCome();
        begin({.player = "settled",
               .rows = Json::write(Map{{"tutorials", tutorials}, {"users", Map{{"", Map{{"alliance", 0}}}}}}),
               .popUps = true});
        tap("StateAvailable/collect");  // the day's gift comes first
        run(2);
    }
    bool seen(const std::string& lesson) { return stored("tutorials", lesson)["seen"] == Value(1); }
    static bool nothingHeld() { return !runs() && !AdPlayer::Paused(); }
};
}  // namespace

TEST_F(LessonsJourney, AHandLeadsThroughWhateverANewLevelHasOpened) {
    struct Feature {
        std::vector<std::string> lessons;
        int level;
        const char* shown;
    };
    const std::vector<Feature> features{{{"firstGift"}, 2, ""},
                                        {{"firstBonusGame"}, 3, ""},
                                        {{"firstEvent"}, 4, "button_how_it_works"},
                                        {{"progressCrafting"}, 5, ""},
                                        {{"firstPuzzle"}, 6, ""},
                                        {{"firstClub", "firstClubSearch", "firstClubBall"}, 7, "contributions_tab"}};
    begin({.unlocks = true});
    for (auto& [lessons, level, shown] : features) {
        SCOPED_TRACE(lessons[0]);
        riseTo(level);
        celebrate();
        look(lessons[0] + " celebrated", 7);
        tapText("button_show_me");
        waitForLobby();
        follow(lessons[0]);  // the others begin by themselves
        for (const std::string& lesson : lessons) EXPECT_TRUE(seen(lesson)) << lesson;
        if (lessons[0] == "firstGift") EXPECT_FALSE(User::dailyRewardReset()) << "the hand leads to the gift itself";
        look(lessons[0] + " there", 2);
        if (*shown) EXPECT_TRUE(shows(shown));
        EXPECT_TRUE(nothingHeld());
        if (HasFailure()) return;
        restart(minute);
    }
}

TEST_F(LessonsJourney, WhoOpensSomethingOnTheWayToANewFeatureIsLedThereAfterwards) {
    begin({.unlocks = true});
    riseTo(2);
    celebrate();
    tapText("button_show_me");
    waitFor([] { return MainQueue::Running(); });
    ModalMessage::Make(StringLocalized("game_error"));
    run(12);
    EXPECT_TRUE(nothingHeld());
    tap("buttons/okay");
    run(1);
    follow("firstGift");
    EXPECT_TRUE(seen("firstGift"));
}

TEST_F(LessonsJourney, AFeatureIsExplainedThoughTheServerTakesLongToHearOfIt) {
    begin({.unlocks = true});
    riseTo(2);
    celebrate();
    server.delayNextReply("TutorialSeen2", 6);
    server.delayNextReply("EmptyRequest", 10);  // asked after it, and not waited for
    tapText("button_show_me");
    waitForLobby();
    robot.tapAt(Scene::current().find("knobs/shop")->worldRect().centre());  // he waits for something else
    follow("firstGift");
    waitFor([&] { return seen("firstGift"); });
}

// After a reward, say, which he has taken before.
TEST_F(LessonsJourney, TheHandLeadsIntoTheMenuAlsoWhenHeHasOpenedItJustBefore) {
    begin({.player = "settled", .rows = R"({"tutorials": {
        "tutorialMiniGameUnlockProgression": {"key_name": "tutorialMiniGameUnlockProgression", "seen": 1},
        "firstBonusGame": {"seen": 0}}})"});
    tap("knobs/openMenu");
    run(1);
    Helpers::TriggerTutorialWithKey("firstBonusGame");
    follow("firstBonusGame");
    EXPECT_TRUE(seen("firstBonusGame"));
}

TEST_F(LessonsJourney, AFeatureOpensThoughItsLessonIsRefused) {
    begin({.unlocks = true});
    riseTo(2);
    celebrate();
    tapText("button_show_me");
    server.refuseNext("TutorialStart");
    waitForLobby();
    waitFor([&] { return dialog<ModalDailyReward>(); });
    EXPECT_TRUE(nothingHeld());
}

TEST_F(LessonsJourney, WhatWasLeftForLaterIsOfferedInTheLobbyOneAtAVisit) {
    letNothingElseCome();
    begin({.popUps = true, .unlocks = true});
    auto leaveAllForLater = [&](int level) {
        riseTo(level);
        celebrate();
        tapText("button_later");
        waitFor([&] { return postGame()->ended() && dialog(); }, 30);
        backToLobby();
    };
    auto followAll = [&](std::initializer_list<const char*> lessons) {
        for (std::string lesson : lessons) {
            restart(minute);
            if (lesson == "firstChat") {  // the lesson before has led into a bonus game
                waitFor([&] { return shows("round_restored_text"); });
                tapText("button_collect");
                run(3);
            }
            look(lesson + " offered");
            tapText("button_show_me");
            follow(lesson);
            look(lesson + " there", 9);
            EXPECT_TRUE(seen(lesson)) << lesson;
        }
    };
    leaveAllForLater(3);
    tap("StateAvailable/collect");  // the day's gift comes first
    run(6);
    EXPECT_TRUE(nothingHeld()) << "later is not now";
    followAll({"firstSpin", "firstLetter", "firstBonusGame", "firstChat"});
    restart(minute);
    openStory(1);
    follow("firstLight");
    EXPECT_TRUE(seen("firstLight"));
    EXPECT_TRUE(nothingHeld());
    tapLight(2);
    waitForPlay();
    leaveAllForLater(4);
    followAll({"firstEvent", "firstMission"});
}

TEST_F(LessonsJourney, ALessonThatIsCutOffLeavesNothingBehindAndComesThreeTimesAtMost) {
    beginWithAllLessonsAhead();
    for (std::string lesson : lessons) {
        SCOPED_TRACE(lesson);
        for (int start = 1; start <= 3; ++start) {
            tapText("button_show_me");
            waitFor([] { return Tapigator::CurrentTarget(); }, 20);
            if (start == 1) server.loseNextReply("TutorialStart");
            if (start == 3) followHand();
            run(0.5);
            if (start == 2) {
                Game::loadContext("contextProgressionLobby");
                waitForLobby();
            } else
                restart(minute);
        }
        EXPECT_EQ(stored("tutorials", lesson)["starts"], Value(3));
        if (HasFailure()) return;
    }
    run(5);
    EXPECT_TRUE(nothingHeld());
    EXPECT_FALSE(Scene::current().find("tutorialHand"));
}

TEST_F(LessonsJourney, EventsAreExplainedWhenThereAreAny) {
    beginWithAllLessonsAhead();
    for (std::string lesson : lessons)
        if (lesson != "firstEvent") server.setRow(me(), "tutorials", lesson, {{"seen", 1}});
    server.refuseNext("SchedulerSync");
    restart(minute);
    run(12);
    EXPECT_FALSE(runs());
    restart(minute);
    tapText("button_show_me");
    follow("firstEvent");
    EXPECT_TRUE(seen("firstEvent"));

    server.setRow(me(), "tutorials", "firstEvent", {{"seen", 0}});
    restart(minute);
    tapText("button_show_me");
    waitFor([] { return Tapigator::CurrentTarget(); }, 20);
    followHand();
    pass(8 * day);
    run(12);
    EXPECT_TRUE(nothingHeld()) << "the event is over";
}

TEST_F(LessonsJourney, WhoWaitsForALessonSeesThatItComesAndOpensNothingElseMeanwhile) {
    beginWithAllLessonsAhead();
    server.delayNextReply("TutorialStart", 4);
    tapText("button_show_me");
    run(1.5);
    look("it comes", 0);
    robot.tapAt(Scene::current().find("knobs/shop")->worldRect().centre());
    waitFor([] { return Tapigator::CurrentTarget(); }, 20);
    EXPECT_FALSE(dialog());
}

TEST_F(LessonsJourney, WhoIsLedToWhatTheServerRefusesCanReadSoAtOnce) {
    begin({.player = "settled", .rows = R"({"tutorials": {"firstSpin": {"seen": 0}}, "users": {"": {"level": 3}}})"});
    Helpers::TriggerTutorials({"firstSpin"});
    waitFor([] { return Tapigator::CurrentTarget(); }, 20);
    server.refuseNext("DailySpinBegin");
    followHand();
    tapText("okay");
    EXPECT_TRUE(nothingHeld());
}

TEST_F(LessonsJourney, WhomSomethingElseReachesBeforeTheHandComesIsLeftAlone) {
    beginWithAllLessonsAhead();
    for (std::string lesson : lessons) {
        SCOPED_TRACE(lesson);
        server.delayNextReply("TutorialStart", 2);
        restart(minute);
        tapText("button_show_me");
        run(1);
        ModalMessage::Make(StringLocalized("game_error"));
        run(12);
        EXPECT_TRUE(nothingHeld());
        look(lesson + " left", 1);
        EXPECT_FALSE(seen(lesson));
        server.setRow(me(), "tutorials", lesson, {{"seen", 1}});
        if (HasFailure()) return;
    }
}
