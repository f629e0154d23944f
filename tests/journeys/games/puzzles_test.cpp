#include "data/types/type_select.hpp"
#include "data/user/puzzle_pieces.hpp"
#include "engine/draw/raw_image.hpp"
#include "engine/input/reach.hpp"
#include "engine/platform/profile.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/puzzles/area/modal_puzzle_area.hpp"
#include "features/puzzles/book/modal_puzzle_book.hpp"
#include "features/puzzles/book/shared_puzzle_group_member.hpp"
#include "features/puzzles/panel/puzzle_mask.hpp"
#include "features/puzzles/panel/shared_puzzle.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "lobby/postgame/tally/post_game_modal.hpp"
#include "tests/journeys/support/round_journey.hpp"
#include "tests/support/travelling_content.hpp"

// The journeys begin in the week of the sixth puzzle, the last of its group.
class PuzzlesJourney : public RoundJourney {
protected:
    static constexpr int pieces = 15, tokens = 27;
    static constexpr int64_t paysForPuzzle = 1000, paysForGroup = 6000;

    PuzzlePieces found(const char* puzzle = "6") { return PuzzlePieces(stored("puzzles", puzzle)["progress"].text()); }
    void giveRow(const char* rowSet, int id, Map columns) {
        columns.set("type", id);
        server.setRow(me(), rowSet, std::to_string(id), columns);
    }
    // So many are missing, as many are in hand.
    void beginWithout(int missing, int inHand, std::function<void()> prepare = {}) {
        begin({.player = "settled", .prepare = std::move(prepare)});
        send("PuzzlesCurrentInfo");
        std::string progress;
        for (size_t i = 0; i < PuzzlePieces::total - static_cast<size_t>(missing); ++i)
            progress += std::to_string(PuzzlePieces::cells()[i].code()) + "_";
        giveRow("puzzles", 6, {{"progress", progress}});
        giveRow("currencies", pieces, {{"amount", inHand}});
    }
    void openPuzzle() {
        tap("puzzles");
        waitFor([&] { return dialog<ModalPuzzleArea>() && Scene::current().findComponent<SharedPuzzle>(); });
    }
};

TEST_F(PuzzlesJourney, PiecesOfARoundFillThePuzzleInTheLobby) {
    begin("settled");
    server.delayNextReply("PuzzlesCurrentInfo", 8);
    restart();
    tap("puzzles");
    look("on its way");
    EXPECT_EQ(textAt("panel/banner/title"), StringLocalized("feature_puzzles").value().view());
    waitFor([] { return Scene::current().findComponent<SharedPuzzle>(); });
    look("empty");
    back();
    arriveAfterRound({.cards = 4, .prizes = true});
    skipToNextRound();
    int64_t won = storedAmount(pieces);
    EXPECT_GT(won, 0);
    backToLobby();
    waitFor([&] { return storedAmount(pieces) == 0; });
    EXPECT_EQ(found().count(), won);
    look("lobby", 3);
    openPuzzle();
    look("begun");
    EXPECT_TRUE(textAt("count/amount").starts_with(std::to_string(won) + " "));
    back();

    // So do pieces that come while he is in the lobby, also when the server does not take them at once.
    run(1);
    server.refuseNext("PuzzlesMultiConvert");
    giveRow("currencies", pieces, {{"amount", 3}});
    send("EmptyRequest");
    waitFor([] { return Scene::current().findComponent<SharedPuzzle>(); });
    waitFor([] { return !Scene::current().findComponent<SharedPuzzle>(); });
    giveRow("currencies", pieces, {{"amount", 4}});
    server.delayNextReply("PuzzlesMultiConvert", 5);
    send("EmptyRequest");
    waitFor([&] { return storedAmount(pieces) == 0; });
    run(2);
    auto panel = [] { return Scene::current().findComponent<SharedPuzzle>()->object().worldRect(); };
    EXPECT_GE(panel().x, PlatformProfile::current().width) << "it covers the shelf only when they come";
    waitFor([&] { return panel().endX() < PlatformProfile::current().width; });
    robot.tapAt(Reach::objectsAt("salesPlace/sales")[0]->worldRect().centre());
    film("arriving", 2, 4);
    EXPECT_FALSE(dialog()) << "who taps on his puzzle does not mean the offers below it";
    EXPECT_EQ(found().count(), won + 4);
    waitFor([] { return !Scene::current().findComponent<SharedPuzzle>(); });

    giveRow("currencies", pieces, {{"amount", 1}});
    send("EmptyRequest");
    waitFor([] { return Scene::current().findComponent<SharedPuzzle>(); });
    tap("openMenu");
    run(1);
    EXPECT_TRUE(Scene::current().findComponent<SharedPuzzle>());
    EXPECT_TRUE(Reach::answers(*Reach::objectsAt("tiles/league")[0])) << "the menu lies above his puzzle";
}

TEST_F(PuzzlesJourney, AFinishedPuzzleAndItsGroupPayOnce) {
    beginWithout(2, 5);
    for (int id : {4, 5}) giveRow("puzzles_completed", id, {{"count", 1}, {"claimed", 1}});
    restart();
    EXPECT_TRUE(found().complete());
    EXPECT_EQ(storedAmount(pieces), 3);
    look("lobby with a badge");

    openPuzzle();
    look("finished");
    tap("puzzleBook");
    waitFor([&] { return dialog<ModalPuzzleBook>(); });
    look("book before the claim");
    EXPECT_FALSE(textAt("right/lower/sharedPuzzleGroupMember/title").empty()) << "a page with a prize has no gap";
    back();
    run(1);
    int64_t before = storedAmount(tokens);
    server.refuseNext("PuzzlesClaimReward");
    tap("claim");
    dismiss();
    EXPECT_EQ(storedAmount(tokens), before);
    server.loseNextReply("PuzzlesClaimReward");
    tap("claim");
    waitFor([&] { return storedAmount(tokens) == before + paysForPuzzle; });
    waitFor([&] { return !shows("button_collect"); });
    EXPECT_FALSE(shows("puzzle_claimed")) << "the picture is still on its way";
    EXPECT_FALSE(Scene::current().find("panel/close")->get<Button>()->answers())
        << "nobody may leave before it is there";
    back();
    film("into the book", 3, 6);
    EXPECT_TRUE(shows("puzzle_claimed"));
    EXPECT_TRUE(dialog<ModalPuzzleArea>());
    look("claimed");
    EXPECT_NE(send("PuzzlesClaimReward", {{"puzzleType", 6}})["code"], Value(1));

    tap("puzzleBook");
    waitFor([&] { return dialog<ModalPuzzleBook>(); });
    look("book");
    server.refuseNext("ClaimPuzzleGroupRewardNew");
    tap("right/StateClaim/claim");
    dismiss();
    tap("right/StateClaim/claim");
    waitFor([&] { return storedAmount(tokens) == before + paysForPuzzle + paysForGroup; });
    run(3);
    back();  // takes what he was given
    waitFor([&] { return dialog<ModalPuzzleBook>(); });
    look("group claimed");
    EXPECT_NE(send("ClaimPuzzleGroupRewardNew", {{"groupId", 2}})["code"], Value(1));
    EXPECT_EQ(storedAmount(tokens), before + paysForPuzzle + paysForGroup);

    tap("right/upper/sharedPuzzleGroupMember");
    waitFor([&] { return dialog<ModalEnlargedPuzzle>(); });
    look("large");
    back();
    run(0.5);
    Vec2 arrow = Reach::objectsAt("book/further").at(0)->worldRect().centre();
    for (int often = 0; often < 5; ++often) robot.tapAt(arrow), run(0.4);
    look("last pages");
    EXPECT_TRUE(dialog<ModalPuzzleBook>() && Reach::objectsAt("book/further").empty())
        << "who leafs one page too far does not close it";
}

TEST_F(PuzzlesJourney, WhatAnotherDeviceHasClaimedIsNotOfferedAnyMore) {
    beginWithout(1, 1);
    send("PuzzlesMultiConvert", {{"puzzlePieceNum", 1}});
    openPuzzle();
    giveRow("puzzles", 6, {{"claimed", 1}});
    tap("claim");
    run(1);
    EXPECT_FALSE(shows("mission_claim_fail") || shows("button_collect"));
    back();

    for (int id : {4, 5, 6}) giveRow("puzzles_completed", id, {{"count", 1}, {"claimed", 1}});
    send("EmptyRequest");
    ModalPuzzleBook::Make();
    waitFor([&] { return dialog<ModalPuzzleBook>(); });
    giveRow("puzzle_groups", 2, {{"id", 2}, {"claimed", 1}});
    tap("right/StateClaim/claim");
    run(1);
    EXPECT_FALSE(shows("button_collect"));
}

TEST_F(PuzzlesJourney, TheBookOpensAtAFinishedPicture) {
    begin("settled");
    const PuzzlePage last = PuzzlePage::all().back();
    giveRow("puzzles_completed", last.puzzles.front()->id(), {{"count", 1}});
    send("EmptyRequest");
    ModalPuzzleBook::Make();
    waitFor([&] { return dialog<ModalPuzzleBook>(); });
    look("his only picture");
    EXPECT_TRUE(shows(last.puzzles.front()->getString("name")));
}

TEST_F(PuzzlesJourney, TheBookOpensWhereAPrizeWaits) {
    begin("settled");
    TypeRowPtr last = PuzzlePage::all().back().group;
    for (TypeRow& puzzle : TypeSelect::Select("puzzles"))
        if (puzzle.getInt("group_id") == last->id()) giveRow("puzzles_completed", puzzle.id(), {{"count", 1}});
    send("EmptyRequest");
    ModalPuzzleBook::Make();
    waitFor([&] { return dialog<ModalPuzzleBook>(); });
    look("last pages");

    // The line is slow: he leaves, comes back and taps once more.
    server.delayNextReply("ClaimPuzzleGroupRewardNew", 4);
    tapText("button_collect");
    back();
    waitFor([&] { return !dialog(); });
    ModalPuzzleBook::Make();
    waitFor([&] { return dialog<ModalPuzzleBook>(); });
    run(1);
    robot.tap("StateClaim/claim", 0);
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    waitFor([&] { return dialog<ModalPuzzleBook>(); });
    EXPECT_EQ(server.commands("ClaimPuzzleGroupRewardNew").size(), 1u);
    EXPECT_FALSE(shows("button_collect"));
}

TEST_F(PuzzlesJourney, ABegunPuzzleStaysUntilItIsFinishedAndThenMakesWay) {
    beginWithout(3, 0);
    restart();
    openPuzzle();
    look("begun");
    pass(13 * day);
    run(10);
    look("two weeks later");
    EXPECT_TRUE(textAt("count/amount").starts_with("17 "));
    EXPECT_TRUE(shows("puzzle_stays"));
    giveRow("currencies", pieces, {{"amount", 3}});
    restart();
    EXPECT_TRUE(found().complete());

    // It waits for him, and then makes way.
    restart(day);
    openPuzzle();
    Value round = send("BingoGameBegin", {{"bingoRoom", 1}, {"cardAmount", 2}});
    EXPECT_EQ(Json::write(round["chosenPuzzlePieces"]), "[1,1]") << "for the next one";
    send("BingoGameQuit");
    giveRow("currencies", pieces, {{"amount", 2}});
    server.delayNextReply("PuzzlesCurrentInfo", 6);
    tap("claim");
    waitFor([&] { return stored("puzzles", "8")["level"] == Value(1); });
    look("the next one comes", 1.5);
    EXPECT_TRUE(shows("daily_reset")) << "and not in some days";
    waitFor([&] { return !shows("daily_reset"); });
    look("claimed", 2);
    EXPECT_EQ(stored("puzzles", "6")["claimed"], Value(1));
    EXPECT_EQ(storedAmount(pieces), 2) << "they don't fly over the dialog";
    back();
    waitFor([&] { return found("8").count() == 2; });
}

TEST_F(PuzzlesJourney, WhoNeverClaimsAPuzzleGetsItsPrizeAndTheNextOneAllTheSame) {
    beginWithout(1, 3);
    restart(6 * day);
    EXPECT_TRUE(found().complete());
    for (int other = 1; other <= 5; ++other) giveRow("puzzles_completed", other, {{"count", 1}, {"claimed", 1}});
    restart(day);
    EXPECT_EQ(stored("puzzles", "6")["claimed"], Value(0));
    int64_t before = storedAmount(tokens);
    restart(7 * day);  // as who comes once a week, on the day after a new one has begun
    EXPECT_EQ(stored("puzzles_completed", "6")["claimed"], Value(1));
    EXPECT_EQ(send("SeasonRewardsClaim")["code"], Value(1));
    EXPECT_EQ(storedAmount(tokens), before + paysForPuzzle + paysForGroup);
    EXPECT_TRUE(waitFor([&] { return found("8").count() == 2; }));
}

TEST_F(PuzzlesJourney, PiecesLeftOverFillTheNextPuzzleAsItComesIntoTheOpenLobby) {
    beginWithout(0, 3);
    giveRow("puzzles", 6, {{"completed", 1}, {"claimed", 1}});
    send("EmptyRequest");
    run(3);
    EXPECT_EQ(storedAmount(pieces), 3);
    double lastMoments = stored("puzzles", "6")["end_time"].number() - 15;
    server.setTime(lastMoments);
    device().catchUp(lastMoments);
    EXPECT_TRUE(waitFor([&] { return storedAmount(pieces) == 0; }, minute));
    EXPECT_EQ(found("7").count(), 3);
}

TEST_F(PuzzlesJourney, TheLastPieceFinishesItsPuzzleAlsoWhenItIsMetAWeekLater) {
    beginWithout(1, 1);
    restart(6 * day);
    EXPECT_TRUE(found().complete());
    openPuzzle();
    look("finished");
    EXPECT_TRUE(shows("button_collect") && shows("puzzle_complete"));
}

TEST_F(PuzzlesJourney, AnOpenPuzzleSeesItsLastPieceArrive) {
    beginWithout(1, 0);
    openPuzzle();
    giveRow("puzzles", 6, {{"completed", 1}, {"progress", "0_1_2_3_4_10_11_12_13_14_20_21_22_23_24_30_31_32_33_34"}});
    send("EmptyRequest");
    look("complete", 1);
    EXPECT_TRUE(shows("button_collect") && shows("puzzle_complete"));
}

TEST_F(PuzzlesJourney, TheSheetAfterARoundLeadsToAFinishedPuzzle) {
    beginWithout(1, 1);
    restart();
    ModalProgressionPostGame::Make();
    look("sheet", 1.5);
    tap("claimer/StateClaimPuzzle");
    waitFor([&] { return dialog<ModalPuzzleArea>(); }, 20);
    look("from the sheet");
    EXPECT_TRUE(shows("puzzle_complete"));
}

TEST_F(PuzzlesJourney, NobodyPlacesPiecesThatHeHasNot) {
    beginWithout(20, 0);
    openSettings();  // else the lobby places them by itself
    EXPECT_EQ(send("PuzzlesMultiConvert", {{"puzzlePieceNum", 20}})["code"], Value(-4));
    for (int64_t count : {-1, 0}) {
        giveRow("currencies", pieces, {{"amount", 2}});
        EXPECT_EQ(send("PuzzlesMultiConvert", {{"puzzlePieceNum", count}})["code"], Value(-4));
    }
    EXPECT_EQ(send("PuzzlesMultiConvert", {{"puzzlePieceNum", 20}})["pieceList"].ifList()->size(), 3u);
    EXPECT_EQ(found().count(), 2);
    for (int id : {6, 5, 99}) EXPECT_NE(send("PuzzlesClaimReward", {{"puzzleType", id}})["code"], Value(1));
    for (int id : {2, 99}) EXPECT_NE(send("ClaimPuzzleGroupRewardNew", {{"groupId", id}})["code"], Value(1));
}

TEST_F(PuzzlesJourney, OneThatIsNotInTheTablesAnyMoreKeepsNoOtherAway) {
    begin("settled");
    giveRow("puzzles", 98, {{"progress", "1_2"}});
    EXPECT_EQ(send("PuzzlesCurrentInfo")["type"], Value(6));
    giveRow("puzzles", 99, {{"completed", 1}});
    EXPECT_EQ(send("PuzzlesCurrentInfo")["type"], Value(6));
}

TEST_F(PuzzlesJourney, AllPiecesTogetherLeaveNoGap) {
    begin("settled");
    PuzzlePieces all;
    for (PuzzlePieces::Cell piece : PuzzlePieces::cells()) all.add(piece);
    std::shared_ptr<Texture> mask = PuzzleMask::make(all);
    size_t gaps = 0;
    for (int y = 0; y < mask->height(); ++y)
        for (int x = 0; x < mask->width(); ++x) gaps += mask->picture().at(x, y)[3] == 0;
    EXPECT_EQ(gaps, 0u);
}

TEST_F(PuzzlesJourney, InABrowserAPuzzleWaitsForTheOutlinesOfItsPieces) {
    TravellingContent* content = nullptr;
    beginWithout(1, 0, [&] { content = &TravellingContent::use("art/puzzle-masks.pix"); });
    send("EmptyRequest");
    openPuzzle();
    look("waiting");
    content->travels = false;
    look("there");
    const Picture& found = Scene::current().find("grid/found")->get<RawImage>()->texture()->picture();
    size_t shown = 0;
    for (size_t opacity = 3; opacity < found.bytes.size(); opacity += 4) shown += found.bytes[opacity] > 0;
    EXPECT_GT(shown, found.bytes.size() / 4 * 9 / 10);
}

TEST_F(PuzzlesJourney, ANewPuzzleComesIntoTheLobbyWithItsPicture) {
    TravellingContent* content = nullptr;
    beginWithout(20, 3, [&] { content = &TravellingContent::use("art/puzzle-masks.pix"); });
    send("EmptyRequest");
    waitFor([&] { return storedAmount(pieces) == 0; });
    run(3);
    const Rect panel = Scene::current().findComponent<SharedPuzzle>()->object().worldRect();
    EXPECT_GE(panel.x, PlatformProfile::current().width) << "it would cover the shelf, and show nothing";
    content->travels = false;
    run(1.5);
    look("arriving", 0);
    EXPECT_TRUE(waitFor([] { return !Scene::current().findComponent<SharedPuzzle>(); }));
}

TEST_F(PuzzlesJourney, WhoHasLeftBeforeTheLobbySeesHisPiecesArriveWhenHeComesBack) {
    beginWithout(20, 3);
    restartAndStay();
    EXPECT_TRUE(waitFor([] {
        return Scene::current().findComponent<SharedPuzzle>() && ModalScreenTransition::isAway();
    })) << "the curtain hides them, and takes longer for it";
    EXPECT_GE(Scene::current().findComponent<SharedPuzzle>()->object().worldRect().x, PlatformProfile::current().width)
        << "they fly behind it";
    EXPECT_EQ(storedAmount(pieces), 0);
}

TEST_F(PuzzlesJourney, WhoFindsTheLastPieceHasALookAtThePicture) {
    beginWithout(1, 0);
    giveRow("currencies", pieces, {{"amount", 1}});
    send("EmptyRequest");
    waitFor([&] { return shows(StringLocalized("progress_of", {20, 20}).value()); });
    run(2);
    EXPECT_TRUE(Scene::current().findComponent<SharedPuzzle>());
}

TEST_F(PuzzlesJourney, LongGroupsFillSeveralPagesAndTheLastHasTheReward) {
    begin("settled");
    for (TypeRow& puzzle : TypeSelect::Select("puzzles")) puzzle.set("group_id", puzzle.id() <= 9 ? 1 : 2);
    std::vector<size_t> counts;
    for (const PuzzlePage& page : PuzzlePage::all()) {
        counts.push_back(page.count());
        EXPECT_EQ(page.reward != nullptr, page.count() < PuzzlePage::most);
    }
    EXPECT_THAT(counts, testing::ElementsAre(4, 4, 1, 4, 4, 1, 0, 0, 0, 0));
}

TEST_F(PuzzlesJourney, PuzzlesAreLockedAtFirst) {
    begin();
    look("locked", 2);
    tap("puzzles");
    run(0.5);
    tap("openMenu");
    run(1);
    tap("tiles/puzzles");
    look("locked in the menu", 0.5);
    EXPECT_TRUE(textAt("opensLater/text").ends_with("6"));
    EXPECT_EQ(textAt("tiles/puzzles/StateLocked/star/level"), "6");
    EXPECT_EQ(textAt("tiles/bonusGames/StateLocked/star/level"), "3");
    EXPECT_FALSE(dialog<ModalPuzzleArea>());
    EXPECT_TRUE(server.commands("PuzzlesCurrentInfo").empty());
}

TEST_F(PuzzlesJourney, AClaimWhileTheNewWeekIsFetchedComesToItsEnd) {
    beginWithout(1, 1);
    send("PuzzlesMultiConvert", {{"puzzlePieceNum", 1}});
    double lastMoments = stored("puzzles", "6")["end_time"].number() - 15;
    server.setTime(lastMoments);
    device().catchUp(lastMoments);
    openPuzzle();
    int64_t before = storedAmount(tokens);
    server.forgetCommands();
    server.delayNextReply("PuzzlesCurrentInfo", 6);
    waitFor([&] { return !server.commands("PuzzlesCurrentInfo").empty(); }, 40);
    run(5);
    tap("claim");
    waitFor([&] { return stored("puzzles", "7")["level"] == Value(1); });
    run(5);
    look("next puzzle");
    EXPECT_EQ(storedAmount(tokens), before + paysForPuzzle);
    tap("puzzleBook");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalPuzzleBook>(); }));
}
