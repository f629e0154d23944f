#include "base/text/format.hpp"
#include "bingo/card/bingo_card_cell.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/constants_bingo.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "features/minigames/streak/modal_streak_blast.hpp"
#include "framework/screens/context.hpp"
#include "lobby/postgame/capsules/modal_post_game_capsule.hpp"
#include "room/counters/shared_bingo_counter.hpp"
#include "room/hall/modal_bingo_room.hpp"
#include "room/offers/modal_additional_daubs.hpp"
#include "tests/journeys/support/round_journey.hpp"
#include "tests/journeys/support/sight.hpp"

namespace {
class StreakJourney : public RoundJourney {
protected:
    void beginWithLamps(const char* player, int lamps) {
        begin(player);
        ASSERT_TRUE(waitFor(BingoStreaks::checkActiveBingoStreaksEvent));
        server.setRow(me(), "bingo_streaks", week(), {{"current_streak", lamps}, {"education_seen", 0}});
        restart(minute);
    }
    static std::string week() { return std::to_string(BingoStreaks::getCurrentlyRunningBingoStreak()); }
    int64_t storedLamps() { return stored("bingo_streaks", week())["current_streak"].integer(); }
    static bool lit(int lamp) {
        Object* slot = Scene::current().find("lamp" + std::to_string(lamp));
        return slot && slot->get<MonoStateMachine>()->stateName() == "StateBonusActive";
    }
    bool playToTheOffer(Hands hands) {
        return playUntil([&] { return dialog<ModalAdditionalDaubs>() != nullptr; }, hands);
    }
};
}  // namespace

TEST_F(StreakJourney, ItIsExplainedOnceAndOneCardDoesNotCount) {
    beginWithLamps("settled", 2);
    server.delayNextReply("BingoStreaksEducationSeen", 12);
    tap("play");
    look("explained");
    tap("okay");
    back();
    tap("play");
    run(1);
    EXPECT_FALSE(shows("streak_rule")) << "though the server has not answered yet";
    look("beside the cards");
    EXPECT_TRUE(lit(2) && !lit(3));

    tap("cards1");
    look("one card");
    tap("streak");
    run(1);
    EXPECT_FALSE(dialog<ModalStreakBlast>());
    tap("cards2");
    tap("streak");
    tap("step2");
    look("what a lamp brings");

    restart(minute);
    tap("play");
    run(1);
    EXPECT_FALSE(shows("streak_rule"));
    EXPECT_EQ(server.commands("BingoStreaksEducationSeen").size(), 1u);
}

TEST_F(StreakJourney, LampsBringTheirGiftsAndGoOutAfterAWarning) {
    beginWithLamps("dev", 4);
    orderRound({.cards = 2, .light = 3});
    ASSERT_TRUE(waitFor([] { return ModalBingoRoom::current(); }, 20));
    run(2);
    back();
    look("asked", 8);
    EXPECT_EQ(Context::Get<BingoInformation>()->getDaubCount(), 0) << "the gifts wait until he has answered";
    tapText("button_stay");
    ASSERT_TRUE(waitFor([] { return Scene::current().find("reward1") != nullptr; }));
    film("gifts", 4.5, 12);
    ASSERT_TRUE(waitForPlay());
    for (BingoCard* card : Context::Get<ActiveCards>()->bingoCards())
        EXPECT_EQ(std::ranges::count_if(card->allCells(), [](auto* cell) { return cell->daubed(); }), 4);

    ASSERT_TRUE(playToTheOffer(Hands::Idle));
    for (int quickTaps = 0; quickTaps < 2; ++quickTaps) robot.tap("skip", 0.15);
    run(30);  // the offer's time stands still meanwhile
    look("warned");
    EXPECT_TRUE(shows("streak_skip_reminder") && lit(4));
    tap("skip");
    film("lost", 1.2, 6);
    ASSERT_TRUE(playToTheEnd(Hands::Idle));
    EXPECT_EQ(storedLamps(), 0);
}

TEST_F(StreakJourney, WhereNoDaubsAreOfferedTheRoundSaysThatTheLampsGoOut) {
    beginWithLamps("dev", 2);
    for (bool lampsBurn : {true, false}) {
        startRound({});
        EXPECT_TRUE(playUntil([&] { return shows(lampsBurn ? "bingo_lamps_out" : "bingo_game_over"); }, Hands::Idle));
        look(lampsBurn ? "they go out" : "none burns", 0.5);
        ASSERT_TRUE(playToTheEnd(Hands::Idle));
        EXPECT_EQ(storedLamps(), 0);
        backToLobby();
    }
}

TEST_F(StreakJourney, ABingoLightsTheNextLamp) {
    beginWithLamps("dev", 1);
    startRound({.cards = 2, .light = 3, .kind = "Guaranteed"});
    ASSERT_TRUE(playToTheOffer(Hands::DaubsAndPowerUps));
    waitFor([] { return lit(2); });
    look("gained");
    EXPECT_TRUE(lit(2) && !lit(3));
    server.delayNextReply("BingoStreaksConfirm", minute);
    tap("skip");
    run(1);
    EXPECT_FALSE(shows("streak_skip_reminder"));
    EXPECT_TRUE(waitFor([] { return postGame(); })) << "his results do not wait for that answer";
    ASSERT_TRUE(playToTheEnd());
    EXPECT_EQ(storedLamps(), 2);
}

TEST_F(StreakJourney, WhatIsWonRewardsTheNextRoundUntilHeLeavesOneThatIsLost) {
    auto onCard = [](auto fits) {
        return std::ranges::count_if(Context::Get<ActiveCards>()->bingoCards().back()->allCells(), fits);
    };
    auto isDaubed = [](BingoCardCell* cell) { return cell->daubed() && !cell->isFreeCell(); };
    auto hasHat = [](BingoCardCell* cell) { return cell->prize() == Constants::CellPrizes::WitchHatId; };
    beginWithLamps("dev", 0);
    for (int lamps = 0; lamps < 3; ++lamps) {
        SCOPED_TRACE(lamps);
        startRound({.kind = "Guaranteed"});
        EXPECT_EQ(onCard(isDaubed), lamps >= 1 ? 3 : 0);
        EXPECT_EQ(onCard(hasHat), lamps >= 2 ? 1 : 0);
        if (lamps == 2) look("daubs and a hat");
        if (lamps == 1) server.loseNextReply("BingoGameEnd");
        ASSERT_TRUE(playToTheEnd());
        EXPECT_EQ(storedLamps(), lamps + 1);
        backToLobby();
    }

    for (int balls : {0, 30}) {
        SCOPED_TRACE(balls);
        int64_t purse = storedAmount(27);
        startRound({});
        playBalls(balls, Hands::Idle);
        back();
        look("leaves after " + std::to_string(balls));
        EXPECT_EQ(shows("bingo_leave_text_streak"), balls == 30);
        tapText("button_leave");
        waitFor([&] { return shows("round_restored_text"); });
        look("made good after " + std::to_string(balls), 3);
        tapText("button_collect");
        waitForLobby();
        EXPECT_EQ(storedLamps(), balls == 0 ? 3 : 0);
        if (balls == 0) EXPECT_GT(storedAmount(27), purse - 100) << "he pays for what the streak's daubs have found";
    }
}

TEST_F(StreakJourney, ALampThatTheRoomHasTickedOffIsLitHoweverEarlyHeGoes) {
    beginWithLamps("dev", 0);
    for (bool killed : {false, true}) {
        startRound({.kind = "Guaranteed"});
        auto* counter = Scene::current().findComponent<SharedBingoCounter>();
        ASSERT_TRUE(playUntil([&] { return counter->stateName() == "StateComplete"; }, Hands::Daubs));
        look("ticked off");
        if (killed) {
            restart(minute);
        } else {
            back();
            look("leaves");
            tapText("button_leave");
        }
        waitFor([&] { return shows("round_restored_text"); });
        tapText("button_collect");
        waitForLobby();
        EXPECT_EQ(storedLamps(), killed ? 2 : 1);
    }
}

TEST_F(StreakJourney, WhatAHatHoldsForTheEventIsToldAlsoAfterAPlainRound) {
    using namespace Constants::CellPrizes;
    beginWithLamps("settled", 2);
    tapText("pregame_classic_title");
    tap("okay");
    tapLight(1);
    waitForPlay();
    for (int32_t prize : {WitchHatId, CollectionItemWitchHat}) {
        for (BingoCardCell* cell : Context::Get<BingoInformation>()->allCells())
            if (cell->prize() == prize) cell->requestDaub(BingoCardCell::Reason::PowerUpFree);
        run(3);
    }
    Context::Get<BingoEnder>()->finishGame();
    waitFor([] { return postGame(); });
    EXPECT_GT(storedAmount(Constants::Currencies::EventItemId), 0);
    EXPECT_TRUE(waitFor([&] { return shows("currency_event_items"); }, 20));
    look("what it brought", 2);
}

TEST_F(StreakJourney, EmberCardsPayTheBingosOfARoundThatIsCutOff) {
    beginWithLamps("dev", 4);
    int64_t round = stored("stats", "games_played")["c"].integer() + 1;
    ASSERT_EQ(send("BingoGameBegin", {{"bingoRoom", 1}, {"cardAmount", 2}})["code"], Value(1));
    int64_t purse = storedAmount(27);
    pass(100);
    ASSERT_EQ(send("BingoGameDataLog", {{"activeGame", round},
                                        {"ballsCalled", 40},
                                        {"daubs", 20},
                                        {"bingosCalled", 3},
                                        {"cardItems", Map()}})["code"],
              Value(1));
    restart(minute);
    look("made good", 3);
    EXPECT_EQ(storedAmount(27), purse + 3 * 50);
    EXPECT_EQ(storedLamps(), 4);
}

TEST_F(StreakJourney, AKillDoesNotSaveTheLampsOfARoundThatIsLost) {
    beginWithLamps("dev", 2);
    int64_t round = stored("stats", "games_played")["c"].integer() + 1;
    ASSERT_EQ(send("BingoGameBegin", {{"bingoRoom", 1}, {"cardAmount", 2}})["code"], Value(1));
    pass(100);
    ASSERT_EQ(send("BingoGameDataLog", {{"activeGame", round}, {"ballsCalled", 35}, {"cardItems", Map()}})["code"],
              Value(1));
    restart(minute);
    look("made good", 3);
    EXPECT_TRUE(shows("round_restored_text"));
    EXPECT_EQ(storedLamps(), 0);
}

TEST_F(StreakJourney, FourLampsOutlastAKillAndPayForEachBingo) {
    beginWithLamps("dev", 4);
    startRound({});
    restart(minute);
    tapText("button_collect");
    waitFor([] { return MonoModal::OpenModals().empty(); });
    EXPECT_EQ(storedLamps(), 4);

    startRound({.kind = "Guaranteed"});
    int64_t purse = storedAmount(27);
    ASSERT_TRUE(playToTheEnd(Hands::Daubs));
    look("embers");
    EXPECT_EQ(storedLamps(), 4);
    int32_t bingos = Context::Get<ScoreKeeping>()->bingoTotal();
    EXPECT_GT(bingos, 0);
    EXPECT_GE(storedAmount(27) - purse, 50 * bingos) << "only chests pay tokens besides";
}

TEST_F(StreakJourney, ARoundThatOutlastsItsWeekRisksNothingInTheNext) {
    beginWithLamps("dev", 2);
    pass(BingoStreaks::getStreakEndTime() - now() - minute);
    std::string old = week();
    startRound({.light = 3, .kind = "Guaranteed"});
    ASSERT_TRUE(playToTheOffer(Hands::DaubsAndPowerUps));
    look("a new week", 2);
    EXPECT_FALSE(shows("bingo_extra_daubs_title_streak"));
    ASSERT_TRUE(playToTheEnd());
    ASSERT_NE(week(), old);
    EXPECT_EQ(stored("bingo_streaks", old)["current_streak"], Value(3));
    EXPECT_EQ(storedLamps(), 0);
}

TEST_F(StreakJourney, ItsDialogGoesOnWithTheNextWeek) {
    beginWithLamps("settled", 2);
    tap("play");
    tap("okay");
    tap("cards2");
    tap("streak");
    run(1);
    EXPECT_TRUE(dialog<ModalStreakBlast>() && lit(2));
    pass(BingoStreaks::getStreakEndTime() - now() - 5);
    run(15);
    look("a new week");
    EXPECT_TRUE(dialog<ModalStreakBlast>() && !lit(1));
}

TEST_F(StreakJourney, ItsOfferSaysThatItGoesWithItsWeek) {
    beginWithLamps("settled", 2);
    pass(BingoStreaks::getStreakEndTime() - now() - 10);
    MonoModal::Make("modal_sale_streak");
    look("offered");
    EXPECT_TRUE(waitFor([&] { return shows("sale_expired"); }, 20));
    look("gone");
}

TEST_F(StreakJourney, WhoChoosesHisCardsBeforeANewWeekIsThereSeesItsLampsCome) {
    beginWithLamps("settled", 2);
    send("BingoStreaksEducationSeen");
    server.delayNextReply("BingoStreaksStart", 8);
    restart(7 * day);
    tap("play");
    run(1);
    look("before it is there");
    EXPECT_TRUE(waitFor([] { return Scene::current().find("streak") != nullptr; }, 12));
    look("there");
}

TEST_F(StreakJourney, OneWeekFollowsTheOther) {
    begin("settled");
    ASSERT_TRUE(waitFor(BingoStreaks::checkActiveBingoStreaksEvent));
    int32_t first = BingoStreaks::getCurrentActiveBingoStreak()->id();
    int32_t second = BingoStreaks::getNextActiveBingoStreak()->id();
    EXPECT_EQ(BingoStreaks::getCurrentlyRunningBingoStreak(), first);
    EXPECT_EQ(send("BingoStreaksEducationSeen")["code"], Value(1));
    EXPECT_EQ(send("BingoStreaksMaxSeen")["code"], Value(0));
    EXPECT_EQ(send("BingoStreaksEnd", {{"schedulerId", first}})["code"], Value(0));
    EXPECT_EQ(send("BingoStreaksStart", {{"schedulerId", second}})["code"], Value(0));

    pass(BingoStreaks::getStreakEndTime() - now() - 5);
    run(15);
    EXPECT_EQ(BingoStreaks::getCurrentlyRunningBingoStreak(), second);
    EXPECT_EQ(stored("scheduler_data", std::to_string(first))["ended"], Value(1));
    EXPECT_EQ(stored("bingo_streaks", std::to_string(second))["education_seen"], Value(1));
    size_t asked = server.commands("BingoStreaksEnd").size() + server.commands("BingoStreaksStart").size();
    restart(minute);
    run(3);
    EXPECT_EQ(server.commands("BingoStreaksEnd").size() + server.commands("BingoStreaksStart").size(), asked);
}

TEST_F(StreakJourney, TokensForBingosAreCountedIntoThePurseOnce) {
    beginWithLamps("settled", 4);
    arriveAfterRound({.rows = 2, .chests = 1});
    waitFor([&] { return shows("currency_supplies"); }, 40);
    run(3);
    tapText("currency_supplies");
    waitFor([&] { return dialog<ModalPostGameCapsule>() && shows("button_open_all"); }, 40);
    EXPECT_EQ(textAt("toast/strip/tokens"), Sight::withoutMarkup(Format::grouped(storedAmount(27))));
}
