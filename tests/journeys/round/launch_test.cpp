#include "base/text/format.hpp"
#include "bingo/flow/bingo_prepare.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/files/settings.hpp"
#include "engine/run/app_events.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "tests/journeys/round/bare_round.hpp"
#include "tests/journeys/support/sight.hpp"

namespace {
class RoundLaunchJourney : public BareRound {
protected:
    void SetUp() override {}
    void launch(int room, int cardCount) {
        auto settings = std::make_shared<BingoRoomSettings>(room, Value());
        settings->setPrefabsTypeRow(TypeSelect::Select("prefabs")->where("key", "=", "room_forgetful_forest")->first());
        the<BingoPrepare>().playBingoCore(cardCount, settings, [this](const ServerRequest* reply) {
            answers.push_back(reply ? reply->code() : -99);
        });
    }
    void waitUntilItPlays() {
        waitFor([] { return Context::Get<BingoState>() && the<BingoState>().playing(); }, 30);
    }
    void putAside() {
        AppEvents::current().onPause(true);
        run(0.1);
        AppEvents::current().onPause(false);
    }
    void findBallsOnTwoCards() {  // each is told by itself
        for (int each : {0, 1}) {
            for (BingoCardCell* cell : card(each).allCells())
                if (cell->prize() == 7) cell->requestDaub(Reason::Free);
            putAside();
        }
    }
    std::vector<int> answers;
};
}  // namespace

TEST_F(RoundLaunchJourney, TwoStartsAndALostReplyChargeOnce) {
    begin("settled");
    int64_t purse = storedAmount(27);
    server.loseNextReply("BingoGameBegin");
    launch(lamplight, 3);
    launch(lamplight, 3);
    EXPECT_TRUE(BingoPrepare::prepareStarted());
    waitFor([&] { return !answers.empty(); }, 30);
    launch(lamplight, 3);
    look("curtain", 0.6);
    waitUntilItPlays();
    EXPECT_FALSE(ModalScreenTransition::isScreenCovered());
    EXPECT_THAT(answers, testing::ElementsAre(1));
    EXPECT_EQ(storedAmount(27), purse - 900);
    EXPECT_EQ(the<ActiveCards>().cards<ICardView>().size(), 3);
}

TEST_F(RoundLaunchJourney, ALaunchThatFailsSaysSoAndLeavesTheWayFree) {
    begin("settled");
    launch(5, 400);
    EXPECT_TRUE(server.commands("BingoGameBegin").empty());
    server.refuseNext("BingoGameBegin");
    launch(candlelight, 1);
    waitFor([&] { return answers.size() == 2; });
    EXPECT_THAT(answers, testing::ElementsAre(-99, 0));
    EXPECT_TRUE(waitFor([&] { return shows("game_error"); }));
    EXPECT_FALSE(BingoPrepare::prepareStarted());
    launch(candlelight, 1);
    waitUntilItPlays();
}

TEST_F(RoundLaunchJourney, ARoundThatIsKilledIsMadeGoodAtTheNextStartOnce) {
    begin("settled");
    int64_t purse = storedAmount(27), balls = storedAmount(13);
    launch(candlelight, 2);
    waitUntilItPlays();
    for (BingoCardCell* cell : card().allCells())
        if (cell->prize() == 7) cell->requestDaub(Reason::Free);
    waitFor([&] { return !server.commands("BingoGameDataLog").empty(); }, 30);
    EXPECT_EQ(storedAmount(27), purse - 200);

    for (int start = 0; start < 2; ++start) {
        restart();
        look("made good", 3);
        EXPECT_THAT(purse - storedAmount(27), testing::AllOf(testing::Gt(0), testing::Lt(100))) << "for what he played";
        EXPECT_EQ(storedAmount(13), balls + 1);
    }
    EXPECT_EQ(server.commands("BingoGameReimburse").size(), 1);
}

TEST_F(RoundLaunchJourney, TheLuckOfABeginnerComesBackUnseen) {
    begin({.player = "settled", .rows = R"({"currencies": {"16": {"amount": 1}}})"});
    launch(candlelight, 1);
    waitFor([&] { return storedAmount(16) == 0; }, 30);
    restart();
    ASSERT_TRUE(waitFor([] { return ModalItemsReceived::Open(); }));
    look("made good", 2);
    EXPECT_EQ(ModalItemsReceived::Open()->object().getAllBelow<ChickletMLToken2>().size(), 1u) << "tokens alone";
    EXPECT_EQ(storedAmount(16), 1);
}

TEST_F(RoundLaunchJourney, WhatHeHasJustFoundOutlastsAGameThatEndsInTheBackgroundOrIsClosed) {
    begin("settled");
    int64_t balls = storedAmount(13);
    for (bool closed : {false, true}) {
        SCOPED_TRACE(closed);
        launch(candlelight, 2);
        waitUntilItPlays();
        for (BingoCardCell* cell : card().allCells())
            if (cell->prize() == 7) cell->requestDaub(Reason::Free);
        closed ? AppEvents::current().quit() : AppEvents::current().onPause(true);
        Settings::current().flush();  // as the window does; no frame follows
        restart(hour);
        EXPECT_EQ(storedAmount(13), ++balls);
        tapText("button_collect");
    }
}

TEST_F(RoundLaunchJourney, WhatHeFindsWhileACheckpointIsOnItsWayOutlastsTheGameAndTheRound) {
    begin("settled");
    int64_t balls = storedAmount(13);
    for (bool leaves : {false, true}) {
        launch(candlelight, 2);
        waitUntilItPlays();
        leaves ? server.delayNextPost("BingoGameDataLog", 6) : cutConnection();
        findBallsOnTwoCards();
        restoreConnection();
        if (leaves)
            back(), tapText("button_leave");
        else
            restart(hour);
        waitFor([] { return ModalItemsReceived::Open(); }, 20);
        EXPECT_EQ(storedAmount(13), balls += 2);
        tapText("button_collect");
        waitFor([] { return !ModalItemsReceived::Open(); });
    }
}

TEST_F(RoundLaunchJourney, WhatIsToldAsHeLeavesCountsOnceAlsoWhenTheGameEndsThen) {
    begin("settled");
    int64_t balls = storedAmount(13);
    launch(candlelight, 3);
    waitUntilItPlays();
    server.delayNextReply("BingoGameDataLog", 6);
    findBallsOnTwoCards();
    back(), tapText("button_leave");
    putAside();
    restart(hour);
    EXPECT_EQ(storedAmount(13), balls + 2);
}

TEST_F(RoundLaunchJourney, WhatALeftRoundGivesBackRaisesThePurseAsItLands) {
    begin("settled");
    auto shown = [&] { return textAt("progressionLobby/wallet/tokens/body/amount"); };
    auto words = [](int64_t amount) { return Sight::withoutMarkup(Format::grouped(amount)); };
    for (bool killed : {false, true}) {
        launch(candlelight, 2);
        waitUntilItPlays();
        int64_t purse = storedAmount(27);
        if (killed)
            restart();
        else
            back(), tapText("button_leave");
        waitFor([] { return ModalItemsReceived::Open(); }, 20);
        run(2);
        EXPECT_EQ(shown(), words(purse));
        tapText("button_collect");
        waitFor([] { return !ModalItemsReceived::Open(); });
        run(0.5);
        EXPECT_EQ(shown(), words(storedAmount(27)));
        EXPECT_GT(storedAmount(27), purse);
    }
}

TEST_F(RoundLaunchJourney, NothingIsChargedWhenTheLaunchLosesItsScreenBehindAFilm) {
    begin("settled");
    setting(592, 0);
    change("ad_placements", 15, "active", 1);
    launch(candlelight, 1);
    run(2);
    ASSERT_TRUE(answers.empty());
    the<BingoPrepare>().destroyNow();
    back();
    waitFor([&] { return !answers.empty(); });
    EXPECT_TRUE(server.commands("BingoGameBegin").empty());
}
