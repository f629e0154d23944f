#include "features/collections/payout/modal_items_received.hpp"
#include "tests/journeys/support/round_journey.hpp"

#include "base/time/clock.hpp"
#include "base/time/random.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/bingo_player.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/settings/constants_bingo.hpp"
#include "data/live/row_set.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/connection/modal_connection_error.hpp"
#include "engine/draw/image.hpp"
#include "engine/platform/profile.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/text/label.hpp"
#include "features/decorating/boxes/modal_supply_box_open.hpp"
#include "features/puzzles/panel/shared_puzzle.hpp"
#include "features/store/shop/modal_progression_shop.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/screens/context.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "room/balls/ball_display.hpp"
#include "room/balls/bingo_ball.hpp"
#include "room/banners/shared_ready_go.hpp"
#include "room/card/active_bingo_card_cell.hpp"
#include "room/counters/shared_currency_counter.hpp"
#include "room/hall/modal_bingo_room.hpp"
#include "room/offers/modal_add_more_balls.hpp"
#include "room/offers/modal_additional_daubs.hpp"

namespace {
constexpr int tokens = 27, pinkTickets = 14, waitingBalls = 48, glasses = 100;
constexpr int countsAutomaticUses = 131, powerUpShop = 23004;

PowerUpManager& powerUps() {
    return *Context::Get<ActiveCards>()->player().powerUpManager();
}
int ballsLeft() {
    return Context::Get<BingoEnder>()->getBallAmountLeft();
}
int cellsThat(const std::function<bool(BingoCardCell&)>& are) {
    return static_cast<int>(std::ranges::count_if(Context::Get<BingoInformation>()->allCells(),
                                                  [&](BingoCardCell* cell) { return are(*cell); }));
}
int bonusCellsLeft() {
    return cellsThat([](auto& cell) { return !cell.daubed() && cell.prize() == Constants::CellPrizes::BonusPointsId; });
}
// The rows of a player, with an empty stock among them.
std::string withoutPowerUps(std::string_view rows) {
    Map none;
    for (int id = 1; id <= 12; ++id) none.set(std::to_string(id), Map{{"type", id}, {"amount", 0}});
    return R"({"power_ups": )" + Json::write(none) + ", " + std::string(rows.substr(1));
}
int daubs() {
    return Context::Get<BingoInformation>()->getDaubCount();
}
}  // namespace

TEST_F(RoundJourney, AStrangerPlaysARoundAndIsPaidWhatHeSaw) {
    begin();
    int64_t purse = storedAmount(tokens);
    tap("play");
    look("cards");
    tap("cards2");
    tapLight(1);
    waitFor([] { return ModalBingoRoom::current(); });
    film("opening", 6.4, 16);
    waitForPlay();
    EXPECT_EQ(storedAmount(tokens), purse - 200);

    playBalls(7, Hands::Daubs);
    look("charging");
    waitFor([left = ballsLeft()] { return ballsLeft() < left; });
    film("ball", 0.6, 9);
    auto& shown = dynamic_cast<SharedDefaultBallCall&>(*ModalBingoRoom::current()->ballCallDisplay()).balls();
    ASSERT_EQ(shown.size(), 5u);
    EXPECT_EQ(shown.back()->object().child("number")->get<Label>()->text(),
              std::to_string(Context::Get<BingoBallCaller>()->lastCalledBall()->number));
    EXPECT_EQ(textAt("ballCounter/numberParent/number"),
              std::to_string(40 - Context::Get<BingoEnder>()->ballsCalled()));

    playUntil([] { return powerUps().powerUpReady(); }, Hands::Daubs);
    look("power-up ready");
    tap("powerUp");
    tap("powerUp");
    film("power-up", 0.9, 9);
    EXPECT_EQ(server.commands("PowerUpsUse").size(), 1u);

    playUntil([] { return ballsLeft() == 8; });
    look("last balls");
    playUntil([&] { return shows("bingo_game_over"); });
    film("game over", 5.6, 16);
    int collected = ModalBingoRoom::current()->sicCurrencyCounter()->count();
    playToTheEnd();
    look("results");
    EXPECT_GT(collected, 0);
    EXPECT_EQ(Convert::integer(stored("crafting_recipes", "5100")["progress"]), collected);

    tap("changeCards");
    tap("cards1");
    tapLight(1);
    waitForPlay();
    EXPECT_EQ(Context::Get<BingoInformation>()->cardAmount(), 1);
    EXPECT_EQ(daubs(), 0);
}

TEST_F(RoundJourney, EveryLightRuleSetAndKindIsPlayedToItsEnd) {
    begin(
        {.player = "dev", .rows = R"({"currencies": {"27": {"amount": 90000}}, "personal": {"": {"fourCardOn": 1}}})"});
    const Round rounds[] = {{1, 1, false, "Guaranteed"}, {3, 2, false, "Graded"}, {1, 3, false, "Planned"},
                            {2, 4, false, "Rigged"},     {4, 5, false, "Drops"},  {4, 2, true, "Easy"},
                            {1, 1, false, "Relative"}};
    for (const Round& round : rounds) {
        std::string name = std::to_string(round.cards) + " cards, light " + std::to_string(round.light);
        SCOPED_TRACE(name);
        server.forgetCommands();
        startRound(round);
        playBalls(12);
        look(name);
        if (round.light >= 3) {
            playUntil([&] { return dialog(); });
            look(name + " offer", 4);
        }
        playToTheEnd();
        look(name + " results");
        ASSERT_EQ(server.commands("BingoGameEnd").size(), 1u);
        EXPECT_EQ(Context::Get<BingoInformation>()->missedDaubs(), 0);
        if (round.kind == "Guaranteed") EXPECT_GT(Context::Get<BingoInformation>()->getBingoCount(), 0);
        backToLobby();
    }
}

TEST_F(RoundJourney, DaubsAreBoughtAtARisingPriceUntilTheTimeRunsOut) {
    begin("dev");
    startRound({.cards = 2, .light = 3});
    playUntil([&] { return dialog<ModalAdditionalDaubs>(); }, Hands::Daubs);
    film("bow", 3.6, 12);
    playUntil([&] { return dialog<ModalAdditionalDaubs>() && dialog<ModalAdditionalDaubs>()->introComplete(); },
              Hands::Daubs);
    look("offer", 3);
    int64_t tickets = storedAmount(pinkTickets);
    int before = daubs();

    tap("use");
    film("arrows", 1.5, 9);
    tap("use");  // waits until the next shot is offered
    run(3);
    EXPECT_EQ(storedAmount(pinkTickets), tickets - 9 - 18);
    EXPECT_GE(daubs(), before + 4);

    server.refuseNext("BingoGameAdditionalDaubs");
    before = daubs();
    tap("use");
    run(3);
    look("refused");
    dismiss("game_error");
    EXPECT_EQ(daubs(), before);
    EXPECT_EQ(storedAmount(pinkTickets), tickets - 9 - 18);
    EXPECT_TRUE(shows("27")) << "a shot that was refused does not raise the price";
    EXPECT_TRUE(server.commands("BingoGameEnd").empty());

    look("running out", 7);
    waitFor([] { return postGame(); }, 30);
    skipToNextRound();
    look("results");
    EXPECT_FALSE(isLobbyBusy()) << "a toast finds its place here, as after any round";
    EXPECT_EQ(server.commands("BingoGameEnd").size(), 1u);
}

TEST_F(RoundJourney, APowerUpThatFiresDuringTheOfferStampsItsNumbers) {
    begin("dev");
    startRound({.cards = 2, .light = 3});
    playUntil([&] { return dialog<ModalAdditionalDaubs>() && dialog<ModalAdditionalDaubs>()->introComplete(); },
              Hands::Daubs);
    int before = daubs();
    Context::Get<ActiveCards>()->player().freeDaubs();
    run(2);
    EXPECT_EQ(daubs(), before + 2);
}

TEST_F(RoundJourney, WhoWantsNoBowSaysSoAsItComesToItsPlace) {
    begin("dev");
    startRound({.cards = 4, .light = 3});
    playUntil([&] { return dialog<ModalAdditionalDaubs>(); }, Hands::Daubs);
    tap("podiumArea/skip");
    EXPECT_FALSE(dialog<ModalAdditionalDaubs>()->introComplete()) << "it still sways";
    EXPECT_TRUE(waitFor([] { return postGame(); }, 4));
    EXPECT_EQ(server.commands("BingoGameEnd").size(), 1u);
}

TEST_F(RoundJourney, WhoLeavesBeforeTheFirstBallReadsOfNoMishap) {
    begin({.player = "settled", .rows = R"({"currencies": {"16": {"amount": 1}}})"});
    openStory(1);
    tapLight(1);
    server.delayNextReply("BingoGameQuit", 3);
    waitFor([] { return Scene::current().findComponent<SharedReadyGo>(); }, 20);
    tap("room/left/leave");
    tap("answers/yes");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalItemsReceived>() || dialog<ModalMessage>(); }, 30));
    EXPECT_FALSE(shows("game_error"));
    EXPECT_EQ(server.commands("BingoGuarantee").size(), 1u);
}

TEST_F(RoundJourney, WhoLeavesAsItEndsHasNotEndedIt) {
    begin("dev");
    startRound({});
    back();
    run(0.5);
    Context::Get<BingoEnder>()->gameEnd();
    server.delayNextReply("BingoGameQuit", 3);
    tapText("button_leave");
    back();
    robot.tap("panel/close", 0);
    run(1.5);
    EXPECT_TRUE(dialog<ModalConfirm1>()) << "there is no round behind it any more";
    EXPECT_TRUE(Scene::current().find("gameWaits"));
    EXPECT_TRUE(Context::Get<BingoInformation>()->allCells()[0]->activeCell()) << "he still sees his cards";
    waitForLobby();
    EXPECT_TRUE(server.commands("BingoGameEnd").empty());
}

TEST_F(RoundJourney, TheOfferWaitsForALostReplyAndForTheShop) {
    begin({.player = "dev", .rows = R"({"currencies": {"14": {"amount": 10}}})"});
    startRound({.cards = 2, .light = 3});
    playUntil([&] { return dialog<ModalAdditionalDaubs>() && dialog<ModalAdditionalDaubs>()->introComplete(); },
              Hands::Daubs);
    int64_t tickets = storedAmount(pinkTickets);
    server.loseNextReply("BingoGameAdditionalDaubs", 9);
    tap("use");
    EXPECT_TRUE(waitFor([] { return Scene::current().find("gameWaits"); })) << "he sees that his daubs come";
    back();
    waitFor([&] { return dialog<ModalConnectionError>(); }, 90);
    EXPECT_TRUE(waitFor([&] { return !dialog<ModalConnectionError>(); }, 90));
    tap("use");  // which he cannot pay
    look("shop", 30);
    EXPECT_FALSE(Scene::current().find("offers/filmDot")) << "nobody is led to the web store's gift from here";
    EXPECT_EQ(storedAmount(pinkTickets), tickets - 9);
    EXPECT_TRUE(server.commands("BingoGameEnd").empty());

    back();
    waitFor([] { return postGame(); }, 30);
    skipToNextRound();
    EXPECT_EQ(server.commands("BingoGameEnd").size(), 1u);
}

TEST_F(RoundJourney, WhoBuysPowerUpsAfterTheLastBallHasTimeToUseOne) {
    playToTheLastBallWithoutPowerUps();
    run(4);
    tap("powerUp");
    look("shop", 3);
    server.setRow(me(), "power_ups", "1", {{"type", 1}, {"amount", 3}});
    send("Heartbeat");
    back();
    run(3);
    tap("powerUp");
    run(0.5);
    EXPECT_EQ(server.commands("PowerUpsUse").size(), 1u);
}

TEST_F(RoundJourney, SlowFingersFindAllTheirNumbersAfterTheLastBall) {
    begin("dev");
    startRound({.cards = 1, .light = 1});
    playUntil([] { return Context::Get<BingoEnder>()->gameOver(); }, Hands::Idle);
    auto missed = [] { return Context::Get<BingoInformation>()->missedCells(); };
    for (size_t left = missed().size(); left > 0; --left) {
        run(3);
        tapCell(*missed().front());
    }
    EXPECT_TRUE(missed().empty());
    EXPECT_TRUE(waitFor([] { return postGame(); }, 20));
}

TEST_F(RoundJourney, TheRoundWaitsForWhatLiesOverItsCards) {
    constexpr int offersRow = 23011;  // in "prefabs"
    server.setDefinition("prefabs", offersRow, {{"data", R"({"tutorials": ["devOnce"]})"}});
    begin({.player = "dev", .rows = R"({"currencies": {"100": {"amount": 0}}})"});
    startRound({.cards = 2, .light = 3});
    playUntil([] { return !Context::Get<BingoInformation>()->missedCells().empty(); }, Hands::Idle);
    BingoCardCell* waiting = Context::Get<BingoInformation>()->missedCells().front();
    Object* glow = waiting->activeCell()->object().child("called");
    int left = ballsLeft();
    tap("glasses");  // "Get More"
    look("shop", 10);
    tap("ChickletShopItem-8/buy");
    tapText("button_collect");
    waitFor([&] { return dialog<ModalProgressionShop>(); });
    tap("tabs/offers/off");
    tap("ChickletShopItem-11/buy");
    tapText("button_collect");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalSupplyBoxOpen>(); })) << "he sees what is in the crate here, too";
    look("supplies", 3);
    tapText("button_collect");
    waitFor([&] { return dialog<ModalProgressionShop>(); });
    EXPECT_EQ(ballsLeft(), left);
    tap("close");
    look("new glasses", 1.2);
    EXPECT_TRUE(glow->active());

    // So does its end, and the offer that comes before it.
    playUntil([] { return Context::Get<BingoEnder>()->gameOver(); }, Hands::Idle);
    tap("glasses");
    look("explained", 20);
    EXPECT_TRUE(dialog<ModalMessage>());
    back();
    EXPECT_TRUE(waitFor([&] { return dialog<ModalAdditionalDaubs>(); }, 8));
    EXPECT_TRUE(waitFor([&] { return stored("tutorials", "devOnce")["seen"] == Value(1); }, 6)) << "its own lesson";
    playToTheEnd(Hands::Idle);
    EXPECT_EQ(storedAmount(glasses), 9);
}

TEST_F(RoundJourney, FoundPiecesFlyFromTheirCardsIntoThePuzzle) {
    begin("dev");
    Random::current().seed(1);  // else he may find none
    startRound({.cards = 4, .kind = "Puzzle"});
    playUntil([] { return Scene::current().findComponent<SharedPuzzle>(); }, Hands::Daubs);
    film("puzzle", 2, 8);
    EXPECT_GT(Scene::current().findComponent<SharedPuzzle>()->found(), 0);
    playToTheEnd();
}

TEST_F(RoundJourney, MoreBallsAreSoldAndCalled) {
    begin("dev");
    startRound({.kind = "More balls"});
    playUntil([&] { return dialog<ModalAddMoreBalls>(); }, Hands::Daubs);
    back();
    look("more balls");
    EXPECT_TRUE(shows(
        "x" + std::to_string(10 * Context::Get<BingoInformation>()->availableDaubCount() + 25 * bonusCellsLeft())));
    int64_t tickets = storedAmount(pinkTickets);

    server.refuseNext("ShopBuy");
    tap("buy");
    waitFor([&] { return dialog<ModalMessage>(); });
    tapText("okay");
    tap("buy");
    film("flight", 1.6, 4);
    waitFor([&] { return !dialog(); });
    EXPECT_EQ(storedAmount(pinkTickets), tickets - 5);
    EXPECT_EQ(textAt("count/ballCounter/numberParent/number"), "5");
    playToTheEnd();
    EXPECT_EQ(Context::Get<BingoEnder>()->ballsCalled(), 45);
}

TEST_F(RoundJourney, WithoutStockAPowerUpIsBoughtByHandOnly) {
    auto rows = R"({"currencies": {"14": {"amount": 3}}, "personal": {"": {"auto_power_up": 1, "fourCardOn": 1}}})";
    begin({.player = "dev", .rows = withoutPowerUps(rows), .profile = "iphone-notch"});
    startRound({.cards = 4});
    playUntil([] { return powerUps().powerUpReady(); }, Hands::Daubs);
    look("for sale", 2);
    EXPECT_EQ(storedAmount(pinkTickets), 3);
    int64_t price = Convert::integer(textAt("cost/price")).value_or(0);
    tap("powerUp");
    run(1);
    EXPECT_GT(price, 0);
    EXPECT_EQ(storedAmount(pinkTickets), 3 - price);

    // With the last ticket gone it leads to the shop, and the balls wait.
    playUntil([&] { return dialog(); });
    int left = ballsLeft();
    look("no tickets", 10);
    EXPECT_EQ(ballsLeft(), left);
    tap("close");
    playBalls(1, Hands::Idle);
}

TEST_F(RoundJourney, EachOfTheTwelvePowerUpsWorksAtATap) {
    using namespace Constants::CellPrizes;
    struct Effect {
        int daubs, prize;  // on each card
    };
    const Effect effects[] = {{1, 0},
                              {0, ChestId},
                              {2, 0},
                              {0, DoublePointsId},
                              {0, MiniGameId},
                              {0, DoublePayoutId},
                              {0, InstantWinId},
                              {1, 0},
                              {2, 0},
                              {0, ChestId},
                              {0, DoublePointsId},
                              {0, InstantWinId}};
    begin({.player = "dev", .rows = withoutPowerUps(R"({"personal": {"": {"fourCardOn": 1}}})")});
    for (int id = 1; id <= 12; ++id) {
        SCOPED_TRACE(id);
        int freeDaubs = effects[id - 1].daubs, prize = effects[id - 1].prize;
        if (id % 3 == 1) startRound({.cards = 4});
        for (int kind = 1; kind <= 12; ++kind)  // also those that the last round has paid
            server.setRow(me(), "power_ups", std::to_string(kind), {{"amount", kind == id ? 1 : 0}});
        send("PowerUpsAutoSet", {{"auto", 0}});  // any reply brings it
        ASSERT_TRUE(playUntil([] { return powerUps().powerUpReady(); }, Hands::Daubs));
        run(0.5);
        ASSERT_EQ(powerUps().powerUp()->id(), id);

        int daubed = cellsThat([](auto& cell) { return cell.daubed(); });
        int laid = cellsThat([&](auto& cell) { return prize && cell.prize() == prize; });
        tap("powerUp");
        look("power-up " + std::to_string(id), 1.6);
        EXPECT_GE(cellsThat([](auto& cell) { return cell.daubed(); }), daubed + 4 * freeDaubs);
        if (prize) EXPECT_EQ(cellsThat([&](auto& cell) { return cell.prize() == prize; }), laid + 4);
        EXPECT_EQ(stored("power_ups", std::to_string(id))["amount"], Value(0));
        if (id % 3 != 0) continue;
        playToTheEnd(Hands::Daubs);
        back();
        waitForLobby();
    }
}

TEST_F(RoundJourney, AfterTheLastBallAPrizeIsNoLongerLaid) {
    begin({.player = "dev", .rows = withoutPowerUps(R"({"personal": {"": {}}})")});
    auto says = [&](const char* text) {  // its second line
        std::string words = StringLocalized(text).value().string();
        return textAt("sharedQuickPopUp/text").ends_with(words.substr(words.find("\\n") + 2));
    };
    for (int owned : {0, 9}) {
        server.setRow(me(), "power_ups", "2", {{"amount", owned}});
        send("PowerUpsAutoSet", {{"auto", 0}});  // any reply brings it
        startRound({});
        playUntil([] { return powerUps().powerUpReady(); }, Hands::Daubs);
        while (!PowerUpManager::hidesPrize(*powerUps().powerUp())) powerUps().preparePowerUp();
        playUntil([] { return Context::Get<BingoEnder>()->gameOver(); }, Hands::Daubs);
        robot.tap("powerUp", 0.1);
        EXPECT_TRUE(says(owned ? "power_up_too_late" : "power_up_too_late_to_buy"));
        film("too late", 1.2, 3);
        EXPECT_EQ(stored("power_ups", "2")["amount"], Value(owned));
        playToTheEnd(Hands::Idle);
        backToLobby();
    }
}

TEST_F(RoundJourney, ByItselfNoPrizeIsLaidForTheLastFewBalls) {
    begin({.player = "dev", .rows = withoutPowerUps(R"({"personal": {"": {"auto_power_up": 1}}})")});
    server.setRow(me(), "power_ups", "2", {{"amount", 9}});
    restart(minute);
    for (bool event : {false, true}) {  // where the bingos run out, not the balls
        startRound({.cards = 4, .event = event});
        playUntil([] { return Context::Get<BingoEnder>()->nearlyOver(); }, Hands::Idle);
        playUntil([] { return powerUps().powerUpReady(); }, Hands::Daubs);
        if (!event)  // switched off and on again
            for (const char* state : {"On", "Off"}) tap(std::string("autoPowerUp/State") + state);
        playToTheEnd(Hands::Idle);
        EXPECT_EQ(stored("power_ups", "2")["amount"], Value(9));
        backToLobby();
    }
}

TEST_F(RoundJourney, ForTheLastFewBallsHeIsSoldDaubs) {
    begin({.player = "dev", .rows = withoutPowerUps(R"({"personal": {"": {}}})")});
    startRound({.cards = 4});
    playUntil([] { return Context::Get<BingoEnder>()->nearlyOver(); }, Hands::Idle);
    for (int draws = 0; draws < 20; ++draws) {
        powerUps().preparePowerUp();
        EXPECT_FALSE(PowerUpManager::hidesPrize(*powerUps().powerUp()));
    }
}

TEST_F(RoundJourney, AnEmptyRingLeadsToTheShopAndTakesWhatWasBought) {
    begin({.player = "dev", .rows = withoutPowerUps(R"({"currencies": {"14": {"amount": 0}}})")});
    TypeSelect::Select("settings", powerUpShop)->set("value", "1");
    startRound({});
    playUntil([] { return powerUps().powerUpReady(); }, Hands::Daubs);
    look("empty ring");
    Object *plus = Scene::current().find("ring/buyMore"), *icon = Scene::current().find("ring/icon");
    EXPECT_TRUE(plus->active());
    EXPECT_FALSE(icon->get<Image>()->enabled());

    tap("powerUp");
    waitFor([&] { return dialog(); });
    server.setRow(me(), "power_ups", "3", {{"amount", 2}});
    send("PowerUpsAutoSet", {{"auto", 0}});
    back();
    look("stocked up", 1.2);
    EXPECT_FALSE(plus->active());
    EXPECT_TRUE(icon->get<Image>()->enabled());
    tap("powerUp");
    run(1);
    EXPECT_EQ(stored("power_ups", "3")["amount"], Value(1));
}

TEST_F(RoundJourney, WhatWasBoughtBehindTheGlassesIsUsedBeforeHisTickets) {
    begin({.player = "dev", .rows = withoutPowerUps(R"({"currencies": {"14": {"amount": 60}}})")});
    startRound({});
    playUntil([] { return powerUps().powerUpReady(); }, Hands::Daubs);
    run(1);
    tap("glasses/plus");
    waitFor([&] { return dialog<ModalProgressionShop>(); });
    tap("tabs/powers/off");
    run(1);
    tap("ChickletShopItem-12062/buy");
    tapText("button_collect");
    waitFor([&] { return dialog<ModalProgressionShop>(); });
    tap("close");
    run(2);
    int64_t tickets = storedAmount(pinkTickets);
    tap("powerUp");
    run(2);
    EXPECT_EQ(server.commands("PowerUpsUse").size(), 1u);
    EXPECT_EQ(storedAmount(pinkTickets), tickets);
}

TEST_F(RoundJourney, AutomaticPowerUpsCanBeCounted) {
    begin({.player = "dev", .rows = R"({"personal": {"": {"auto_power_up": 1}}})"});
    TypeSelect::Select("settings", countsAutomaticUses)->set("value", "1");
    startRound({});
    playUntil([] { return powerUps().powerUpsUsed() == 1; }, Hands::Daubs);
    waitFor([&] { return shows("x1"); }, 1);
    look("counted", 0.4);
    playToTheEnd(Hands::Daubs);
    EXPECT_EQ(Convert::integer(server.commands("BingoGameEnd").at(0)["autoPowerupCount"]),
              server.commands("PowerUpsUse").size());
}

TEST_F(RoundJourney, AFullBingoBarEndsTheRound) {
    begin({.player = "dev", .rows = R"({"personal": {"": {"fourCardOn": 1}}})"});
    startRound({.cards = 4, .kind = "Bingo bar"});
    auto* fill = Scene::current().find("bingoProgress/fill")->get<Image>();
    daubRows(2);
    look("full bar", 1.5);
    EXPECT_EQ(fill->fillAmount(), 1);
    run(3);
    EXPECT_TRUE(Context::Get<BingoState>()->afterGame());
    playToTheEnd(Hands::Idle);
    EXPECT_EQ(server.commands("BingoGameEnd").size(), 1u);
}

TEST_F(RoundJourney, AGradedRoundShowsDevelopersItsPlan) {
    begin("dev");
    for (auto [cards, words] : {std::pair(1, "Game Grade Timeline"), {2, "Bingo Streak Timeline"}}) {
        orderRound({.cards = cards, .kind = "Graded"});
        waitForPlay();
        look("grading");
        EXPECT_TRUE(shows("Grade: "));
        EXPECT_TRUE(shows(words));
        back();
        leaveForLobby();
    }
}

TEST_F(RoundJourney, CardsMayBeFramedOrPlain) {
    begin("dev");
    startRound({.cards = 2, .kind = "Framed cards"});
    look("framed");
    back();
    leaveForLobby();
    startRound({.cards = 2, .kind = "Plain cards"});
    look("plain");
    playToTheEnd();
}

TEST_F(RoundJourney, TheWorkbenchTriesWhatNoRoundAsksOfTheRoom) {
    begin("dev");
    startRound({.cards = 1, .kind = "Workbench"});
    look("workbench");
    Object *left = ModalBingoRoom::current()->object().child("left"), *middle = left->parent()->child("middle");
    for (auto [title, part] : {std::pair("Cards left", middle),
                               {"Cards aside", middle},
                               {"Cards away", middle},
                               {"Sides down", left},
                               {"Sides up", left}}) {
        Vec2 place = part->anchoredPosition();
        tapText(title);
        run(1.2);
        EXPECT_NE(part->anchoredPosition(), place) << title;
        tapText("Put back");
        run(1.2);
        EXPECT_EQ(part->anchoredPosition(), place) << title;
    }
    tapText("Fire at once");
    playUntil([] { return powerUps().powerUpsUsed() == 1; }, Hands::Daubs);
    EXPECT_EQ(Scene::current().find("ring/icon")->scale().x, 0);
    tapText("Auto switch");
    look("switched");
    EXPECT_TRUE(Scene::current().find("autoPowerUp/StateOn")->active());

    tapText("Bare hall");
    look("bare hall");
    tap("sharedBingoHall/leave");
    leaveForLobby();
    EXPECT_EQ(server.commands("BingoGameQuit").size(), 1u);
}

TEST_F(RoundJourney, HeMayLeaveBeforeTheFirstBall) {
    begin("dev");
    for (double after : {0.2, 1.5, 3.5}) {
        orderRound({.cards = 4});
        waitFor([] { return ModalBingoRoom::current(); });
        run(after);
        ModalBingoRoom::current()->tapLeave();
        server.delayNextReply("BingoGameQuit", 12);
        int32_t balls = 0;
        Context::Get<BingoEnder>()->onBallCalled.add([&](int32_t) { ++balls; });
        leaveForLobby();
        EXPECT_EQ(balls, 0);
        look("lobby");
    }
    startRound({.cards = 4});
    playBalls(5);
    look("next round");
}

TEST_F(RoundJourney, PowerUpsAndDaubsCanBeLeftToTheGame) {
    begin("dev");
    startRound({.cards = 4});
    tap("autoPowerUp/StateOff");
    playUntil([] { return powerUps().powerUpsUsed() == 2; }, Hands::Daubs);
    look("automatic power-ups");
    playToTheEnd(Hands::Daubs);
    backToLobby();

    tap("developer");
    tapText("Rounds of bingo");
    tap("autoPlay");
    look("auto play explained");
    run(3);
    tapText("Moonlight");
    int64_t pairs = storedAmount(glasses);
    tapText("Random");
    waitForPlay();
    tap("autoPowerUp/StateOn");  // kept from the round before
    playUntil([] { return powerUps().powerUpReady(); }, Hands::Idle);
    run(3);
    EXPECT_EQ(powerUps().powerUpsUsed(), 0);
    tap("powerUp");
    run(1);
    EXPECT_EQ(powerUps().powerUpsUsed(), 1) << "it is his again";
    tap("autoPowerUp/StateOff");
    playToTheEnd(Hands::Idle);
    EXPECT_GT(powerUps().powerUpsUsed(), 1);
    EXPECT_EQ(storedAmount(glasses), pairs) << "who daubs for him needs none";
    EXPECT_EQ(Context::Get<BingoInformation>()->missedDaubs(), 0);
}

TEST_F(RoundJourney, WhoFoldsHisPhoneWhileTheRoomOpensHasAllOfItsButtons) {
    begin("dev");
    float &width = PlatformProfile::current().width, usual = width;
    width = PlatformProfile::current().height * 4 / 3;
    orderRound({});
    waitFor([] { return ModalBingoRoom::current(); });
    width = usual;
    waitForPlay();
    look("folded");
}

TEST_F(RoundJourney, TheTutorialsRoomPointsAtWhatWasMissedOnBothPages) {
    begin({.player = "dev", .rows = R"({"personal": {"": {"fourCardOn": -1}}})"});
    orderRound({.cards = 4, .kind = "Tutorial"});
    waitFor([] { return ModalBingoRoom::current(); });
    Game::Me()->getRowSet("currencies")->get(waitingBalls)->set("amount", 0);
    waitForPlay();
    playBalls(25);
    look("tutorial");
    playUntil([&] { return shows("bingo_missed_numbers"); }, Hands::Idle);
    look("missed");
    tap("failSafe/continue");
    look("pointer");
    size_t missed = Context::Get<BingoInformation>()->missedCells().size();
    ASSERT_GT(missed, 0u);
    for (; missed > 0; --missed) {
        EXPECT_TRUE(server.commands("BingoGameEnd").empty());
        waitFor([] { return Scene::current().find("failSafe/pointer"); });
        robot.tapAt(Scene::current().find("failSafe/pointer")->worldPosition());
        run(0.3);
    }
    playToTheEnd(Hands::Idle);
    EXPECT_EQ(Context::Get<BingoInformation>()->missedDaubs(), 0);
}

TEST_F(RoundJourney, WhoLetsTheFirstBallsPassIsShownHowToDaub) {
    begin("dev");
    startRound({.cards = 1, .kind = "Reminder"});
    waitFor([&] { return shows("tutorial_tap_number"); });
    look("reminder", 1);
    auto& caller = *Context::Get<BingoBallCaller>();
    EXPECT_EQ(caller.history().size(), 3u);
    run(10);
    EXPECT_EQ(caller.history().size(), 3u) << "the balls wait";
    robot.tapAt(caller.object().get<ActiveCards>()->getCardCell()->worldRect().centre());
    EXPECT_EQ(daubs(), 1);
    playToTheEnd();
}

TEST_F(RoundJourney, LeavingAsksFirstAndIsOverWithTheLastBall) {
    begin("dev");
    startRound({});
    playBalls(3);
    back();
    look("leave");
    tapText("button_stay");
    playBalls(2);
    tap("left/leave");
    server.delayNextReply("BingoGameQuit", 8);
    leaveForLobby();
    look("lobby");
    EXPECT_EQ(server.commands("BingoGameQuit").size(), 1u);
    EXPECT_TRUE(server.commands("BingoGameEnd").empty());

    startRound({});
    playUntil([] { return ballsLeft() == 1; });
    back();
    ASSERT_TRUE(waitFor([&] { return dialog<ModalConfirm1>(); }));
    run(10);
    EXPECT_EQ(ballsLeft(), 1) << "he is thinking";
    tapText("button_stay");
    playBalls(1, Hands::Idle);
    run(0.5);
    back();
    run(0.5);
    EXPECT_FALSE(dialog());
    playToTheEnd();
}

TEST_F(RoundJourney, ARefusalALostConnectionAndAKillStrandNobody) {
    begin("dev");
    int64_t purse = storedAmount(tokens);
    server.refuseNext("BingoGameBegin");
    tap("play");
    tapLight(1);
    waitFor([&] { return dialog<ModalMessage>(); });
    look("refused");
    EXPECT_EQ(storedAmount(tokens), purse);
    back();
    tapLight(1);
    waitForPlay();

    playBalls(5);
    cutConnection();
    playUntil([&] { return dialog<ModalConnectionError>(); });
    int left = ballsLeft();
    look("no connection", 20);
    EXPECT_EQ(ballsLeft(), left);
    restoreConnection();
    server.loseNextReply("BingoGameEnd");
    tap("retry");
    playToTheEnd();
    EXPECT_EQ(server.commands("BingoGameEnd").size(), 2u);
    EXPECT_EQ(stored("stats", "games_completed")["c"], Value(25));
    look("results");
    backToLobby();

    purse = storedAmount(tokens);
    startRound({.cards = 4});
    playBalls(25);
    restart(minute);
    look("after the kill", 3);
    EXPECT_GT(storedAmount(tokens), purse - 400) << "a part of the stake has come back";
    EXPECT_TRUE(shows("title_given_back"));
    tapText("button_collect");
    look("counted", 2.2);
    waitFor([] { return MonoModal::OpenModals().empty(); });
    orderRound({});
    waitForPlay();
    playToTheEnd();
}

TEST_F(RoundJourney, WhoWaitsForTheResultsOfHisRoundSeesThatTheGameDoes) {
    begin("dev");
    startRound({});
    server.delayNextReply("BingoGameEnd", 4);
    playUntil([] { return ballsLeft() == 1; }, Hands::Idle);
    server.delayNextReply("BingoGameDataLog", 20);
    playUntil([] { return Context::Get<BingoState>()->outOfBalls(); }, Hands::Idle);
    look("waiting", 1.5);
    EXPECT_TRUE(Scene::current().find("gameWaits"));
    EXPECT_EQ(server.commands("BingoGameEnd").size(), 1u) << "it does not wait until a checkpoint is answered";
    EXPECT_TRUE(playToTheEnd(Hands::Idle));
    EXPECT_FALSE(Scene::current().find("gameWaits"));
}

TEST_F(RoundJourney, ARoundThatEndsWithoutALineIsPaidWholeAlsoWhenTheGameIsKilledThen) {
    begin("settled");
    int64_t rounds = stored("stats", "games_completed")["c"].integer();
    playStory({});
    playUntil([] { return Context::Get<BingoEnder>()->gameOver(); }, Hands::Daubs);
    cutConnection();
    run(20);
    restoreConnection();
    restart(minute);
    EXPECT_TRUE(waitFor([&] { return shows("season_left_behind"); }));
    look("what the round has brought");
    EXPECT_EQ(server.commands("BingoGameEnd").size(), 1u);
    EXPECT_EQ(stored("stats", "games_completed")["c"], Value(rounds + 1));
}

TEST_F(RoundJourney, AReportThatIsStillOnItsWayAtTheNextStartIsPaidWhole) {
    for (double late : {15, 35}) {
        begin("settled");
        int64_t rounds = stored("stats", "games_completed")["c"].integer();
        playStory({});
        playUntil([] { return Context::Get<BingoEnder>()->gameOver(); }, Hands::Daubs);
        server.delayNextPost("BingoGameEnd", hour);
        waitFor([&] { return server.awaited().empty(); }, 30);
        server.delayNextPost("BingoGameEnd", late);
        restart(minute);
        run(3);
        EXPECT_EQ(shows("season_left_behind"), late < 20) << "the start waits for it, but not for ever";
        run(20);
        EXPECT_EQ(stored("stats", "games_completed")["c"], Value(rounds + 1)) << late;
    }
}

// He kills a game that waits for a slow line. What the server does not believe is an error here.
TEST_F(RoundJourney, WhatAPowerUpHasBroughtIsPaidAlsoWhenTheServerHearsOfItAtTheNextStart) {
    constexpr int chests = 2;
    begin("settled");
    for (int powerUp = 1; powerUp <= 12; ++powerUp)
        server.setRow(me(), "power_ups", std::to_string(powerUp),
                      {{"type", powerUp}, {"amount", powerUp == chests ? 5 : 0}});
    playStory({});
    PowerUpManager& powerUps = *Context::Get<ActiveCards>()->player().powerUpManager();
    playUntil([&] { return powerUps.powerUpReady(); }, Hands::Daubs);
    server.delayNextPost("PowerUpsUse", hour);
    tap("powerUp");
    for (BingoCardCell* cell : Context::Get<BingoInformation>()->allCells())
        if (cell->prize() == Constants::CellPrizes::ChestId) cell->requestDaub(BingoCardCell::Reason::PowerUpFree);
    Context::Get<BingoEnder>()->finishGame();
    run(5);
    restart(minute);
    EXPECT_EQ(stored("power_ups", std::to_string(chests))["used"], Value(1));
    EXPECT_EQ(server.commands("BingoGameEnd").back()["numChests"], Value("2"));
}

TEST_F(RoundJourney, WhatNoRoomShowsYetOpensFromTheDeveloperMenu) {
    begin("dev");
    tap("developer");
    tapText("Parts of the room");
    for (int bingos : {5, 2}) {
        tapText(std::to_string(bingos) + " bingos");
        look("banner", 1.2);
        EXPECT_TRUE(shows(bingos == 5 ? "bingos_quintuple" : "bingos_double"));
        EXPECT_EQ(Scene::current().find("banners")->childAt(0)->child("crown")->active(), bingos == 5);
        run(2);
        EXPECT_EQ(Scene::current().find("banners")->childCount(), 0u);
    }

    auto* inkwell = Scene::current().find("stage/collected")->get<SharedCurrencyCounter>();
    for (auto [bingos, tiers] : {std::pair(0, 0), {1, 1}, {5, 4}, {99, 5}})
        EXPECT_EQ(inkwell->getTiersReached(bingos), tiers);
    inkwell->incrementProgressionAddiondlDaubs(100);
    tapText("Ink");
    tapText("Ink");
    tapText("Glint");
    tapText("Badge card");
    look("ink", 0.6);
    EXPECT_EQ(textAt("stage/collected/amount"), "110");
    EXPECT_EQ(Scene::current().find("stage/collected/holder/well")->get<Puppet>()->clip(), "idle3");
}

TEST_F(RoundJourney, AfterTheLastBallOnlyWhoHasSomethingLeftIsWaitedFor) {
    begin("dev");
    for (Hands hands : {Hands::DaubsAndPowerUps, Hands::Daubs, Hands::Idle}) {
        startRound({.cards = 2, .light = 1});
        playUntil([] { return Context::Get<BingoEnder>()->gameOver(); }, hands);
        double lastBall = Clock::current().gameTime();
        playUntil([] { return Context::Get<BingoState>()->outOfBalls(); }, hands);
        double waited = Clock::current().gameTime() - lastBall;
        EXPECT_EQ(waited < 3.5, hands == Hands::DaubsAndPowerUps) << waited;
        waitFor([] { return Scene::current().find("gameOver"); }, 1.5);
        playToTheEnd(hands);
        backToLobby();
    }
}
