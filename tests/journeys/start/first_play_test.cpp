#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/settings/constants_bingo.hpp"
#include "display/connection/modal_connection_error.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/scene/scene.hpp"
#include "features/tutorial/firstplay/modal_meta_unlock_intro.hpp"
#include "features/tutorial/inround/contextual_tips.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "room/offers/modal_additional_daubs.hpp"
#include "services/ads/ad_player.hpp"
#include "tests/journeys/support/round_journey.hpp"

using Zolvane::Tutorial::Tutorial;

namespace {
class FirstPlayJourney : public RoundJourney {
protected:
    void beginAtTheQuestion() {
        begin({.popUps = true, .unlocks = true, .firstPlay = true, .waits = false});
        enterAsGuest();
    }
    void restartAtTheQuestion() {
        restartAndStay();
        enterAsGuest();
        run(2);
    }
    void hide(int32_t prize) { Context::Get<ActiveCards>()->bingoCards()[0]->hidePrize(prize); }
    void win(int32_t prize) {
        hide(prize);
        daub(prize);
    }
    void daub(int32_t prize) {
        for (BingoCardCell* cell : Context::Get<BingoInformation>()->allCells())
            if (cell->prize() == prize) cell->requestDaub(BingoCardCell::Reason::Free);
    }
    // Taps only where a hand points, that of the tutorial or the one that helps whoever is behind.
    bool followHandsUntil(const std::function<bool()>& condition, Where where = Where::current()) {
        for (double end = now() + 4 * minute; now() < end;) {
            if (condition()) return true;
            if (!followHand(0.5, where)) takeHelp();
        }
        return waitFor(condition, 0, where);
    }
    static bool hasBingo() { return Context::Get<ScoreKeeping>() && Context::Get<ScoreKeeping>()->bingoTotal() > 0; }
    void expectNothingLeft() {
        EXPECT_TRUE(Tutorial::Running().empty());
        EXPECT_FALSE(AdPlayer::Paused());
        EXPECT_EQ(stored("personal")["next_rigged_id"], Value(0)) << "his next round would be planned as well";
        EXPECT_EQ(storedAmount(48), 0);
    }
};
}  // namespace

TEST_F(FirstPlayJourney, WhoeverTapsWhereTheHandPointsHasABingoWithinAMinuteAndThenAChapter) {
    beginAtTheQuestion();
    double welcomed = now();
    look("question", 2);
    EXPECT_TRUE(AssetBundleLoader::BundleExists("prog_forgetful_forest_core")) << "his round begins in another scene";
    tap("answers/new");
    waitFor([&] { return shows("tutorial_tap_number"); }, 20);
    look("first number", 3);
    followHandsUntil(hasBingo);
    EXPECT_LT(now() - welcomed, minute);
    waitFor([&] { return shows("button_continue"); });
    look("a word about the bingo", 0);
    followHandsUntil([] { return postGame() != nullptr; });
    waitFor(bookAwaitsTap, 30);
    look("first chapter");
    EXPECT_EQ(stored("crafting_recipes", "5101")["crafts"], Value(1));
    tap("advance");
    waitFor([&] { return shows("lesson_chapter"); }, 30);
    look("what bookmarks are for", 0.5);
    tap("DialogTapBlocker");
    int taps = 1;
    for (; robot.waitFor(bookAwaitsTap, 15); ++taps) tap("advance"), run(0.5);
    EXPECT_EQ(taps, 2) << "one for each page";
    skipToNextRound();
    look("next round");
    expectNothingLeft();
    backToLobby();
    look("lobby");
    EXPECT_NE(send("BingoGameBegin", {{"cardAmount", "1"}, {"bingoRoom", "20501"}})["code"], Value(1));

    restartAndStay();
    waitFor([] { return Game::CurrentContext() == "contextProgressionLobby"; });
}

TEST_F(FirstPlayJourney, WhoKnowsBingoPlaysTwoCardsAndLearnsWhatIsNew) {
    beginAtTheQuestion();
    server.delayNextReply("TutorialStart", 2);
    server.delayNextReply("BingoGameBegin", 2);
    tap("answers/played");
    waitFor([&] { return !server.commands("BingoGameBegin").empty(); });
    EXPECT_EQ(Scene::current().find("gameWaits")->get<CanvasGroup>()->alpha(), 1) << "it lights up between two answers";
    waitForPlay();
    followHandsUntil([&] { return shows("first_play_drop"); });
    look("a drop of ink");
    EXPECT_TRUE(Context::Get<BingoBallCaller>()->ballCallingPaused()) << "he is reading";
    followHandsUntil([&] { return shows("first_play_vial"); });
    look("a full vial");
    followHandsUntil([] { return postGame() != nullptr; });
    EXPECT_EQ(stored("tutorials", "mainTutorialFull2Card")["seen"], Value(1));
    expectNothingLeft();

    run(1);
    tap("buttons/skip");
    EXPECT_TRUE(waitFor([&] { return shows("postgame_restored"); })) << "his first chapter";
    look("brought", 1.5);
}

TEST_F(FirstPlayJourney, WhoLeavesHisPowerUpsToTheGameStillHasTheOneThatHeIsToldToTap) {
    beginAtTheQuestion();
    tap("answers/played");
    waitForPlay();
    tap("autoPowerUp/StateOff");
    followHandsUntil([&] { return shows("first_play_vial"); });
    run(3);
    PowerUpManager& powerUps = *Context::Get<ActiveCards>()->player().powerUpManager();
    EXPECT_TRUE(powerUps.powerUpReady());
    followHandsUntil([&] { return !powerUps.powerUpReady(); });
    run(1);
    powerUps.preparePowerUp();
    powerUps.onProgressChange(1);
    EXPECT_TRUE(waitFor([&] { return !powerUps.powerUpReady(); })) << "the next one fires by itself";
}

TEST_F(FirstPlayJourney, WhateverComesBetweenHeBeginsAnew) {
    beginAtTheQuestion();
    run(2);
    server.refuseNext("BingoGameBegin");
    tap("answers/new");
    waitFor([&] { return shows("okay"); });
    look("no round");
    tapText("okay");
    server.loseNextReply("BingoGameBegin");
    tap("answers/new");
    waitForPlay();
    followHand();
    cutConnection();
    followHand();
    waitFor([&] { return dialog<ModalConnectionError>(); }, minute);
    look("no connection");
    restoreConnection();
    tapText("button_try_again");
    takeErrors();
    followHand();

    restartAtTheQuestion();
    tap("answers/new");
    followHandsUntil([&] { return hasBingo() && !server.commands("BingoGameDataLog").empty(); });
    run(1);
    restartAtTheQuestion();
    tap("answers/played");
    robot.tap("answers/lobby");  // too late
    waitFor([&] { return shows("button_collect"); });
    look("what he had won");
    tapText("button_collect");
    waitForPlay();
    tap("left/leave");
    leaveForLobby();
    expectNothingLeft();

    restartAtTheQuestion();
    tap("answers/lobby");
    waitForLobby();
    look("looking around");
    expectNothingLeft();

    restartAndStay();
    waitForLobby();
    tapText("button_play");
    waitFor([&] { return shows("first_play_new"); });
    look("before he plays");
    tap("answers/lobby");
    waitFor([&] { return !dialog<ModalMetaUnlockIntro>(); });
    tapText("button_play");
    tap("answers/new");
    followHandsUntil(hasBingo);
}

TEST_F(FirstPlayJourney, WhoHadHisLessonIsNotGreetedAgain) {
    beginAtTheQuestion();
    tap("answers/new");  // as soon as it comes
    run(0.5);
    EXPECT_EQ(Scene::current().find("answers")->get<CanvasGroup>()->alpha(), 0) << "he has answered already";
    followHandsUntil([&] { return stored("tutorials", "mainTutorialFast1Card")["seen"] == Value(1); });
    restartAndStay();
    tapText("button_collect");
    waitForLobby();
}

TEST_F(FirstPlayJourney, ADeveloperMaySkipTheLessonAndPlaysOn) {
    begin({.rows = R"({"users": {"": {"dev": 1}}})", .firstPlay = true, .waits = false});
    enterAsGuest();
    tap("answers/new");
    waitFor([&] { return shows("tutorial_tap_number"); }, 20);
    look("a way out");
    tap("sharedSkipTutorialButton");
    EXPECT_TRUE(Tutorial::Running().empty());
    EXPECT_FALSE(AdPlayer::Paused());
    followHandsUntil(hasBingo);  // the one that helps whoever is behind
    EXPECT_EQ(stored("tutorials", "mainTutorial_2")["seen"], Value(1));
}

// What his reading glasses do he has heard, too.
constexpr const char* afterHisFirstRound = R"({"stats": {"games_completed": {"name": "games_completed", "c": 1}},
                                               "tutorials": {"tipGlasses": {"key_name": "tipGlasses", "seen": 1}}})";

TEST_F(FirstPlayJourney, TheFirstPrizeOfAKindIsExplainedOnceWhileTheRoundGoesOn) {
    using namespace Constants::CellPrizes;
    begin({.rows = afterHisFirstRound});
    playStory({.cards = 2});
    server.setRow(me(), "_round", "", {{"laid_chests", 2}, {"laid_double_points", 1}, {"laid_instant_wins", 1}});
    win(ChestId);
    win(DoublePointsId);
    waitFor([&] { return shows("tip_chest"); });
    look("a chest", 1.5);
    back();
    waitFor([&] { return dialog(); });
    EXPECT_EQ(Scene::current().find("tip")->parent(), dialog()->object().parent())
        << "neither the question whether he leaves nor the curtain covers it";
    back();
    PowerUpManager& powerUps = *Context::Get<ActiveCards>()->player().powerUpManager();
    powerUps.preparePowerUp();
    powerUps.onProgressChange(1);
    waitFor([&] { return shows("tip_double_points"); }, 20);
    waitFor([] { return Tutorial::Running().empty(); });
    win(ChestId);
    win(InstantWinId);
    win(BonusPointsId);
    waitFor([] { return !Tutorial::Running().empty(); }, 20);
    look("a power-up", 1.5);
    waitFor([] { return Tutorial::Running().empty(); });
    run(20);
    EXPECT_EQ(server.commands("TutorialStart").size(), 5);
    EXPECT_EQ(stored("tutorials", "tipChest")["seen"], Value(1));
}

TEST_F(FirstPlayJourney, APowerUpThatHeHasUsedMeanwhileIsNotExplained) {
    for (bool uses : {false, true}) {
        begin({.rows = afterHisFirstRound});
        playStory({});
        Context::Get<ContextualTips>()->checkDaubRewardTutorial(Constants::CellPrizes::ChestId);
        PowerUpManager& powerUps = *Context::Get<ActiveCards>()->player().powerUpManager();
        powerUps.preparePowerUp();
        powerUps.onProgressChange(1);
        if (uses) powerUps.requestUse();
        server.forgetCommands();
        run(20);
        EXPECT_EQ(server.commands("TutorialStart").size(), uses ? 1u : 2u);
    }
}

TEST_F(FirstPlayJourney, APowerUpThatHeHasUsedBeforeItsTipHasComeIsNotExplained) {
    begin({.rows = afterHisFirstRound});
    playStory({});
    server.delayNextReply("TutorialStart", 3);
    PowerUpManager& powerUps = *Context::Get<ActiveCards>()->player().powerUpManager();
    powerUps.preparePowerUp();
    powerUps.onProgressChange(1);
    run(1);
    ASSERT_EQ(Tutorial::Running().size(), 1);
    auto tip = Tutorial::Running()[0];
    powerUps.requestUse();
    run(4);
    EXPECT_LT(tip->playingStep(), 0) << tip->name().view();
}

TEST_F(FirstPlayJourney, NobodyIsToldToTapWhatHeHasJustTapped) {
    begin({.rows = afterHisFirstRound});
    playStory({});
    PowerUpManager& powerUps = *Context::Get<ActiveCards>()->player().powerUpManager();
    powerUps.preparePowerUp();
    powerUps.onProgressChange(1);
    waitFor([] { return Scene::current().find("tip"); });
    run(1);
    powerUps.requestUse();
    run(1.5);
    EXPECT_FALSE(Scene::current().find("tip"));
    EXPECT_TRUE(Tutorial::Running().empty());
}

TEST_F(FirstPlayJourney, NobodyIsToldToTapWhatFiresByItself) {
    for (bool automatic : {false, true}) {
        begin({.rows = afterHisFirstRound});
        playStory({});
        if (automatic) tap("autoPowerUp/StateOff");
        server.forgetCommands();
        PowerUpManager& powerUps = *Context::Get<ActiveCards>()->player().powerUpManager();
        powerUps.preparePowerUp();
        powerUps.onProgressChange(1);
        run(5);
        EXPECT_EQ(server.commands("TutorialStart").size(), automatic ? 0u : 1u);
    }
}

TEST_F(FirstPlayJourney, HeHearsWhatHisGlassesDoAndThatHeHasNoneLeft) {
    begin({.rows = R"({"stats": {"games_completed": {"name": "games_completed", "c": 1}},
                       "currencies": {"100": {"type": 100, "amount": 1}}})"});
    for (const char* told : {"tip_glasses", "tip_no_glasses", ""}) {
        playStory({.cards = 4});
        run(2);
        for (const char* tip : {"tip_glasses", "tip_no_glasses"}) EXPECT_EQ(shows(tip), told == std::string(tip));
        if (*told) look(told, 3);
        Context::Get<BingoEnder>()->finishGame();
        waitFor([] { return postGame(); });
        skipToNextRound();
        backToLobby();
    }
}

TEST_F(FirstPlayJourney, NoTipAboutTheCardsTalksOverTheResults) {
    begin({.rows = afterHisFirstRound});
    arriveAfterRound({.prizes = true, .chests = 1});
    EXPECT_FALSE(server.commands("TutorialStart").empty());
    for (int i = 0; i < 8; ++i, run(1)) EXPECT_TRUE(Tutorial::Running().empty()) << i;
}

TEST_F(FirstPlayJourney, NoTipAboutTheCardsTalksOverTheOfferOfDaubs) {
    using namespace Constants::CellPrizes;
    begin({.rows =
               R"({"users": {"": {"level": 6}}, "stats": {"games_completed": {"name": "games_completed", "c": 1}}})"});
    playStory({.light = 3, .cards = 2});
    server.setRow(me(), "_round", "", {{"laid_chests", 1}, {"laid_double_points", 1}});
    hide(DoublePointsId);
    playUntil([] { return Context::Get<BingoEnder>()->gameOver(); });
    run(3);
    win(ChestId);
    playUntil([&] { return dialog<ModalAdditionalDaubs>(); });
    daub(DoublePointsId);  // as an arrow may
    for (int i = 0; i < 8; ++i, run(1)) EXPECT_TRUE(Tutorial::Running().empty()) << i;
}

TEST_F(FirstPlayJourney, TheOpeningStoryIsToldOnceBeforeTheFirstQuestion) {
    for (bool beforeSigningIn : {false, true}) {
        server.setSetting("rigged_ftue", beforeSigningIn);
        begin({.firstPlay = true, .waits = false});
        if (!beforeSigningIn) tap("choices/guest");
        for (const char* line : {"opening_ink", "opening_rain", "opening_line"}) {
            waitFor([&] { return shows(line); }, 20);
            look(line, 3);
            EXPECT_TRUE(Scene::current().find("goOn")->active()) << "a tap leads on";
            robot.tapAt({300, 300});
        }
        if (beforeSigningIn) tap("choices/guest");
        waitFor([&] { return shows("first_play_new"); });
        look("question", 2);
        EXPECT_EQ(stored("tutorials", "progressionCutsceneIntroWelcomeScreen")["seen"], Value(1));
    }
}
