#include "display/connection/modal_connection_error.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "features/tutorial/steps/shared_tutorial_block.hpp"
#include "framework/root/game.hpp"
#include "services/ads/ad_player.hpp"
#include "tests/journeys/support/journey.hpp"

using TutorialJourney = Journey;
using Zolvane::Tutorial::SharedTutorialBlock;
using Zolvane::Tutorial::Tutorial;

TEST_F(TutorialJourney, OneThatWasSeenIsNotPlayedAgain) {
    begin("dev");
    tap("developer");
    tapText("Tutorials");
    look("panel");
    server.refuseNext("TutorialStart");
    tapText("Only once");
    run(1);
    EXPECT_TRUE(Tutorial::Running().empty());

    server.loseNextReply("TutorialStart");
    tapText("Only once");
    waitFor(AdPlayer::Paused);
    back();
    look("dimmed", 0.3);
    waitFor([] { return Tutorial::Running().empty(); });
    run(1);
    EXPECT_TRUE(shows("Only once")) << "the back key did nothing";
    EXPECT_EQ(stored("tutorials", "devOnce")["starts"], Value(1));

    restart();
    EXPECT_FALSE(Helpers::TutorialAvailableFromKey("devOnce"));
    EXPECT_EQ(send("TutorialStart", {{"tutorial", "devOnce"}})["code"], Value(0));
    EXPECT_EQ(send("TutorialStart", {{"tutorial", "unknown"}})["code"], Value(0));
    EXPECT_EQ(send("TutorialSeen2", {{"tutorial", "tos_accepted"}})["code"], Value(0));
    EXPECT_EQ(send("TutorialSeen2", {{"tutorial", "seen_chat"}})["code"], Value(1));
}

TEST_F(TutorialJourney, ASwitchOfScreensLeavesNothingOfIt) {
    begin("dev");
    tap("developer");
    tapText("Tutorials");
    tapText("Dim and wait");
    waitFor([&] { return stored("tutorials", "devPause")["step"] == Value(2); });
    Game::loadContext(Game::CurrentContext());
    run(1);
    EXPECT_FALSE(AdPlayer::Paused());
    EXPECT_EQ(Scene::current().root().getBelow<SharedTutorialBlock>(), nullptr);
    tap("developer");
    run(1);
    back();
    waitFor([&] { return !dialog(); });
}

TEST_F(TutorialJourney, TheHandLeadsIntoAllCornersThroughDialogsAndBack) {
    begin("dev");
    tap("developer");
    tapText("Tutorials");
    tapText("devHand");
    for (int taps = 0; !Tutorial::Running().empty(); ++taps) {
        run(1.2);
        look("tap " + std::to_string(taps));
        if (!followHand()) break;
    }
    EXPECT_FALSE(AdPlayer::Paused());
    EXPECT_EQ(Scene::current().findComponent<SharedTutorialBlock>(), nullptr);
}

TEST_F(TutorialJourney, DevelopersSeeWhatALessonCanDo) {
    begin("dev");
    auto play = [&](const char* name) { Helpers::TutorialCreate(name)->play({}, Tutorial::Start::AtOnce); };
    auto over = [] { return Tutorial::Running().empty(); };
    play("devLaps");
    double begun = now();
    EXPECT_TRUE(waitFor(over, 30));
    EXPECT_GT(now() - begun, 5) << "the line is said three times";

    play("devDrag");
    look("a drag", 1);
    Rect shelf = Scene::current().find("touchLayer")->worldRect();
    robot.dragFrom(shelf.centre() + Vec2{shelf.width / 5, 0}, {-shelf.width / 3, 0}, 0.4);
    EXPECT_TRUE(waitFor(over));

    play("devMarkers");
    run(3);
    look("markers");
    followHand();
    run(0.5);
    look("what was for show flies");
    EXPECT_TRUE(waitFor(over));

    play("devCard");
    look("a card about the league", 1);
    tap("card/education");
    EXPECT_TRUE(waitFor([&] { return dialog() && shows("league_ladder"); }));
    look("what explains it");
    EXPECT_TRUE(over());
}

TEST_F(TutorialJourney, ALostConnectionCanBeTriedAgainWhileTheHandWaits) {
    begin("dev");
    Helpers::TutorialCreate("devHand")->play({}, Tutorial::Start::AtOnce);
    for (int tap = 0; tap < 3; ++tap) followHand();
    cutConnection();
    followHand();
    waitFor([&] { return dialog<ModalConnectionError>(); }, 60);
    look("no connection");
    restoreConnection();
    tapText("button_try_again");
    followTutorial();
    takeErrors();
}
