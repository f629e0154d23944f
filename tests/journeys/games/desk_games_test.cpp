#include "common/audio/audio_source.hpp"
#include "common/audio/sound_player.hpp"
#include "common/platform/navigation.hpp"
#include "display/connection/modal_connection_error.hpp"
#include "engine/draw/image.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/decorating/boxes/modal_supply_box_open.hpp"
#include "features/minigames/forest/chicklet_forest_reward.hpp"
#include "features/minigames/forest/modal_mini_game_forest.hpp"
#include "features/minigames/memory/modal_mini_game_memory_v2.hpp"
#include "features/minigames/memory/shared_minigame_memory_card.hpp"
#include "features/minigames/potion/modal_mini_game_potionv2.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/screens/context.hpp"
#include "lobby/observers/main_observers.hpp"
#include "tests/journeys/support/journey.hpp"

// Pairs, Forest Post and the potion kitchen.
class DeskGamesJourney : public Journey {
protected:
    enum Game { Pairs = 1, Forest = 2, Potions = 3, ScratchCard = 8 };
    // The server deals no other.
    void deal(Game game) {
        for (Game each : {Pairs, Forest, Potions, ScratchCard})
            server.setDefinition("_bonus_games", each, {{"weight", each == game ? 1 : 0}});
    }
    void beginWith(Game game) {
        deal(game);
        begin({.player = "settled", .rows = R"({"currencies": {"4": {"amount": 9}}})"});
        _tokens = storedAmount(27);
    }
    // By the lobby's menu, or by the offer of another game.
    void play(Where where = Where::current()) {
        if (dialog<ModalConfirm1>()) {
            tapText("button_yes", where);
        } else {
            tap("openMenu", where);
            run(1);
            tap("bonusGames", where);
        }
        waitFor([&] { return dialog<MonoMinigame>(); }, 10, where);
    }
    void claim(Where where = Where::current()) {
        waitFor([&] { return dialog<ModalItemsReceived>(); }, 15, where);
        run(2.5);
        tapText("button_collect", where);
    }
    // From the question, before his first prize.
    void leaveWithTicket(Where where = Where::current()) {
        int64_t tickets = storedAmount(4);
        tapText("button_leave", where);
        EXPECT_FALSE(Scene::current().findComponent<ModalConfirm1>()) << "it would show twice as the game dissolves";
        claim(where);
        waitFor([&] { return !dialog(); }, 5, where);
        EXPECT_EQ(storedAmount(4), tickets + 1) << "line " << where.line();
    }
    // Another game is offered; he has won so much, and nothing holds the lobby's pop-ups back.
    void expectEnd(int64_t won, Where where = Where::current()) {
        waitFor([&] { return dialog<ModalConfirm1>(); }, 15, where);
        run(0.5);
        EXPECT_FALSE(Context::Get<MainObservers>()->isPaused()) << "line " << where.line();
        EXPECT_EQ(storedAmount(27), _tokens + won) << "line " << where.line();
        _tokens = storedAmount(27);
    }
    // Nobody who has left is asked whether he wants another game.
    void expectLobby() {
        waitFor([&] { return !dialog(); });
        run(0.5);
        EXPECT_FALSE(dialog() || Context::Get<MainObservers>()->isPaused());
        EXPECT_EQ(storedAmount(27), _tokens);
    }
    template <class T>
    void tapOn(T* thing) {
        robot.tapAt(thing->object().worldPosition());
        run(0.5);
    }
    template <class T>
    std::vector<T*> all() {
        return Scene::current().root().getAllBelow<T>();
    }

    // Pairs.
    using Card = SharedMinigameMemoryCard;
    std::vector<Card*> pair(int32_t number) {
        std::vector<Card*> found = all<Card>();
        std::erase_if(found, [number](Card* card) { return card->cardNum() != number; });
        return found;
    }
    void waitForCards() {
        waitFor([&] { return pair(1).size() == 2 && pair(1)[0]->stateName() == "StateFaceDown"; });
        run(1.5);
    }

    // The forest. The player sees where the gates are, and follows them with his eyes.
    using ForestCard = ChickletForestReward;
    std::vector<ForestCard*> begunWithGates() {
        waitFor([&] { return shows("button_play"); });
        run(2);
        std::vector<ForestCard*> gates = all<ForestCard>();
        std::erase_if(gates, [](ForestCard* card) { return !card->find("gateArrow")->active(); });
        tapText("button_play");
        run(5);
        return gates;
    }

    Object* rowOf(const char* tier) { return dialog()->object().child("content/way")->child(tier); }
    std::vector<ForestCard*> cardsOf(const char* tier) { return rowOf(tier)->getAllBelow<ForestCard>(); }
    static int64_t prizeOf(ForestCard* card) {
        return static_cast<int64_t>(card->type()->getZML("payout")->targetHuman());
    }

    // The kitchen. A bottle that is brewed leaves its place for a moment.
    using Order = std::vector<std::string>;
    Order watch(size_t count) {
        Order order;
        waitFor([&] { return shows("potion_watch"); });
        auto gone = [&]() -> std::string {
            for (const char* name : {"red", "purple", "green", "yellow", "blue"}) {
                auto* bottle = dialog()->object().child("content/middle")->child(name);
                if (bottle->child(std::string(name) + "Glass")->scale().x < 0.1f) return name;
            }
            return {};
        };
        while (order.size() < count && waitFor([&] { return !gone().empty(); })) {
            order.push_back(gone());
            waitFor([&] { return gone().empty(); });
        }
        waitFor([&] { return shows("potion_repeat"); });
        return order;
    }

private:
    int64_t _tokens = 0;
};

TEST_F(DeskGamesJourney, FourPairsAreFound) {
    beginWith(Pairs);
    play();
    look("title");
    waitForCards();
    look("board");
    tapOn(pair(1)[0]);
    tapOn(pair(2)[0]);
    look("mistake", 0);
    run(1.5);
    for (int32_t number : {3, 1, 4, 2})
        for (Card* card : pair(number)) robot.tapAt(card->object().worldPosition()), robot.run(0.15);  // he knows them
    server.loseNextReply("MiniGameEnd");
    look("won", 2);
    claim();
    expectEnd(500);
    play();
}

TEST_F(DeskGamesJourney, ThreeMistakesLoseButAPairIsKept) {
    beginWith(Pairs);
    for (bool refused : {false, true}) {
        play();
        waitForCards();
        for (Card* card : pair(4)) tapOn(card);
        for (int i = 0; i < 3; ++i) {
            tapOn(pair(1)[0]);
            tapOn(pair(2)[0]);
            if (i == 2) back();  // the game is over before he has answered
            run(1.6);
        }
        EXPECT_FALSE(dialog<ModalConfirm1>());
        look("lost", 0.4);
        server.forgetCommands();
        server.delayNextReply("MiniGameEnd", 1);
        if (refused) server.refuseNext("MiniGameEnd");
        waitFor([&] { return !server.commands("MiniGameEnd").empty(); });
        robot.run(0.8);
        EXPECT_EQ(Scene::current().find("curtain")->get<Image>()->alpha(), 1) << "until he sees what he has won";
        refused ? dismiss() : claim();
        expectEnd(refused ? 0 : 200);
    }
}

TEST_F(DeskGamesJourney, HettieDeliversHerLetter) {
    beginWith(Forest);
    play();
    look("overview", 3);
    auto gates = begunWithGates();
    ASSERT_EQ(gates.size(), 2);
    ForestCard* picked[] = {cardsOf("near")[0], cardsOf("middle")[0], cardsOf("far")[1]};
    for (ForestCard* gate : gates) picked[gate->object().isBelow(rowOf("near")) ? 0 : 1] = gate;
    int64_t won = 0;
    for (ForestCard* card : picked) {
        look("tier", 0);
        tapOn(card);
        tapOn(card == picked[2] ? picked[2] : cardsOf("far")[0]);  // that does not count
        won += prizeOf(card);
        if (card != picked[2]) look("gate", 0.4);
        if (card == picked[2]) break;
        waitFor([&] { return shows(card == picked[0] ? "forest_choice" : "forest_last_choice"); });
        robot.run(0.4);  // he knows where the door went
    }
    server.loseNextReply("MiniGameEnd");
    look("won", 2.5);
    claim();
    expectEnd(won);
    play();
}

TEST_F(DeskGamesJourney, BlackberriesEndTheWayButNotThePrize) {
    beginWith(Forest);
    for (bool refused : {false, true}) {
        play();
        auto gates = begunWithGates();
        auto near = cardsOf("near");
        ForestCard* bush = *std::ranges::find_if(near, [&](ForestCard* c) { return !std::ranges::count(gates, c); });
        int64_t won = prizeOf(bush);
        tapOn(bush);
        look("blackberries", 2);
        if (refused) server.refuseNext("MiniGameEnd");
        refused ? dismiss() : claim();
        expectEnd(refused ? 0 : won);
    }
}

TEST_F(DeskGamesJourney, AllPotionsAreRepeated) {
    beginWith(Potions);
    play();
    look("start", 3);
    tapText("button_play");
    for (size_t potions : {3, 5, 8}) {
        Order order = watch(potions);
        ASSERT_EQ(order.size(), potions);
        if (potions == 5) look("second round", 0);
        for (size_t i = 0; i < potions; ++i) {
            tap(order[i]);
            bool twiceInARow = i + 1 < potions && order[i + 1] == order[i];
            if (!twiceInARow) robot.tap(order[i], 0.1);  // a trembling finger
            run(0.4);
        }
    }
    server.loseNextReply("MiniGameEnd");
    look("won", 2.5);
    claim();
    expectEnd(800);
    play();
}

TEST_F(DeskGamesJourney, AWrongPotionMakesSoup) {
    beginWith(Potions);
    for (int64_t won : {50, 0}) {
        play();
        waitFor([&] { return shows("button_play"); });
        tapText("button_play");
        Order order = watch(3);
        if (won) {
            for (const std::string& potion : order) tap(potion), run(0.2);
            order = watch(5);
            tap(order[0]), run(0.4);
        }
        tap(order[won ? 1 : 0] == "red" ? "blue" : "red");
        look("soup", 1.8);
        if (won) {
            cutConnection();
            waitFor([&] { return dialog<ModalConnectionError>(); }, 40);
            restoreConnection();
            tap("retry");
        }
        won ? claim() : (void)waitFor([&] { return dialog<ModalConfirm1>(); });
        if (!won) EXPECT_TRUE(Scene::current().find("curtain")) << "the lobby flashes up before the next question";
        expectEnd(won);
        EXPECT_EQ(stored("stats", "total_repeat_potions")["c"], Value(3 + 1));
    }
}

TEST_F(DeskGamesJourney, TheCauldronBubblesOnlyForWhoWantsSounds) {
    beginWith(Potions);
    for (bool mute : {false, true}) {
        SoundPlayer::setMute(mute);
        play();
        run(1);
        EXPECT_EQ(all<AudioSource>().at(0)->source().isPlaying(), !mute);
        tap("content/close");
        waitFor([&] { return dialog<ModalConfirm1>(); });
        leaveWithTicket();
    }
}

TEST_F(DeskGamesJourney, EachCanBeLeftAtAnyMoment) {
    beginWith(Pairs);
    for (Game game : {Pairs, Forest, Potions}) {
        deal(game);
        play();
        for (double moment : {0.3, 3.5}) {
            run(moment);
            back();
            waitFor([&] { return dialog<ModalConfirm1>(); });
            run(0.5);
            back();  // not yet
            waitFor([&] { return dialog<MonoMinigame>(); });
        }
        tap("content/close");
        waitFor([&] { return dialog<ModalConfirm1>(); });
        look("leaving");
        leaveWithTicket();

        play();
        run(3.5);
        Ref<Context> before = ::Game::Context();
        Helpers::reloadContext();
        waitFor([&] { return !before && Context::Get<MainObservers>(); });
        claim();
        run(3);
        EXPECT_FALSE(dialog() || Context::Get<MainObservers>()->isPaused());
    }
}

TEST_F(DeskGamesJourney, WhoLeavesOnASlowLineIsPaidTheLastPairThatHeFound) {
    beginWith(Pairs);
    int64_t tokens = storedAmount(27);
    play();
    waitForCards();
    server.delayNextReply("MiniGameLog", 5);
    for (Card* card : pair(4)) tapOn(card);
    tap("content/close");
    tapText("button_leave");
    claim();
    EXPECT_EQ(storedAmount(27), tokens + 200);
}

TEST_F(DeskGamesJourney, ABoxOfSuppliesThatWasOnItsWayOpensBeforeIt) {
    beginWith(Pairs);
    tap("openMenu");
    run(1);
    server.delayNextReply("ItemConversionsRunGroup", 2);
    server.setRow(me(), "currencies", "203", {{"type", 203}, {"amount", 1}});
    send("EmptyRequest");
    tap("bonusGames");
    ASSERT_TRUE(waitFor([&] { return dialog<ModalSupplyBoxOpen>(); }));
    run(12);  // he looks at it
    EXPECT_FALSE(dialog<MonoMinigame>());
    tapText("button_collect");
    EXPECT_TRUE(waitFor([&] { return dialog<MonoMinigame>(); }));
}

TEST_F(DeskGamesJourney, AnOfferThatCannotBePlayedClosesAgain) {
    beginWith(Potions);
    server.setDefinition("mini_game_potions", 3, {{"round", 7}});
    tap("openMenu");
    run(1);
    tap("bonusGames");
    expectLobby();
    expectError("did not open");
}

TEST_F(DeskGamesJourney, NothingIsMissedWhileItIsAskedWhetherToLeave) {
    beginWith(Forest);
    play();
    waitFor([&] { return shows("button_play"); });
    tapText("button_play");
    run(1);
    back();
    run(6);
    EXPECT_FALSE(shows("forest_choice")) << "the cards wait before they change places";
    back();
    waitFor([&] { return shows("forest_choice"); });
}

TEST_F(DeskGamesJourney, NoPotionIsShownBehindWhatHasComeMeanwhile) {
    beginWith(Potions);
    play();
    waitFor([&] { return shows("button_play"); });
    tapText("button_play");
    waitFor([&] { return shows("potion_watch"); });
    for (double moment : {0.2, 1.5}) {
        run(moment);
        ModalMessage::Make(StringLocalized("okay"));
        EXPECT_FALSE(robot.waitFor([&] { return shows("potion_repeat"); }, 8));
        dialog()->close();
    }
    waitFor([&] { return shows("potion_repeat"); });
}
