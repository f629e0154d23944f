#include "display/connection/modal_connection_error.hpp"
#include "engine/input/reach.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "net/commands/server_command.hpp"
#include "tests/journeys/support/journey.hpp"

using CurtainJourney = Journey;

TEST_F(CurtainJourney, TellsOnceThatItCoversAndEachTimeThatItHasGone) {
    begin("settled");
    waitFor(ModalScreenTransition::isAway);
    ModalScreenTransition& curtain = *ModalScreenTransition::Singleton();
    int covered = 0, gone = 0;
    curtain.onIntroComplete.add([&] { ++covered; });
    curtain.onOutroComplete.add([&] { ++gone; });

    curtain.transitionOutro();
    waitFor([&] { return gone == 1; }, 2);

    curtain.transitionIntro(true);
    film("falling", 0.9, 3);
    EXPECT_EQ(covered, 0);
    look("down");
    EXPECT_TRUE(ModalScreenTransition::isScreenCovered());
    EXPECT_TRUE(shows("curtain_ad"));
    back();
    EXPECT_FALSE(dialog()) << "he is asked behind it whether he wants to leave the game";
    curtain.transitionOutro();
    run(1);
    film("rising", 0.6, 2);
    EXPECT_EQ(gone, 2);
    EXPECT_FALSE(ModalScreenTransition::isAdWatch());

    // Asked to go while it is still falling, it keeps its promise to cover first.
    ModalScreenTransition::cover([&] { covered += 10; });
    curtain.transitionOutro();
    waitFor([&] { return gone == 3; });
    EXPECT_EQ(covered, 11);
}

TEST_F(CurtainJourney, HidesNoQuestionAboutTheConnectionAndASwitchLosesNone) {
    begin("settled");
    bool answered = false;
    cutConnection();
    ServerBase::syncRequest("EmptyRequest", {}, [&](const ServerRequest&) { answered = true; });
    waitFor([&] { return dialog<ModalConnectionError>(); });
    ModalScreenTransition::cover([] { Game::loadContext("contextLoadUser"); });
    run(2);
    look("over the curtain");
    restoreConnection();
    tap("retry");
    waitFor([&] { return answered; });
}

TEST_F(CurtainJourney, AQuestionThatComesAsItFallsKeepsItsVeil) {
    begin("settled");
    cutConnection();
    ServerBase::syncRequest("EmptyRequest", {}, {});
    run(4.8);  // it is tried for five seconds
    ModalScreenTransition::cover([] { Game::loadContext("contextProgressionLobby"); });
    waitFor([&] { return dialog<ModalConnectionError>(); });
    waitFor(ModalScreenTransition::isAway);
    look("over the next lobby");
    ASSERT_TRUE(dialog<ModalConnectionError>());
    EXPECT_FALSE(Reach::answers(*Scene::current().find("playPlace/play")));
}
