#pragma once

#include "base/time/clock.hpp"
#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/audio/voice_player.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/screens/context.hpp"
#include "net/pipeline/server_request.hpp"
#include "tests/journeys/support/journey.hpp"

// Rounds against the practice server in which nothing is shown: the bingo screen without its views, a plain dialog for
// a room, and a second for each frame. The test daubs on the cards themselves.
class BareRound : public Journey {
protected:
    using Reason = BingoCardCell::Reason;
    static constexpr int candlelight = 1, lamplight = 2, lanternlight = 3, eventRoom = 121;

    void SetUp() override {
        begin("rich");
        Clock::current().setSecondsPerFrame(1);
    }

    // In the tables of both sides.
    void change(const char* table, int32_t id, const Text& column, const Value& value) {
        auto write = [&] { TypeSelect::Select(table, id)->set(column, value); };
        write();
        server.inside([&](PracticeGame& game) {
            World tables;
            game.definitions().bringInto(tables);
            World::Enter inside(tables);
            write();
        });
    }
    void setting(int32_t id, const Value& value) { change("settings", id, "value", value); }
    void give(const char* rowSet, int id, int64_t amount) {
        server.setRow(me(), rowSet, std::to_string(id), {{"type", id}, {"amount", amount}});
    }
    void givePowerUps(int64_t each) {
        for (TypeRow& powerUp : TypeSelect::Select("power_ups")) give("power_ups", powerUp.id(), each);
    }

    // Until it plays; the first ball is a second away. `before` may change the screen and the server's answer.
    void open(int room, int cardCount, const std::function<void(Map& reply)>& before = {}) {
        Value reply = send("BingoGameBegin", {{"bingoRoom", room}, {"cardAmount", cardCount}});
        ASSERT_EQ(reply["code"], Value(1));
        bool loaded = false;
        Game::loadContext("contextBingo", [&] { loaded = true; });
        waitFor([&] { return loaded; });
        dynamic_cast<Component&>(the<IPregameView>()).destroyNow();
        the<BingoHallVoice>().destroyNow();

        ended = {};
        the<BingoState>().onRoundEnded.add([this](const ServerRequest& answer) { ended = answer.parsed(); });
        auto settings = std::make_shared<BingoRoomSettings>(room, Value());
        settings->setPrefabsTypeRow(TypeSelect::Select("prefabs")->where("key", "=", "modal_message")->first());
        settings->overrideTutorial = true;
        Map dealt = *reply.ifMap();
        if (before) before(dealt);
        the<BingoInformation>().initialize(settings, cardCount, dealt);
        waitFor([&] { return the<BingoState>().playing(); }, 20);
        if (!the<BingoInformation>().itemsHidden()) FrameLoop::current().step();
    }
    static void withoutPrizes(Map& reply) {
        reply.remove("itemsGenerated");
        for (const char* kind : {"chosenBonusXP", "chosenClubBalls", "chosenPuzzlePieces"})
            reply.set(kind, List{0, 0, 0, 0});
    }

    // From now on he misses nothing, and celebrates his bingos in no time.
    enum class PowerUps { Used, Unused };
    void playCarefully(PowerUps use = PowerUps::Used) {
        for (BingoCard* each : cards())
            each->onGotBingo.add([](auto&&...) { the<BingoEnder>().endGameFromBingos(true); });
        the<BingoBallCaller>().onBallCalled.add([use](const CalledBall& ball) {
            for (BingoCard* each : cards()) {
                each->requestDaub(ball);
                if (use == PowerUps::Used) powerUps().requestUse();
            }
        });
    }
    bool waitForTheEnd() {
        return waitFor([&] { return !ended.none(); }, 400);
    }
    void waitForBalls(size_t count) {
        waitFor([&] { return ballsCalled() >= count; }, 400);
    }

    template <class T>
    static T& the() {
        return *Context::Get<T>();
    }
    static const std::vector<BingoCard*>& cards() { return the<ActiveCards>().bingoCards(); }
    static BingoCard& card(size_t index = 0) { return *cards()[index]; }
    static BingoPlayer& player() { return the<ActiveCards>().player(); }
    static PowerUpManager& powerUps() { return *player().powerUpManager(); }
    static size_t ballsCalled() { return the<BingoBallCaller>().history().size(); }

    Value ended;  // the server's answer to the report
};
