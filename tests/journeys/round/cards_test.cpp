#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/flow/bingo_prepare.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "common/settings/constants_bingo.hpp"
#include "common/templates/templates.hpp"
#include "data/ml/leaf.hpp"
#include "data/types/type_select.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/draw/image.hpp"
#include "engine/input/pointers.hpp"
#include "engine/platform/profile.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/scene/scene.hpp"
#include "engine/text/label.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/screens/context.hpp"
#include "net/pipeline/server_time.hpp"
#include "room/card/active_bingo_card_cell.hpp"
#include "room/card/bingo_card_placer.hpp"
#include "room/card/shared_bingo_card.hpp"
#include "room/celebration/shared_bingo_skeleton_sequence.hpp"
#include "room/counters/shared_currency_counter.hpp"
#include "room/daub/shared_daub.hpp"
#include "room/daub/shared_daub_animated.hpp"
#include "room/hall/modal_bingo_room.hpp"
#include "room/hall/room_top_bar.hpp"
#include "room/offers/modal_additional_daubs.hpp"
#include "room/prizes/shared_card_item.hpp"
#include "tests/journeys/support/round_journey.hpp"

namespace {
namespace Prizes = Constants::CellPrizes;

// A round whose balls come only when a test calls them.
class CardsJourney : public RoundJourney {
protected:
    enum class Layout { Pages, AllAtOnce };

    void arrive(Layout layout = Layout::AllAtOnce, int glasses = 0) {
        begin({.player = "rich",
               .rows = R"({"personal": {"": {"fourCardOn": )" + std::to_string(layout == Layout::Pages ? -1 : 1) +
                       R"(}}, "currencies": {"16": {"amount": 0}, "100": {"amount": )" + std::to_string(glasses) +
                       "}}}"});
    }
    void deal(int cards, int light = 1) {
        auto room = std::make_shared<BingoRoomSettings>(light, Value());
        room->setPrefabsTypeRow(Helpers::GetPrefabRow("room_forgetful_forest"));
        Context::Get<BingoPrepare>()->playBingoCore(cards, room);
        waitFor([] { return Context::Get<BingoState>() && Context::Get<BingoState>()->playing(); }, 30);
        caller().pauseBallCalling();
        mayFindAndDaubAnything();
    }
    // For the server.
    void mayFindAndDaubAnything() {
        Map round{{"dealt", now() - hour}};
        for (const char* prize : {"ink_drops", "event_items", "chests", "bonus_games", "club_balls", "puzzle_pieces",
                                  "bonus_cells", "instant_wins", "double_points", "double_payouts"})
            round.set(std::string("laid_") + prize, 99);
        server.setRow(me(), "_round", "", round);
    }
    void loseUntilTheOffer() {
        caller().resumeBallCalling();
        playUntil([] { return Context::Get<BingoEnder>()->gameOver(); }, Hands::Idle);
        waitFor([] { return *ModalAdditionalDaubs::AddtionalDaubsActive; }, 20);
        look("offer", 7);
    }
    void leave() {
        ModalBingoRoom::current()->tapLeave();
        leaveForLobby();
    }
    static void resize(Vec2 screen) {
        PlatformProfile::current().width = screen.x;
        PlatformProfile::current().height = screen.y;
    }

    static BingoBallCaller& caller() { return *Context::Get<BingoBallCaller>(); }
    static ActiveCards& active() { return *Context::Get<ActiveCards>(); }
    static BingoCard& card(size_t index = 0) { return *active().bingoCards()[index]; }
    static SharedBingoCard& view(size_t index = 0) { return *active().cards()[index]; }
    static BingoCardPlacer& placer() { return *ModalBingoRoom::current()->bingoCardPlacer(); }
    static constexpr int inkOfABingo = 4, inkOfAFullCard = 25;  // by candlelight
    static int ink() { return ModalBingoRoom::current()->sicCurrencyCounter()->count(); }

    static Object& objectOf(BingoCardCell& cell) { return cell.activeCell()->object(); }
    static Vec2 middleOf(BingoCardCell& cell) { return objectOf(cell).worldRect().centre(); }
    static bool shown(BingoCardCell& cell, std::string_view part) { return objectOf(cell).child(part)->active(); }
    static bool stamped(BingoCardCell& cell) {
        SharedDaub* daub = cell.activeCell()->daubArt();
        return daub && daub->object().active() && !shown(cell, "numberParent/number");
    }
    static bool underFinger(BingoCardCell& cell) {
        std::vector<Object*> met = Pointers::objectsAt(middleOf(cell));
        return !met.empty() && met[0] == &objectOf(cell);
    }

    // Calls balls until this card has an open number that was called.
    BingoCardCell& called(size_t index = 0) {
        for (;; caller().callBall())
            for (BingoCardCell* cell : card(index).allCells())
                if (!cell->daubed() && !cell->prize() && caller().wasCalled(cell->letter(), cell->number()))
                    return *cell;
    }
    static BingoCardCell* withPrize(int32_t kind, size_t index = 0) {
        for (BingoCardCell* cell : card(index).allCells())
            if (cell->prize() == kind) return cell;
        return nullptr;
    }
    static void daub(BingoCardCell& cell) { cell.requestDaub(BingoCardCell::Reason::Free); }
    // The ink that lay on the cells which have been daubed.
    static int inkFromCells() {
        int sum = 0;
        for (const CardItemPtr& item : active().player().collectedItems()) sum += item->value();
        return sum;
    }
};

TEST_F(CardsJourney, EveryCellCanBeReadAndHitOnEveryScreen) {
    arrive();
    for (int cards = 1; cards <= 4; ++cards) {
        deal(cards);
        for (Vec2 screen : {Vec2{2400, 1080}, Vec2{1440, 1080}, Vec2{1920, 1080}}) {
            resize(screen);
            look(std::to_string(cards) + " cards at " + std::to_string(static_cast<int>(screen.x)));
            bool tipsFitAboveCards = Scene::current().findComponent<RoomTopBar>()->placeInGap(130) > 0;
            EXPECT_EQ(tipsFitAboveCards, screen.x == 1440 && cards == 2);
            float unit = CanvasManager::GetLayer(CanvasManager::Layer::UI)->world().xx;
            for (BingoCard* one : active().bingoCards())
                for (BingoCardCell* cell : one->allCells()) {
                    Rect place = objectOf(*cell).worldRect();
                    ASSERT_TRUE(underFinger(*cell)) << cards << " cards, " << screen.x;
                    ASSERT_EQ(place.common(Rect::at({}, screen)).size().length(), place.size().length());
                    ASSERT_GE(place.width * place.height / (unit * unit), 96 * 96);
                    ASSERT_GE(place.height / unit, screen.x == 2400 ? 85 : 74) << cards << " cards";
                }
        }
        leave();
    }
}

TEST_F(CardsJourney, AFingerDaubsInItsFrameAndTwoFingersOnTwoCards) {
    arrive();
    deal(2);
    BingoCardCell& first = called();
    run(1);
    robot.finger(0, Touch::Phase::Began, middleOf(first));
    FrameLoop::current().step();
    EXPECT_TRUE(first.daubed());
    EXPECT_TRUE(stamped(first));
    robot.finger(0, Touch::Phase::Ended, middleOf(first));
    film("daub", 0.8, 12);

    BingoCardCell &left = called(0), &right = called(1);
    robot.tapTogether(middleOf(left), middleOf(right));
    EXPECT_TRUE(stamped(left));
    EXPECT_TRUE(stamped(right));

    for (BingoCardCell* cell : card().allCells()) {
        if (cell->daubed() || caller().wasCalled(cell->letter(), cell->number())) continue;
        robot.tapAt(middleOf(*cell));
        film("wrong", 0.6, 3);
        EXPECT_FALSE(cell->daubed() || stamped(*cell));
        break;
    }
    look("after");
}

TEST_F(CardsJourney, ASwipeTurnsThePageAndDaubsNothing) {
    arrive(Layout::Pages);
    resize({1920, 1080});
    deal(4);
    look("first page", 2);
    BingoCardCell &upper = called(0), &lower = called(3), &slipped = called(1);
    EXPECT_FALSE(underFinger(lower));
    Vec2 rim = middleOf(slipped) + Vec2{0, objectOf(slipped).worldRect().height / 2 - 8};
    robot.finger(Touch::mouse, Touch::Phase::Began, rim);
    robot.run(0.05);
    robot.finger(Touch::mouse, Touch::Phase::Ended, rim + Vec2{0, 24});
    robot.run(0.05);
    EXPECT_TRUE(stamped(slipped)) << "a click that slips off the cell is no swipe";
    EXPECT_EQ(placer().curPage(), 0);
    robot.dragFrom(middleOf(upper) - Vec2{0, 50}, {0, 100}, 0.1);  // it ends on the same cell
    look("second page");
    EXPECT_EQ(placer().curPage(), 1);
    EXPECT_FALSE(upper.daubed());
    EXPECT_EQ(textAt("callsBadge/calls"),
              std::to_string(std::ranges::count_if(Context::Get<BingoInformation>()->missedCells(),
                                                   [](auto* cell) { return cell->card()->cardId() < 2; })));
    robot.tapAt(middleOf(lower));
    EXPECT_TRUE(stamped(lower));

    // Whatever page is open, the end gathers all cards from where they are.
    Vec2 before = middleOf(lower);
    placer().setAllCards(0.5);
    EXPECT_LT(distance(middleOf(lower), before), 1);
    film("gathering", 0.6, 4);
    EXPECT_TRUE(underFinger(upper) && underFinger(lower));
}

TEST_F(CardsJourney, WhatIsWonOnTheHiddenPageCounts) {
    arrive(Layout::Pages);
    deal(4);
    run(2);
    daub(*withPrize(Prizes::CardItemId, 3));
    for (int row = 0; row < bingo::side; ++row) daub(card(3).cell(0, row));
    run(6);
    EXPECT_FALSE(view(3).celebrating());
    EXPECT_EQ(ink(), inkOfABingo + inkFromCells());
    tap("pageButton");
    look("second page");
    for (int row = 0; row < bingo::side; ++row) EXPECT_TRUE(stamped(card(3).cell(0, row)));
}

TEST_F(CardsJourney, OnALongPhoneFourCardsTakeTheWholeHeightUntilTheOffer) {
    arrive();
    resize({2400, 1080});
    deal(4, 3);
    look("play");
    Object& inkwell = ModalBingoRoom::current()->sicCurrencyCounter()->object();
    EXPECT_GT(inkwell.worldRect().x, middleOf(card(1).cell(4, 0)).x);
    loseUntilTheOffer();
    EXPECT_LT(view().object().worldRect().height + view(2).object().worldRect().height, 760);

    // Where the window changes meanwhile, they stay clear of what the offer says.
    resize({1440, 1080});
    look("resized");
    EXPECT_LT(view().object().worldRect().height + view(2).object().worldRect().height, 570);
    EXPECT_LT(view().object().worldRect().endY(), Scene::current().find("titleArea/ribbon")->worldPosition().y);
}

TEST_F(CardsJourney, OnATabletFourCardsGrowUntilTheOffer) {
    arrive();
    resize({1440, 1080});
    deal(4, 3);
    look("play");
    EXPECT_GT(objectOf(card().cell(0, 0)).worldRect().height, 75);
    loseUntilTheOffer();
    EXPECT_LT(view().object().worldRect().height + view(2).object().worldRect().height, 570);
}

TEST_F(CardsJourney, EachLineIsCelebratedAndItsInkCounted) {
    arrive();
    deal(2, 2);
    BingoCardCell& crossing = card().cell(1, 3);
    for (int i = 0; i < bingo::side; ++i)
        for (BingoCardCell* cell : {&card().cell(i, 3), &card().cell(1, i)})
            if (cell != &crossing) daub(*cell);
    look("one short", 4);
    EXPECT_TRUE(shown(crossing, "ready"));

    // The celebration waits for the power-up's daub, which is still on its way.
    crossing.requestDaub(BingoCardCell::Reason::PowerUpFree);
    run(0.3);
    EXPECT_FALSE(view().celebrating());
    waitFor([] { return view().celebrating(); }, 1);
    EXPECT_TRUE(stamped(crossing));
    film("bingo", 2, 12);
    EXPECT_TRUE(underFinger(card().cell(3, 1)));
    film("second", 1.2, 3);
    EXPECT_TRUE(view().celebrating());
    look("after", 4);
    EXPECT_FALSE(shown(crossing, "ready"));
    EXPECT_EQ(ink(), 2 * 2 * inkOfABingo + inkFromCells());

    for (BingoCardCell* cell : card().allCells()) daub(*cell);
    run(1);
    waitFor([] { return !view().celebrating(); }, 40);
    look("full", 2);
    EXPECT_EQ(ink(), 2 * (card().bingoCount() * inkOfABingo + inkOfAFullCard) + inkFromCells());
}

TEST_F(CardsJourney, AFullCardIsCelebratedAfterItsLines) {
    arrive();
    deal(2);
    for (int i = 1; i < bingo::side; ++i) {
        daub(card().cell(0, i));
        daub(card().cell(i, 0));
    }
    for (BingoCardCell* cell : card().allCells()) daub(*cell);  // the first completes two lines
    run(1);
    Object& celebration = view().object().getAllBelow<SharedBingoSkeletonSequence>(true).at(0)->object();
    auto* shout = celebration.child("stage")->child("shout")->get<Puppet>();
    Text last;
    waitFor(
        [&] {
            if (shout->clip() != "empty") last = shout->clip();
            return !view().celebrating();
        },
        40);
    EXPECT_EQ(last, "blackout");
}

TEST_F(CardsJourney, NothingCoversOrTakesTheCardsBeforeTheLastBingosAreCheered) {
    constexpr int shotsInARound = 22002;
    arrive();
    TypeSelect::Select("settings", shotsInARound)->set("value", "1");
    for (int light : {1, 3}) {
        SCOPED_TRACE(light);
        deal(2, light);
        if (light == 3) {
            loseUntilTheOffer();
            tap("use");  // the last that he can buy
        }
        for (int i = 0; i < 2 * bingo::side; ++i) daub(card().cell(i % bingo::side, i / bingo::side));
        server.setRow(me(), "_round", "", {{"dealt", ServerTime::Now() - 120}});  // so many daubs take their time
        server.delayNextReply("BingoGameEnd", light == 1 ? 2 : 8);
        if (light == 1) Context::Get<BingoEnder>()->finishGame();
        run(1);
        EXPECT_TRUE(view().celebrating());
        EXPECT_FALSE(Scene::current().find("gameWaits")) << "though the reply takes its time";
        auto go = [] { return ModalBingoRoom::current()->object().child("middle")->scale().x < 0.7f; };
        EXPECT_TRUE(waitFor([&] { return shows("bingo_game_over") || go(); }, 20));
        EXPECT_FALSE(view().celebrating());
        EXPECT_FALSE(Scene::current().find("gameWaits")) << "the ink is still to be counted";
        playToTheEnd(Hands::Idle);
        backToLobby();
    }
}

TEST_F(CardsJourney, ABingoWhoseDaubStillFliesIsCheeredBeforeTheEnd) {
    arrive();
    deal(2);
    for (int column : {0, 1, 2, 4}) daub(card().cell(column, 1));
    run(1);
    card().cell(3, 1).requestDaub(BingoCardCell::Reason::PowerUpFree);
    Context::Get<BingoEnder>()->finishGame();  // another has taken the room's last
    waitFor([&] { return shows("bingo_game_over"); });
    EXPECT_FALSE(view().celebrating());
    EXPECT_EQ(ink(), inkOfABingo + inkFromCells());
}

TEST_F(CardsJourney, TheShoutKeepsOffANumberThatWaits) {
    arrive();
    deal(4);
    BingoCardCell& waiting = called();
    for (int column = 0; column < bingo::side; ++column) daub(card().cell(column, (waiting.row() + 2) % bingo::side));
    film("bingo", 1, 2);
    Object* word = view().object().child("grid/celebration/stage");
    ASSERT_TRUE(word->active());
    EXPECT_GT(std::abs(word->worldPosition().y - middleOf(waiting).y), objectOf(waiting).worldRect().height * 1.4f);
}

TEST_F(CardsJourney, PrizesArriveAndAreClaimed) {
    arrive();
    deal(2, 3);
    for (int32_t kind : {Prizes::ChestId, Prizes::DoublePointsId, Prizes::MiniGameId, Prizes::DoublePayoutId,
                         Prizes::InstantWinId, Prizes::ClubBallId, Prizes::PuzzlePieceId})
        active().player().hidePrize(kind);
    film("arriving", 1.2, 6);
    look("prizes");
    EXPECT_TRUE(shown(*withPrize(Prizes::InstantWinId), "ready"));

    auto named = [](int32_t kind) { return withPrize(kind)->cardItem()->itemName(); };
    EXPECT_EQ(named(Prizes::ChestId), StringLocalized("currency_chests_one").value());
    EXPECT_EQ(named(Prizes::ClubBallId), StringLocalized("currency_club_balls").value()) << "three in this light";

    // The other card's goes with the one that is daubed.
    Ref<SharedCardItem> spare = withPrize(Prizes::DoublePointsId, 1)->cardItem()->sharedItem();
    ASSERT_TRUE(spare);
    for (int32_t kind : {Prizes::DoublePointsId, Prizes::ChestId, Prizes::CardItemId}) daub(*withPrize(kind));
    film("claimed", 3.6, 9);
    EXPECT_FALSE(spare);
    EXPECT_EQ(ink(), 3);

    daub(*withPrize(Prizes::InstantWinId));
    film("instant win", 1, 2);
    EXPECT_TRUE(view().celebrating());
    for (BingoCardCell* cell : card(1).allCells())
        if (cell->prize()) daub(*cell);
    look("all claimed", 8);
}

TEST_F(CardsJourney, ThroughPowerUpsAndToTheEndTheCardsShowWhatTheRoundKnows) {
    arrive();
    deal(4, 3);
    caller().resumeBallCalling();
    playUntil([] { return active().player().powerUpManager()->powerUpReady(); }, Hands::Daubs);
    run(1);
    tap("powerUp");
    film("power-up", 1.5, 6);
    playUntil([] { return Context::Get<BingoEnder>()->gameOver(); });
    run(4.6);
    for (BingoCard* one : active().bingoCards())
        for (BingoCardCell* cell : one->allCells()) {
            if (!cell->isFreeCell()) EXPECT_EQ(stamped(*cell), cell->daubed()) << cell->number();
            if (!cell->prize()) continue;
            SharedCardItem* prize = cell->cardItem()->sharedItem();
            EXPECT_TRUE(prize && prize->sprite()->sprite() && prize->sprite()->alpha() == 1) << cell->prize();
        }
    film("end", 6, 12);
    playToTheEnd(Hands::Idle);
}

TEST_F(CardsJourney, TheGlassesShowACalledNumberUntilItIsDaubed) {
    for (int glasses : {0, 3}) {
        arrive(Layout::AllAtOnce, glasses);
        deal(4);
        BingoCardCell &slow = called(0), &quick = called(1);
        robot.tapAt(middleOf(quick));
        look("called", 1.4);
        EXPECT_EQ(shown(slow, "called"), glasses > 0);
        EXPECT_FALSE(shown(quick, "called"));
        robot.tapAt(middleOf(slow));
        EXPECT_FALSE(shown(slow, "called"));
    }
}

TEST_F(CardsJourney, TheStreaksGiftsLandOnTheCards) {
    arrive();
    deal(4);
    for (int i = 0; i < 3; ++i) active().player().streakDaubs();
    for (size_t i = 0; i < 4; ++i) {
        card(i).setWitchHatData({Map{{"id", 1}, {"green_cell", 1}}, Map{{"id", 4}, {"green_cell", 0}}});
        card(i).hideGarenteedPrize(Prizes::WitchHatId, true);
        view(i).applySuperChargerToCard();
        view(i).enableFireCard(i > 1, static_cast<int>(i));
    }
    film("gifts", 1.2, 4);
    look("streak", 3);
    EXPECT_EQ(
        std::ranges::count_if(card().allCells(), [](auto* cell) { return !cell->isFreeCell() && stamped(*cell); }), 3);

    daub(*withPrize(Prizes::WitchHatId));
    film("hat", 2.4, 8);
    ASSERT_TRUE(withPrize(Prizes::ChestWitchHat) && withPrize(Prizes::CollectionItemWitchHat));
    daub(*withPrize(Prizes::CollectionItemWitchHat));
    look("from the hat", 4);
    EXPECT_EQ(ink(), inkFromCells());
}

TEST_F(CardsJourney, ACardThatWasLeftInMidBingoComesBackClean) {
    arrive(Layout::AllAtOnce, 3);
    deal(4);
    called(3);
    for (BingoCard* one : active().bingoCards())
        for (int i = 0; i < 14; ++i) daub(one->cell(i % bingo::side, i / bingo::side));
    run(1);
    Ref<SharedBingoCard> used = &view();
    leave();
    for (auto& [week, streak] : server.rows(me(), "bingo_streaks"))  // whose lamp would daub some cells
        server.setRow(me(), "bingo_streaks", week, {{"current_streak", 0}});
    send("EmptyRequest");

    deal(4);
    look("second round");
    EXPECT_EQ(used, &view());
    for (BingoCard* one : active().bingoCards())
        for (BingoCardCell* cell : one->allCells()) {
            EXPECT_EQ(stamped(*cell), cell->isFreeCell());
            EXPECT_FALSE(shown(*cell, "ready") || shown(*cell, "called"));
            EXPECT_EQ(cell->activeCell()->prizeParent()->childCount(), cell->prize() ? 1u : 0u);
        }
    for (int row = 0; row < bingo::side; ++row) daub(card().cell(0, row));
    run(0.2);
    EXPECT_TRUE(view().celebrating());
    run(5);
    EXPECT_EQ(ink(), inkOfABingo + inkFromCells());
}

TEST_F(CardsJourney, EveryDauberStampsAndShowsOffAmongRewards) {
    begin("settled");
    Object* layer = CanvasManager::GetLayer(CanvasManager::Layer::TopMost);
    Object& panel = *Helpers::CreateSceneObject("dev/daubers", layer);
    look("stamped");
    std::vector<SharedDaub*> daubs = panel.getAllBelow<SharedDaub>();
    EXPECT_GT(daubs.size(), 14u);
    for (SharedDaub* daub : daubs) EXPECT_TRUE(daub->daubArt()) << daub->id();
    tapText("Bingo 4");
    look("fourth bingo", 1.2);
    panel.destroy();

    auto* item = Helpers::CreateSceneObject("chicklet/chickletMLToken", layer)->get<ChickletMLToken2>();
    auto reward = [&](const char* rowSet, int key) {
        Map token{{"type", "cell"},     {"rowSet", rowSet}, {"rowKey", key},
                  {"column", "amount"}, {"operator", "+="}, {"target", 1}};
        item->setToken(std::dynamic_pointer_cast<TabulonMLLeaf>(TabulonML::Make(Value(List{token}), 1)->tokens()[0]));
        look(rowSet);
        return item->object().getBelow<SharedDaub>() != nullptr;
    };
    EXPECT_TRUE(reward("customizations", 2));
    EXPECT_FALSE(reward("currencies", 27));
}

TEST_F(CardsJourney, TheGlassesDisplayShowsRoundsThenTimeThenAnOffer) {
    arrive(Layout::AllAtOnce, 7);
    server.setRow(me(), "personal", "", {{"daub_highlight_end", ServerTime::Now() + 20}});
    send("Heartbeat");
    Helpers::CreateSceneObject("dev/cardBanners", CanvasManager::GetLayer(CanvasManager::Layer::TopMost));
    look("rounds");
    EXPECT_EQ(textAt("glasses/left"), "7");
    server.setRow(me(), "currencies", "100", {{"amount", 0}});
    send("Heartbeat");
    look("time", 2);
    EXPECT_THAT(textAt("glasses/left"), testing::StartsWith("1"));
    EXPECT_THAT(textAt("glassesTime/left"), testing::StartsWith("1"));
    look("none", 20);
    for (const char* path : {"glasses/left", "glassesTime/left"})
        EXPECT_EQ(textAt(path), StringLocalized("card_glasses_buy").value().string());
}

TEST_F(CardsJourney, BannersPlayAndGoByThemselves) {
    begin("settled");
    Object& panel =
        *Helpers::CreateSceneObject("dev/cardBanners", CanvasManager::GetLayer(CanvasManager::Layer::TopMost));
    for (const char* banner : {"Burst", "Fourth full", "Full in story", "Bonus 1", "Bonus 4"}) {
        tapText(banner);
        film(banner, 1.6, 1);
        EXPECT_EQ(panel.child("stage/card")->childCount(), 1u) << banner;
        run(4.5);
        EXPECT_EQ(panel.child("stage/card")->childCount(), 0u) << banner;
    }
    tapText("Score");
    film("score", 1.5, 1);
    look("scored", 3);
    EXPECT_TRUE(shows("690"));
    tapText("Arrow");
    film("arrow", 0.2, 1);
}
}  // namespace
