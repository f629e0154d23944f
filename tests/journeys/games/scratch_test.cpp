#include "common/platform/navigation.hpp"
#include "common/settings/constants.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/scene/scene.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/minigames/games/mini_game_invoker.hpp"
#include "features/minigames/games/mono_minigame.hpp"
#include "features/minigames/scratch/scratch_tile.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "lobby/observers/main_observers.hpp"
#include "lobby/queue/main_queue.hpp"
#include "tests/journeys/support/journey.hpp"
#include "tests/support/travelling_content.hpp"

namespace {
class ScratchJourney : public Journey {
protected:
    enum Win { lettersFor2500 = 6, portraitsFor300 = 9, cherriesFor300 = 15 };  // of "_scratch_wins"

    // A player with star tickets, to whom this server deals nothing but that win.
    void beginWith(int tickets, Win win, std::function<void()> prepare = {}) {
        for (int game : {1, 2, 3}) server.setDefinition("_bonus_games", game, {{"weight", 0}});
        deal(win);
        begin({.player = "settled",
               .rows = R"({"currencies": {"4": {"type": 4, "amount": )" + std::to_string(tickets) + "}}}",
               .prepare = std::move(prepare)});
    }
    void deal(Win win) {
        for (int id = 1; id <= 18; ++id) server.setDefinition("_scratch_wins", id, {{"weight", id == win}});
    }
    void openCard() {
        tap("openMenu");
        run(1);
        tap("bonusGames");
        ASSERT_TRUE(waitFor([this] { return dialog<MonoMinigame>() != nullptr; }));
    }
    bool atPlay() {
        return std::ranges::any_of(MonoModal::OpenModals(), [](const Ref<MonoModal>& open) {
            return dynamic_cast<MonoMinigame*>(open.get()) != nullptr;
        });
    }
    std::vector<ScratchTile*> fields() { return dialog<MonoMinigame>()->object().getAllBelow<ScratchTile>(); }
    // To and fro, as one does it.
    void rubAway(ScratchTile& tile) {
        Rect field = tile.object().worldRect();
        for (int i = 1; i <= 4 && !tile.isClear(); ++i)
            robot.dragFrom({field.x, field.y + field.height * static_cast<float>(i) / 5}, {field.width, 0});
    }
    void claim() {
        ASSERT_TRUE(waitFor([this] { return dialog<ModalItemsReceived>() != nullptr; }));
        run(3);  // until its button has arrived
        tapText("button_collect");
        ASSERT_TRUE(waitFor([this] { return !atPlay(); }));
    }
    // As a server may deal one, with any words in its reply.
    void openPortraits(const Text& ids, const Text& minigame) {
        auto* card = ClassInfo::find("ModalMiniGameScratchMatch");
        (*card->function("Make"))(nullptr, {"8", ids, minigame, "2", "ModalMiniGameScratchMatch"});
        run(2);
        for (ScratchTile* field : fields()) field->clearWax();
        claim();
    }
    // The lobby goes on, and the next game can begin.
    void expectLobbyGoesOn() {
        run(1);
        EXPECT_FALSE(Context::Get<MainObservers>()->isPaused());
        EXPECT_FALSE(atPlay());
    }
};
}  // namespace

TEST_F(ScratchJourney, EachCardIsWonInItsOwnWay) {
    beginWith(3, cherriesFor300);
    int64_t before = storedAmount(27);
    tap("openMenu");
    look("menu");
    tap("bonusGames");
    run(0.6);
    look("cherries", 0);
    run(2);
    for (size_t i = 0; i < 10; ++i) rubAway(*fields()[i]);
    Rect next = fields()[10]->object().worldRect();
    robot.dragFrom({next.x, next.y + next.height / 2}, {next.width, next.height / 4});
    look("rubbed", 0);
    for (ScratchTile* tile : fields()) rubAway(*tile);
    look("seven cherries", 0);
    claim();
    EXPECT_EQ(storedAmount(27), before + 300);
    EXPECT_EQ(storedAmount(4), 2);

    look("once more");
    deal(portraitsFor300);
    tapText("button_yes");
    run(3);
    look("portraits");
    tap("scratchAll");
    run(1);
    look("three alike", 0);
    ASSERT_TRUE(waitFor([this] { return !atPlay(); }, 15));  // claims itself
    auto isDark = [](const char* veil) {
        Object* dusk = Scene::current().find(veil);
        return dusk && dusk->get<CanvasGroup>()->alpha() > 0.5f;
    };
    EXPECT_TRUE(isDark("deepBlocker(Clone)")) << "the lobby flashes up before the next question";
    EXPECT_EQ(storedAmount(27), before + 600);

    deal(lettersFor2500);
    server.delayNextReply("MiniGameStart", 1);
    tapText("button_yes");
    robot.run(0.4);
    EXPECT_TRUE(isDark("modalBlocker(Clone)")) << "it flashes up before the next game";
    run(3);
    look("letters");
    back();
    run(1);
    look("five letters", 0);
    ASSERT_TRUE(waitFor([this] { return !atPlay(); }, 15));
    EXPECT_EQ(storedAmount(27), before + 3100);

    expectLobbyGoesOn();
    EXPECT_FALSE(dialog<ModalConfirm1>()) << "there is no ticket left";
    EXPECT_EQ(stored("stats", "mission_scratch_cards")["c"].integer(), 3);
    tap("openMenu");
    run(1);
    tap("bonusGames");
    look("no ticket");
}

TEST_F(ScratchJourney, ACardThatIsWonWithoutALineIsPaidAtTheNextStart) {
    beginWith(1, portraitsFor300);
    int64_t before = storedAmount(27);
    openCard();
    run(2);
    cutConnection();
    tap("scratchAll");
    run(3);
    EXPECT_TRUE(WaitingVeil::isUp()) << "he sees why nothing answers";
    run(12);
    restoreConnection();
    restart(minute);
    EXPECT_TRUE(waitFor([this] { return shows("season_left_behind"); }));
    EXPECT_EQ(storedAmount(27), before + 300);
    EXPECT_EQ(storedAmount(4), 0);
}

TEST_F(ScratchJourney, InABrowserTheWaxCanBeRubbedAwayWhenItsPictureHasCome) {
    TravellingContent* content = nullptr;
    beginWith(1, lettersFor2500, [&] { content = &TravellingContent::use("art/scratch-wax.pix"); });
    openCard();
    look("hidden", 2);
    content->travels = false;
    look("waxed");
    rubAway(*fields()[0]);
    EXPECT_TRUE(fields()[0]->isClear());
}

TEST_F(ScratchJourney, WhereOnlyTheirRarityIsToldPowerUpsStayUnnamed) {
    server.setSetting("use_generic_powerups", 1);
    server.setDefinition("scratch_rewards", 206,
                         {{"payout", R"([{"type":"cell","rowSet":"power_ups","rowKey":"1","column":"amount",)"
                                     R"("operator":"+=","target":2}])"}});
    beginWith(1, portraitsFor300);
    openCard();
    look("a vial of some kind", 2);
    auto prizes = dialog<MonoMinigame>()->object().getAllBelow<ChickletMLToken2>();
    EXPECT_EQ(std::ranges::count(prizes, "power_ups", [](auto* prize) { return prize->tokenData["rowSet"].text(); }),
              0);
}

TEST_F(ScratchJourney, HoweverItIsLeftTheLobbyGoesOn) {
    beginWith(6, cherriesFor300);
    int64_t before = storedAmount(27);

    server.refuseNext("MiniGameStart");
    tap("openMenu");
    run(1);
    tap("bonusGames");
    dismiss("game_error");
    expectLobbyGoesOn();
    EXPECT_EQ(storedAmount(4), 6);

    server.delayNextReply("MiniGameStart", 4);
    tap("openMenu");
    run(1);
    tap("bonusGames");
    run(1);
    look("being dealt");
    robot.tapAt(Scene::current().find("play")->worldPosition());
    back();
    ASSERT_TRUE(waitFor([this] { return dialog<MonoMinigame>() != nullptr; }));
    tap("close");
    tapText("button_leave");
    tapText("button_collect");
    run(3);
    EXPECT_EQ(storedAmount(4), 6) << "nothing was won yet";

    server.loseNextReply("MiniGameStart");
    openCard();
    EXPECT_EQ(storedAmount(4), 5) << "one ticket, although it was asked for twice";
    robot.drag("close", {30, 0}, 0.1);  // the thumb slips
    look("leaving");
    back();
    run(1);
    ASSERT_TRUE(dialog<MonoMinigame>());
    tap("close");
    tapText("button_leave");
    run(1);
    tapText("button_collect");
    run(3);
    expectLobbyGoesOn();
    EXPECT_EQ(send("MiniGameEnd", {{"gameId", 8}, {"payoutIds", "306"}})["code"], 0)
        << "another prize than the offered one";

    cutConnection();
    tap("openMenu");
    run(1);
    tap("bonusGames");
    run(20);
    restoreConnection();
    tapText("button_try_again");
    ASSERT_TRUE(waitFor([this] { return dialog<MonoMinigame>() != nullptr; }));
    run(1);
    server.refuseNext("MiniGameEnd");
    back();
    dismiss();
    run(2);
    tapText("button_no");
    expectLobbyGoesOn();
    EXPECT_EQ(storedAmount(27), before);

    openCard();
    cutConnection();
    tap("scratchAll");
    run(20);
    look("no connection");
    restoreConnection();
    tapText("button_try_again");
    ASSERT_TRUE(waitFor([this] { return !atPlay(); }, 15));
    EXPECT_EQ(storedAmount(27), before + 300);
    EXPECT_EQ(send("MiniGameEnd", {{"gameId", 8}, {"payoutIds", "303"}})["code"], 0) << "it is paid once";

    // A switch of screens takes the game along.
    tapText("button_yes");
    ASSERT_TRUE(waitFor([this] { return atPlay(); }));
    Game::loadContext(Text(Constants::General::LobbyContext));
    waitFor([this] { return shows("round_restored_text"); });
    tapText("button_collect");
    run(3);
    expectLobbyGoesOn();
    openCard();
}

TEST_F(ScratchJourney, WhoseTicketIsOnItsWayBackReadsOfNoneThatLacks) {
    beginWith(1, cherriesFor300);
    openCard();
    run(1);
    server.delayNextReply("BingoGameReimburse", 6);
    tap("close");
    tapText("button_leave");
    run(0.5);
    tap("openMenu");
    run(1);
    robot.tap("bonusGames", 0.5);
    EXPECT_FALSE(dialog<ModalMessage>());
    tap("bonusGames");
    EXPECT_TRUE(waitFor([this] { return atPlay(); }));
}

TEST_F(ScratchJourney, WhoHasWonCannotLeaveAnyMore) {
    beginWith(1, cherriesFor300);
    int64_t before = storedAmount(27);
    openCard();
    run(2);
    auto all = fields();
    ScratchTile* last = all.back();
    for (ScratchTile* tile : all)
        if (tile != last) rubAway(*tile);
    // One finger is still on the wax when another asks to leave.
    constexpr int rubbing = 5;
    Rect wax = last->object().worldRect();
    robot.finger(rubbing, Touch::Phase::Began, {wax.x, wax.y});
    tap("close");
    ASSERT_TRUE(waitFor([this] { return dialog<ModalConfirm1>(); }));
    for (int i = 0; i <= 8; ++i) {
        float up = wax.height * static_cast<float>(i) / 8;
        robot.finger(rubbing, Touch::Phase::Moved, {i % 2 ? wax.x : wax.endX(), wax.y + up});
        robot.run(0.05);
    }
    robot.finger(rubbing, Touch::Phase::Ended, {wax.x, wax.y});
    EXPECT_TRUE(last->isClear());
    EXPECT_FALSE(dialog<ModalConfirm1>());
    back();
    claim();
    EXPECT_EQ(storedAmount(27), before + 300);
}

TEST_F(ScratchJourney, ItWaitsUntilTheLobbyHasHandedInItsPoints) {
    beginWith(1, cherriesFor300);
    run(2);
    server.delayNextReply("DailyTournamentScoring", 8);
    server.setRow(me(), "currencies", "11", {{"type", 11}, {"amount", 50}});
    send("EmptyRequest");
    ASSERT_TRUE(waitFor([] { return !Context::Get<MainObservers>()->isIdle(); }));
    for (int tap = 0; tap < 2; ++tap) MiniGameInvoker::PlayMiniGame();
    EXPECT_TRUE(MiniGameInvoker::Singleton().waiting());
    run(2);
    robot.tap("knobs/shop", 0);
    run(1);
    EXPECT_FALSE(dialog()) << "over which the game would open";
    EXPECT_TRUE(server.commands("MiniGameStart").empty());
    ASSERT_TRUE(waitFor([this] { return atPlay(); }, 20));
    EXPECT_EQ(server.commands("MiniGameStart").size(), 1u);
}

TEST_F(ScratchJourney, TheLobbyThatBeginsAnewAfterALongSleepWaitsForWhatIsPaid) {
    beginWith(1, cherriesFor300);
    tap("openMenu");
    run(1);
    pass(5 * hour);
    server.delayNextReply("MiniGameStart", 4);
    tap("bonusGames");
    run(6);
    EXPECT_TRUE(atPlay());
}

TEST_F(ScratchJourney, ALobbyThatIsSlowToOpenDoesNotEndTheOneHePlays) {
    beginWith(1, cherriesFor300);
    int64_t before = storedAmount(27);
    server.delayNextReply("DailyTournamentScoring", 8);
    server.setRow(me(), "currencies", "11", {{"type", 11}, {"amount", 50}});
    send("EmptyRequest");
    Helpers::reloadContext();
    run(5);
    MiniGameInvoker::PlayMiniGame();
    ASSERT_TRUE(waitFor([this] { return atPlay(); }, 20));
    run(3);
    ASSERT_TRUE(dialog<MonoMinigame>()) << "without another one over it";
    for (ScratchTile* tile : fields()) rubAway(*tile);
    claim();
    EXPECT_EQ(storedAmount(27), before + 300);
    EXPECT_TRUE(waitFor([] { return Context::Get<MainQueue>()->completed(); }));
}

TEST_F(ScratchJourney, BeginnersAreToldWhenTheGamesOpen) {
    begin("new");
    tap("openMenu");
    run(1);
    look("locked");
    tap("bonusGames");
    look("from level three", 0.3);
    EXPECT_FALSE(atPlay());
    EXPECT_NE(send("MiniGameStart")["code"], 1);

    server.setDefinition("feature_unlocks", 4, {{"req_ml", R"([{"type": "cell", "rowSet": "stats",
        "rowKey": "games_completed", "column": "c", "operator": ">=", "target": 10}])"}});
    restart();
    tap("openMenu");
    run(1);
    tap("bonusGames");
    look("after ten rounds", 0.3);
    List tenRounds{StringLocalized("feature_bonus_games").value(), 10};
    EXPECT_TRUE(shows(StringLocalized("feature_opens_after_rounds", tenRounds).value()));
}

TEST_F(ScratchJourney, PortraitsHaveOnePrizeAndReportItOnlyWhereItIsABonusGame) {
    beginWith(1, portraitsFor300);
    openPortraits("[205,203]", "False");
    EXPECT_TRUE(server.commands("MiniGameEnd").empty());

    send("MiniGameStart");
    openPortraits("[205,203]", "True");
    ASSERT_EQ(server.commands("MiniGameEnd").size(), 1u);
    EXPECT_EQ(server.commands("MiniGameEnd")[0]["payoutIds"], Value("203"));
}
