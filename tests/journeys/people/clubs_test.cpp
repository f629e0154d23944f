#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/input/reach.hpp"
#include "engine/ui/selectable.hpp"
#include "features/clubs/card/shared_bingo_card_club.hpp"
#include "features/clubs/card/shared_club_daub_log.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/pools/mono_pooler.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "fx/decor/pops.hpp"
#include "net/commands/connection.hpp"
#include "net/pipeline/server_request.hpp"
#include "room/balls/bingo_ball.hpp"
#include "tests/journeys/support/journey.hpp"

namespace {
struct ClubsJourney : Journey {
    int cells(std::string_view status) {
        int count = 0;
        for (auto& [key, cell] : server.rows(me(), "club_card_cells")) count += cell["status"].text() == status;
        return count;
    }
    void beginBeforeTheLesson() {
        begin({.player = "settled",
               .rows = R"({"tutorials": {"tutorialClubUnlockProgression": {"key_name": "tutorialClubUnlockProgression",
                                                                            "seen": 1}, "firstClubBall": null}})"});
    }
    // As if others had called all that is still open.
    void fillCard() {
        for (auto& [key, cell] : server.rows(me(), "club_card_cells"))
            if (cell["status"].text() == "Open")
                server.setRow(me(), "club_card_cells", key, {{"status", "Daubed"}, {"daubed_by", "900031"}});
    }
    auto shownDaubs() {
        auto cells = Scene::current().findComponent<SharedBingoCardClub>()->cells();
        return std::ranges::count_if(cells, [](auto* view) { return view->cell()->daubed(); });
    }
    // Enters the club's room and sees all that others have called.
    void enterClub() {
        tap("knobs/club");
        waitFor([&] { return ModalClubView::Open() && ModalClubView::Open()->introAnimationDone(); });
        run(1);
        waitFor([] { return !Scene::current().findComponent<SharedClubDaubLog>(); }, 60);
    }
    void hold(std::string_view button) {
        Vec2 point = Scene::current().find(button)->worldPosition();
        robot.finger(0, Touch::Phase::Began, point);
        run(1.2);
        robot.finger(0, Touch::Phase::Ended, point);
    }
    bool mayCall() {
        return waitFor([&] { return shows("button_call_ball"); }, 20) && waitFor([&] { return rested(); }, 20);
    }
    bool rested() {
        Object* button = Scene::current().find("callAndHold");
        return button && button->get<Selectable>()->interactable();
    }
    size_t calls() { return server.commands("ClubBallCall").size(); }
};
}  // namespace

TEST_F(ClubsJourney, WhoFurnishesRoomsIsToldOfBoxesOnceADay) {
    begin("settled");
    run(1);  // the season of the rooms begins
    EXPECT_EQ(send("CraftingUnlock", {{"craftingRecipeId", 1001}})["code"], Value(1));
    enterClub();
    look("boxes");
    tap("sharedSupplyBoxPromoClub");
    look("what they are");
    restart(hour);
    enterClub();
    EXPECT_FALSE(Scene::current().find("sharedSupplyBoxPromoClub"));
}

TEST_F(ClubsJourney, ACardIsCalledFullAndWinsAKeepsake) {
    begin({.player = "settled", .rows = R"({"users": {"": {"alliance": 0}}})"});
    look("without a club");
    EXPECT_EQ(send("AlliancesJoin", {{"allianceId", 9004}})["code"], Value(1));
    look("lobby");
    EXPECT_EQ(Reach::objectsAt("daub2/StateReady").size(), 1u);
    EXPECT_TRUE(Reach::objectsAt("daub3/StateReady").empty()) << "only what waits is drawn";
    EXPECT_EQ(textAt("toCall/count"), "24") << "as many balls as he has";
    enterClub();
    EXPECT_EQ(cells("Confirmed"), 10) << "two daubs had waited";
    look("hub");

    server.loseNextReply("ClubBallCall");
    tap("callAndHold");
    ASSERT_TRUE(mayCall());
    EXPECT_EQ(storedAmount(13), 23);

    server.forgetCommands();
    server.refuseNext("ClubBallCall");
    hold("callAndHold");
    dismiss("game_error");
    ASSERT_TRUE(mayCall());
    run(3);
    EXPECT_EQ(calls(), 1u) << "a refusal ends what would go on by itself";

    hold("callAndHold");
    waitFor([&] { return calls() == 4; }, 30);
    look("calling on and on");
    server.delayNextReply("ClubBallCall", 5);
    waitFor([&] { return calls() == 5; }, 30);
    tap("stop");
    EXPECT_FALSE(shows("club_stop")) << "his tap was heard";
    EXPECT_TRUE(Reach::answers(*Scene::current().find("buttons/close"))) << "nor need he wait for that ball";
    ASSERT_TRUE(mayCall());
    run(3);
    EXPECT_EQ(storedAmount(13), 23 - static_cast<int64_t>(calls()) + 1);

    hold("callAndHold");
    run(1);
    size_t called = calls();
    ModalMessage::Make(StringLocalized("join_rules_details"));
    run(15);
    EXPECT_LE(calls(), called + 1) << "nobody sees his card";
    tapText("okay");
    ASSERT_TRUE(mayCall());

    int64_t before = storedAmount(13);
    tap("plus");
    cutConnection();
    tap("callAndHold");
    run(2);
    restoreConnection();
    ASSERT_TRUE(mayCall());
    EXPECT_EQ(storedAmount(13), before - 5);

    server.forgetCommands();
    server.delayNextReply("ClubCardConfirm", 4);
    hold("callAndHold");
    ASSERT_TRUE(waitFor([&] { return !server.commands("ClubCardConfirm").empty(); }, 30));
    tap("stop");
    ASSERT_TRUE(mayCall());
    EXPECT_TRUE(Reach::answers(*Scene::current().find("buttons/close"))) << "he has seen these five";

    server.setRow(me(), "currencies", "13", {{"amount", 4}});
    send("Heartbeat");
    tap("callAndHold");
    EXPECT_TRUE(waitFor([&] { return shows("button_watch_ad"); }, 20)) << "of five he calls the four that he has";
    server.setRow(me(), "currencies", "13", {{"amount", 10}});
    tap("refresh");
    ASSERT_TRUE(mayCall());

    tap("plus");
    tap("plus");
    hold("callAndHold");
    look("all at once");
    tapText("button_no");
    run(2);
    EXPECT_EQ(server.commands("ClubBallBulkCallWithBet").size(), 2u) << "he did not want to spend them all";
    look("after all");

    fillCard();
    tap("refresh");
    server.refuseNext("ClubCallBingo");
    tap("bingo");
    waitFor([&] { return shows("club_bingo_error"); });
    tapText("okay");
    look("full");
    EXPECT_EQ(Game::Me()->getInt("first_session"), stored("users")["first_session"].integer())
        << "his own row is whole";
    server.delayNextReply("ClubCallBingo", 1.5);
    tap("bingo");
    run(1);
    EXPECT_TRUE(WaitingVeil::isUp()) << "his keepsake is on its way";
    run(1.5);
    back();
    EXPECT_TRUE(ModalClubView::IsClubOpen()) << "not before the keepsake has landed";
    ASSERT_TRUE(mayCall());
    EXPECT_EQ(server.rows(me(), "club_collection_items").size(), 1u);
    EXPECT_EQ(cells("Open"), 24);
    look("new card");

    server.setRow(me(), "currencies", "13", {{"amount", 0}});
    tap("refresh");
    run(2);
    look("no balls");
    server.delayNextReply("VideoAdsWatched", 2);
    tap("watch");
    EXPECT_TRUE(waitFor([&] { return storedAmount(13) == 3; })) << "the film is over";
    run(1);
    EXPECT_FALSE(shows("button_call_ball")) << "they are still on their way";
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    tapText("button_collect");
    ASSERT_TRUE(mayCall());
    look("balls for a film");

    fillCard();
    tap("refresh");
    ASSERT_TRUE(mayCall());
    server.setRow(me(), "users", "", {{"alliance", 0}});
    tap("bingo");
    EXPECT_TRUE(waitFor([] { return !ModalClubView::IsClubOpen(); })) << "he is in no club any more";
}

TEST_F(ClubsJourney, AFullCardMayWaitForTheNextWeek) {
    pass(4 * day - 10.5 * hour);  // half an hour before the week is over
    begin("settled");
    enterClub();
    fillCard();
    tap("refresh");
    tap("bingo");
    look("too late");
    tapText("button_no");
    run(2);
    EXPECT_TRUE(server.commands("ClubCallBingo").empty());
    server.delayNextReply("ClubCallBingo", 5);
    tap("bingo");
    tapText("button_yes");
    EXPECT_TRUE(waitFor([&] { return !server.commands("ClubCallBingo").empty(); }));
    restart(minute);
    EXPECT_TRUE(waitFor([&] { return shows("season_left_behind"); })) << "he has not seen his keepsake";
    look("keepsake");
}

TEST_F(ClubsJourney, TheFirstLessonWaitsUntilThereIsSomethingToCall) {
    beginBeforeTheLesson();
    send("ClubCollection", {});
    fillCard();
    send("ClubCardConfirm");
    tap("knobs/club");
    waitFor([&] { return shows("club_bingo"); }, 20);
    look("bingo", 2);
    EXPECT_FALSE(shows("lesson_club_ball"));
    tap("bingo");
    EXPECT_TRUE(waitFor([&] { return shows("lesson_club_ball"); }, 30));
    look("a number");
    followTutorial();
    EXPECT_EQ(calls(), 1u);
}

TEST_F(ClubsJourney, WhoseCardIsFilledDuringTheLessonHasItWithTheNextCard) {
    beginBeforeTheLesson();
    tap("knobs/club");
    waitFor([&] { return shows("lesson_club_ball"); }, 30);
    fillCard();
    Server::Heartbeat();
    waitFor([&] { return shows("club_bingo") && !shows("lesson_club_ball"); }, 30);
    tap("bingo");
    waitFor([&] { return shows("lesson_club_ball"); }, 30);
    followTutorial();
    EXPECT_EQ(calls(), 1u);
}

TEST_F(ClubsJourney, AWeekThatTurnsDuringTheLessonBeginsNoSecondOne) {
    beginBeforeTheLesson();
    tap("knobs/club");
    waitFor([&] { return shows("lesson_club_ball"); }, 30);
    pass(8 * day);
    run(3);
    EXPECT_EQ(Zolvane::Tutorial::Tutorial::Running().size(), 1u);
    followTutorial();
    EXPECT_EQ(calls(), 1u);
}

TEST_F(ClubsJourney, WhatOneCallsDaubsTheOthersCard) {
    auto& ann = begin("settled");
    auto& bob = begin("settled");
    enterClub();
    int seen = cells("Confirmed"), open = cells("Open");
    playOn(ann);
    enterClub();
    for (int i = 0; i < 3; ++i) {
        server.loseNextReply("ClubBallBulkCallWithBet");
        if (i == 0) tap("plus");
        tap("callAndHold");
        ASSERT_TRUE(mayCall());
    }
    EXPECT_EQ(storedAmount(13), 24 - 15);

    playOn(bob);
    int daubed = cells("Daubed");
    EXPECT_GT(daubed, 0);
    EXPECT_EQ(cells("Open"), open - daubed);
    tap("refresh");
    waitFor([&] { return cells("Confirmed") == seen + daubed; });
    look("daubed by a friend");
    EXPECT_EQ(storedAmount(13), 24) << "for nothing";
}

TEST_F(ClubsJourney, WhoCallsAsOthersFillHisCardFindsItFull) {
    for (bool several : {false, true}) {
        begin("settled");
        enterClub();
        if (several) tap("plus");
        fillCard();
        tap("callAndHold");
        run(1);
        EXPECT_FALSE(dialog<ModalMessage>()) << "nothing went wrong";
        waitFor([&] { return cells("Daubed") == 0; });
        run(1);
        tap("bingo");
    }
}

TEST_F(ClubsJourney, HisNewBallsAreCountedWhileTheRestIsOnItsWay) {
    begin("settled");
    server.setRow(me(), "currencies", "13", {{"amount", 7}});
    send("Heartbeat");
    server.setDelay(5);
    tap("knobs/club");
    run(2);
    EXPECT_EQ(textAt("cardArea/balls"), "7");
    server.setDelay(0);
    tap("buttonMembers");
    run(1);
    int32_t most = (*Game::Me()->alliance())["members"]->sort("called").back()->getInt("called");
    EXPECT_GT(most, 0);
    EXPECT_TRUE(shows(StringLocalized("club_member_balls", {most}).value())) << "and so are those of the others";
}

TEST_F(ClubsJourney, WhoCallsAsHeEntersOnASlowLineWaitsForNothingElse) {
    begin("settled");
    server.setDelay(4);
    tap("knobs/club");
    waitFor([&] { return shows("club_has_called"); }, 20);
    EXPECT_TRUE(ServerRequest::IsAsked("ClubCardConfirm"));
    tap("callAndHold");
    run(0.5);
    EXPECT_EQ(calls(), 1u);
    ASSERT_TRUE(mayCall());
    EXPECT_EQ(cells("Daubed"), 0);
}

// One before the game tells the server that he has seen the others, and one before that arrives.
TEST_F(ClubsJourney, WhatOthersCallIsShownOnceOnASlowLine) {
    begin("settled");
    enterClub();
    std::vector<Text> open;
    for (auto& [key, cell] : server.rows(me(), "club_card_cells"))
        if (cell["status"].text() == "Open") open.push_back(key);
    auto call = [&](const Text& cell) {
        server.setRow(me(), "club_card_cells", cell.view(), {{"status", "Daubed"}, {"daubed_by", "900031"}});
    };
    auto before = shownDaubs();
    server.forgetCommands();
    server.delayNextPost("ClubCardConfirm", 6);
    call(open[0]);
    send("Heartbeat");
    run(1);
    EXPECT_EQ(shownDaubs(), before + 1);
    call(open[1]);
    tap("help");
    tapText("okay");
    run(8);
    EXPECT_EQ(server.commands("ClubCardConfirm").size(), 1u);
    EXPECT_EQ(cells("Daubed"), 0);
    EXPECT_EQ(shownDaubs(), before + 2);
}

TEST_F(ClubsJourney, AFullCardThatHisOtherDeviceHasClaimedGivesWayToTheNext) {
    begin("settled");
    enterClub();
    fillCard();
    send("Heartbeat");
    waitFor([&] { return shows("club_bingo"); });
    EXPECT_EQ(send("ClubCallBingo")["code"], Value(1));
    run(1);
    look("the next card");
    EXPECT_FALSE(shows("club_bingo"));
    EXPECT_EQ(shownDaubs(), 1) << "the middle";
}

TEST_F(ClubsJourney, WhatOthersCallUnderADialogIsShownWhenItCloses) {
    begin("settled");
    enterClub();
    ModalMessage::Make(StringLocalized("join_rules_details"));
    run(1);
    fillCard();
    send("Heartbeat");
    run(2);
    EXPECT_GT(cells("Daubed"), 0) << "he does not see them yet";
    tapText("okay");
    run(3);
    EXPECT_EQ(cells("Daubed"), 0);
    tap("bingo");
}

TEST_F(ClubsJourney, NoStarsFlyOverWhatHeOpensWhileABallIsOnItsWay) {
    auto starsFly = [&] {
        return robot.waitFor([] { return Scene::current().findComponent<SharedStarParticle>() != nullptr; }, 8);
    };
    begin("settled");
    tap("knobs/club");
    waitFor([&] { return shows("club_has_called"); });
    EXPECT_TRUE(starsFly());
    tap("buttonMembers");
    run(0.5);
    EXPECT_FALSE(starsFly());
}

TEST_F(ClubsJourney, WhoComesBackAfterHoursSeesWhoHasCalled) {
    begin("settled");
    enterClub();
    back();
    waitFor([] { return !ModalClubView::IsClubOpen(); });
    pass(8 * hour);
    tap("knobs/club");
    EXPECT_TRUE(waitFor([&] { return shows("club_has_called"); }, 10));
}

TEST_F(ClubsJourney, WhatOthersHaveCalledForAFullCardIsNotThrownOntoTheNext) {
    begin("settled");
    fillCard();
    tap("knobs/club");
    waitFor([&] { return shows("club_has_called"); });
    tap("callAndHold");  // he is not one to look on
    tap("bingo");
    ASSERT_TRUE(mayCall());
    EXPECT_FALSE(shows("club_has_called"));
}

TEST_F(ClubsJourney, WhatHisOwnCallsHaveShownIsNotThrownAgain) {
    begin("settled");
    int others = 10;
    for (auto& [key, cell] : server.rows(me(), "club_card_cells"))
        if (cell["status"].text() == "Open" && others-- > 0)
            server.setRow(me(), "club_card_cells", key, {{"status", "Daubed"}, {"daubed_by", "900031"}});
    tap("knobs/club");
    waitFor([&] { return shows("club_has_called"); });
    tap("plus");
    tap("callAndHold");
    ASSERT_TRUE(mayCall());
    run(3);
    EXPECT_FALSE(shows("club_has_called")) << "their numbers are marked by now";
}

TEST_F(ClubsJourney, ARoomLeftInTheMiddleOfACall) {
    begin("settled");
    tap("knobs/club");
    waitFor([&] { return shows("club_has_called"); });
    back();
    waitFor([] { return !ModalClubView::IsClubOpen(); });
    look("lobby");
    EXPECT_EQ(cells("Daubed"), 0) << "he has seen who called, or nearly";

    enterClub();
    tap("callAndHold");
    tap("buttons/close");
    run(0.2);
    EXPECT_EQ(Scene::current().find("room/calls")->get<CanvasGroup>()->alpha(), 0) << "the ball goes with him";
    waitFor([] { return !ModalClubView::IsClubOpen(); });
    EXPECT_EQ(storedAmount(13), 23);
    EXPECT_EQ(cells("Daubed"), 1);
    tap("knobs/club");
    waitFor([&] { return cells("Daubed") == 0; });
    run(1.5);
    EXPECT_FALSE(shows("club_has_called")) << "that was he himself";
    back();
    waitFor([] { return !ModalClubView::IsClubOpen(); });

    server.delayNextReply("ClubCollection", 4);
    tap("knobs/club");
    run(1.5);
    look("waiting for the server");
    robot.tapAt(Scene::current().find("turnIn")->worldPosition());
    run(1);
    EXPECT_FALSE(dialog<ModalMessage>()) << "nobody knows yet whether his collection is complete";
    back();
    EXPECT_TRUE(waitFor([] { return !ModalClubView::IsClubOpen(); })) << "he left as it answered";

    enterClub();
    EXPECT_LE(MonoPooler::PoolSize(BingoBall::equippedTemplate()), 1) << "visits leave nothing behind";
    std::string collection = textAt("collectionArea/ribbon/title");
    pass(4 * day);
    EXPECT_TRUE(waitFor([&] { return textAt("collectionArea/ribbon/title") != collection; })) << "a new week has begun";
    waitFor([] { return !Scene::current().findComponent<SharedClubDaubLog>(); }, 120);
    look("next week");
}

TEST_F(ClubsJourney, NeitherARefusalNorASlowLinePutsHimOutOfHisClub) {
    server.refuseNext("ClubCollection");
    begin({.player = "settled", .rows = R"({"users": {"": {"alliance": 9004}}})"});
    look("refused");
    server.refuseNext("ClubCollection");
    tap("knobs/club");
    dismiss("game_error");
    enterClub();
    server.delayNextReply("ClubCollection", 6);
    restart(minute);
    look("before the answer");
    EXPECT_TRUE(Scene::current().find("knobs/club/StateInClub"));
    tap("knobs/club");
    EXPECT_TRUE(waitFor([] { return ModalClubView::IsClubOpen(); }, 1));
}

TEST_F(ClubsJourney, AfterATunnelNothingWaitsForWhatWasAskedAgainAndAgain) {
    server.delayNextReply("ClubCollection", 4);
    begin("settled");
    cutConnection();
    run(3 * minute);
    server.forgetCommands();
    restoreConnection();
    run(20);
    EXPECT_EQ(server.commands("ClubCollection").size(), 1u);
}

TEST_F(ClubsJourney, ClubsWaitForALevel) {
    begin({.rows = R"({"users": {"": {"level": 3}}})"});
    tap("knobs/club");
    run(0.5);
    look("locked", 0);
    EXPECT_TRUE(MonoModal::OpenModals().empty());
    Helpers::OpenClub();  // as the news lead there
    look("from a link");
    EXPECT_TRUE(dialog<ModalMessage>() && shows("7"));
    back();
    server.setRow(me(), "users", "", {{"level", 7}});
    send("EmptyRequest", {});
    run(1);
    look("open");
}
