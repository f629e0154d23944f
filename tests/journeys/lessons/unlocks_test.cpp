#include "common/platform/navigation.hpp"
#include "common/settings/constants.hpp"
#include "engine/scene/scene.hpp"
#include "features/liveops/panels/announcements.hpp"
#include "features/minigames/games/mono_minigame.hpp"
#include "features/progression/levelup/modal_level_up_v2.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "features/tutorial/unlock/feature_lead.hpp"
#include "features/tutorial/unlock/modal_feature_unlocked2.hpp"
#include "features/tutorial/unlock/unlock_celebration.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "lobby/postgame/capsules/chicklet_post_game_capsule.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "lobby/queue/main_queue.hpp"
#include "services/ads/ad_player.hpp"
#include "tests/journeys/support/round_journey.hpp"

using Zolvane::Tutorial::Tutorial;

namespace {
class UnlocksJourney : public RoundJourney {
protected:
    static constexpr int clubBalls = 13, starTickets = 4;

    // Whose next round brings him to this level.
    static std::string before(int level) {
        int xp = 200 + 160 * (level - 1);
        return R"({"users": {"": {"level": )" + std::to_string(level - 1) + R"(}}, "currencies": {"2": {"amount": )" +
               std::to_string(xp) + "}}}";
    }
    void celebrate(const List& tutorials) { server.setSetting("post_game_unlocks", tutorials); }
    void playRound() {
        arriveAfterRound({});
        postGame()->skip();
        auto wayOn = [] { return Scene::current().find("wayOn/continue"); };
        waitFor([&] { return wayOn() && wayOn()->active(); }, minute);  // a new level takes its time
        tap("wayOn/continue");
    }
    static bool nothingHeld() { return Tutorial::Running().empty() && !AdPlayer::Paused(); }
    template <class T>
    bool waitForCelebration(Where where = Where::current()) {
        return waitFor([&] { return dialog<T>(); }, 60, where);
    }
};
}  // namespace

TEST_F(UnlocksJourney, ANewLevelOpensTheClubsAndOneTapLeadsThere) {
    celebrate({"tutorialClubUnlockProgression"});
    begin({.rows = before(7), .unlocks = true});
    int64_t balls = storedAmount(clubBalls);
    size_t asked = server.commands("TutorialStart").size();
    server.delayNextReply("TutorialStart", 4);
    playRound();
    waitFor([&] { return server.commands("TutorialStart").size() > asked; }, 60);
    EXPECT_TRUE(WaitingVeil::isUp()) << "else the screen would be empty";
    waitForCelebration<ModalFeatureUnlocked2>();
    film("burst", 6, 6);
    server.loseNextReply("TutorialSeen2");
    tapText("button_show_me");
    film("claim", 6, 6);
    waitForLobby();
    followHand();
    EXPECT_TRUE(waitFor([&] { return shows("button_join"); }));
    look("club", 2);
    EXPECT_EQ(storedAmount(clubBalls), balls + 5);
    tap("modalAllianceSearch/panel/window/close");  // nobody has to join
    EXPECT_TRUE(waitFor(nothingHeld));

    EXPECT_EQ(send("TutorialSeen2", {{"tutorial", "tutorialClubUnlockProgression"}})["code"], Value(1));
    EXPECT_EQ(storedAmount(clubBalls), balls + 5);
    EXPECT_EQ(send("ClubUnlocked")["code"], Value(0)) << "the lobby's welcome is the same one";
    restart();
    playRound();
    skipToNextRound();
    EXPECT_FALSE(dialog<ModalFeatureUnlocked2>());
}

TEST_F(UnlocksJourney, TheBackKeyHurriesACelebrationAndThenEndsIt) {
    constexpr int32_t clubs = 20310;
    begin("settled");
    ModalFeatureUnlocked2::tutorialFeatureRewardModal(clubs);
    run(0.5);
    back();
    waitFor([&] { return shows("button_show_me"); }, 2);
    run(1);
    back();
    waitFor([&] { return !dialog(); });
}

TEST_F(UnlocksJourney, TheFirstStarTicketOpensItsGame) {
    celebrate({"tutorialSuperCardBoostUnlockProgression", "tutorialMiniGameUnlockProgression"});
    begin({.rows = before(3), .unlocks = true});
    int64_t tickets = storedAmount(starTickets);
    playRound();
    waitForCelebration<ModalFeatureUnlocked>();
    look("light", 1);
    tapText("okay");
    waitForCelebration<ModalFeatureUnlocked2>();
    look("game", 7);
    tapText("button_show_me");
    waitForLobby();
    followTutorial();
    EXPECT_TRUE(waitFor([&] { return dialog<MonoMinigame>(); }));
    EXPECT_EQ(storedAmount(starTickets), tickets) << "won and used";
}

TEST_F(UnlocksJourney, WhoOpensWhatIsNewIsNotHeldUpByTheWebStore) {
    celebrate({"tutorialRoomsUnlockProgression"});
    begin({.rows = before(5), .popUps = true, .dailyGift = false, .unlocks = true});
    playRound();
    waitForCelebration<ModalFeatureUnlocked2>();
    server.forgetCommands();
    tapText("button_show_me");
    waitFor([&] { return shows("okay"); }, 20);
    EXPECT_TRUE(server.commands("WebstoreCheckForPurchase").empty());
}

TEST_F(UnlocksJourney, WhoGoesOnPlayingIsNotHeldUpAndAKilledCelebrationComesAgain) {
    celebrate({"tutorialDailyGiftUnlockProgression", "tutorialLettersUnlockProgression"});
    begin({.rows = before(2), .unlocks = true});
    playRound();
    waitForCelebration<ModalFeatureUnlocked2>();
    run(2);
    restart();
    playRound();
    waitForCelebration<ModalFeatureUnlocked2>();
    Game::loadContext(Constants::General::LobbyContext);  // whatever else may take the screen away
    waitForLobby();
    run(1);
    EXPECT_TRUE(nothingHeld());

    playRound();
    for (const char* leadsOn : {"button_continue", "button_later"}) {
        waitForCelebration<ModalFeatureUnlocked2>();
        look(leadsOn, 7);
        server.delayNextReply("TutorialStart", 3);
        tapText(leadsOn);
        run(2);
        bool dusk = CanvasManager::GetLayer(CanvasManager::Layer::Modal)->child("veil");
        EXPECT_EQ(dusk, leadsOn == std::string_view("button_continue")) << "it stays until the next one comes";
    }
    server.forgetMishaps();
    waitFor([&] { return postGame()->ended() && dialog(); }, 30);
    backToLobby();
    EXPECT_FALSE(dialog());
}

TEST_F(UnlocksJourney, WhoPlaysOnBeforeTheLobbyHasLedHimToTheNewsIsNotHeldUpAfterThatRound) {
    constexpr int32_t clubs = 20310;
    begin({.player = "settled", .unlocks = true});
    FeatureLead::follow(clubs);
    arriveAfterRound({});
    skipToNextRound();
    EXPECT_TRUE(dialog());
}

TEST_F(UnlocksJourney, WhoSaysLaterIsLedThereAfterTheNextStart) {
    celebrate({"tutorialLettersUnlockProgression"});
    server.setSetting("mainqueue_tutorials_progression", List{"firstLetter", "firstChat"});
    begin({.rows = before(2), .popUps = true, .unlocks = true});
    MonoModal::CloseAll();
    run(1);
    playRound();
    waitForCelebration<ModalFeatureUnlocked2>();
    waitFor([&] { return shows("button_later"); });
    run(1);
    tapText("button_later");
    backToLobby();
    run(4);
    EXPECT_TRUE(Tutorial::Running().empty());
    look("nobody leads", 1);
    restart(hour);
    tapText("button_show_me");
    EXPECT_TRUE(waitFor([&] { return !Tutorial::Running().empty(); }, 30));
}

TEST_F(UnlocksJourney, WhoWantsToSeeTheEventsLaterIsNotShownOneAtOnce) {
    constexpr int news = 21400;
    server.setDefinition("roll_calls", news, {{"active", 0}});
    celebrate({"tutorialEventsUnlockProgression"});
    begin({.rows = before(4), .popUps = true, .dailyGift = false, .unlocks = true});
    playRound();
    waitForCelebration<ModalEventsUnlocked>();
    tapText("button_later");
    backToLobby();
    run(8);
    EXPECT_FALSE(dialog());
    restart(4 * hour);
    EXPECT_TRUE(waitFor([&] { return dialog<ModalEventAnnouncement>(); }, 20));
}

TEST_F(UnlocksJourney, WhatHeHasFoundByHimselfIsNotIntroducedButItsPresentIsPaid) {
    celebrate({"tutorialMiniGameUnlockProgression"});
    begin(
        {.rows =
             R"({"users": {"": {"level": 3}}, "stats": {"total_bonus_games": {"name": "total_bonus_games", "c": 1}}})",
         .unlocks = true});
    int64_t tickets = storedAmount(starTickets);
    arriveAfterRound({});
    skipToNextRound();
    EXPECT_FALSE(dialog<ModalFeatureUnlocked2>());
    EXPECT_EQ(storedAmount(starTickets), tickets + 1);
}

TEST_F(UnlocksJourney, WhatALevelOpensInTheLobbyIsNotCelebratedOverTheCardsThatHeChooses) {
    celebrate({"tutorialClubUnlockProgression"});
    begin({.rows = R"({"users": {"": {"level": 6}}})", .popUps = true, .dailyGift = false, .unlocks = true});
    server.setRow(me(), "currencies", "2", {{"type", 2}, {"amount", 1200}});
    server.delayNextReply("FeatureUnlocksSetFeatureUnlocked", 10);
    restart(minute);
    waitFor([&] { return dialog<ModalLevelUpV2>(); });
    tapText("button_collect");
    waitFor([] { return Context::Get<MainQueue>()->currentStep().step == "introductions"; });
    tap("playPlace/play");
    run(12);
    EXPECT_FALSE(dialog<ModalFeatureUnlocked2>());
    back();
    waitForCelebration<ModalFeatureUnlocked2>();

    Ref lobby(Game::Context());
    tapText("button_show_me");
    waitFor([] { return !FeatureLead::onTheWay(); }, 20);
    followHand();
    EXPECT_TRUE(waitFor([&] { return shows("button_join"); }));
    EXPECT_TRUE(lobby) << "no curtain falls where he is already";
}

TEST_F(UnlocksJourney, TheFirstSuppliesAreOpenedByHand) {
    begin({.rows = R"({"users": {"": {"level": 5}}})"});
    arriveAfterRound({});
    waitFor([] { return !Tutorial::Running().empty(); }, 30);
    look("hand", 2);
    robot.tapAt(Scene::current().root().getBelow<ChickletPostGameCapsule>()->object().worldRect().centre());
    waitFor([] { return Tutorial::Running().empty(); });
    waitFor([&] { return shows("button_collect"); }, 20);
    Helpers::leave();
    waitForLobby();
    EXPECT_TRUE(nothingHeld());
}

TEST_F(UnlocksJourney, WhatALevelOpensInTheLobbyIsOpenInItsMenuAlsoForWhoHasLookedThereBefore) {
    begin({.rows = R"({"users": {"": {"level": 2}}, "currencies": {"2": {"amount": 600}, "4": {"amount": 1}}})"});
    tap("knobs/openMenu");
    tap("tiles/bonusGames");
    look("from level 3 on", 1);
    tap("closeMenu");
    ASSERT_EQ(send("LevelUp2")["new_level"], Value(3));
    tap("knobs/openMenu");
    look("now", 1);
    tap("tiles/bonusGames");
    EXPECT_TRUE(waitFor([&] { return dialog<MonoMinigame>(); }));
}
