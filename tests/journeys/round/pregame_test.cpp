#include "base/text/format.hpp"
#include "engine/ui/button.hpp"
#include "tests/journeys/support/round_journey.hpp"
#include "tests/journeys/support/sight.hpp"

#include "base/value/json.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/room/bingo_information.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "display/tokens/chicklet_ml_token2.hpp"
#include "engine/draw/image.hpp"
#include "engine/files/files.hpp"
#include "engine/input/reach.hpp"
#include "engine/run/app_events.hpp"
#include "engine/scene/scene.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "features/clubs/members/modal_alliance_info.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/minigames/games/mono_minigame.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "features/progression/chapter/modal_progression_chapter_view.hpp"
#include "features/progression/chapter/shared_progression_book.hpp"
#include "features/progression/story/story.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/store/dialogs/modal_shop_item1.hpp"
#include "features/store/shop/modal_progression_shop.hpp"
#include "features/tutorial/animators/tutorial_animators.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "lobby/observers/main_observers.hpp"
#include "lobby/pregame/cards/shared_card_count_selector_v3.hpp"
#include "lobby/pregame/dialogs/modal_post_game_play_again.hpp"
#include "lobby/pregame/dialogs/modal_pre_game_premium_milestone2.hpp"
#include "lobby/pregame/dialogs/modal_progression_pre_game.hpp"
#include "lobby/pregame/tiles/chicklet_pre_game.hpp"
#include "net/pipeline/server_time.hpp"

namespace {
class PreGameJourney : public RoundJourney {
protected:
    static constexpr int tokenId = 27;
    static constexpr const char* inPaperSea = "room_paper_sea";

    static LiveOperation* runningEvent() { return LiveOps::FindItemByThread(2); }
    static bool there(const std::string& path) { return Scene::current().find(path) != nullptr; }
    static std::string tile(int light) { return "light" + std::to_string(light); }
    static bool locked(int light) { return there(tile(light) + "/StateLocked"); }
    static float fillAt(std::string_view path) { return Scene::current().find(path)->get<Image>()->fillAmount(); }
    static const BingoInformation& round() { return *Context::Get<BingoInformation>(); }
    static std::vector<int> lightsOffered() {
        std::vector<int> lights;
        for (auto* each : Scene::current().findComponents<ChickletPreGame>())
            lights.push_back(each->roomSettings()->boostLevel());
        return lights;
    }
    std::string price(int light) {
        return textAt(tile(light) + "/StateUnlocked/playPlace/play/costPlace/cost/roomPrice(Clone)/amount");
    }
    static Text findsPicture(int light) {
        return Scene::current().find(tile(light) + "/StateUnlocked/payout")->getBelow<ChickletMLToken2>()->sprite();
    }
    // As a tutorial does it.
    static void call(Component& component, std::string_view name, const List& arguments = {}) {
        const Method* method = component.classInfo()->method(name);
        ASSERT_TRUE(method) << name;
        (*method)(&component, arguments);
    }
    static int tickedBookmarks() {
        auto bookmarks = Scene::current().find("bar/bookmarks")->children();
        return int(
            std::ranges::count_if(bookmarks, [](Object* each) { return each->child("reached")->scale().x > 0; }));
    }
};
}  // namespace

TEST_F(PreGameJourney, PricesFollowTheCardsAndOnlyOpenLightsArePlayed) {
    begin({.rows = R"({"users": {"": {"level": 3}}})"});
    openStory(1);
    look("two lights");
    EXPECT_TRUE(!locked(2) && locked(3) && locked(5));
    EXPECT_EQ(textAt("light3/StateLocked/opens"),
              Sight::withoutMarkup(StringLocalized("pregame_light_locked", {6}).value()));
    EXPECT_FALSE(there("autoPlay") || there("streak"));
    EXPECT_EQ(price(2), "600");
    tap("cards3");
    EXPECT_EQ(price(2), "900");
    tap("cards4");
    EXPECT_EQ(price(2), Sight::withoutMarkup(Format::grouped(1'200)));
    tap("cards3");

    tap("light1/StateUnlocked/extras/item");
    look("what ink is");
    back();
    tap("info");
    look("how it works");
    tap("okay");
    tap("close");
    run(1);
    Vec2 play = Scene::current().find("interaction/playPlace/play")->worldRect().centre();
    for (int tap = 0; tap < 3; ++tap) robot.tapAt(play), robot.run(0.35);
    EXPECT_TRUE(there("cards3/chosen")) << "other cards came up under a finger in a hurry";

    int64_t purse = storedAmount(tokenId);
    server.delayNextReply("BingoGameBegin", 3);
    tapLight(2);
    robot.tapAt(Scene::current().find("light1/StateUnlocked/playPlace")->worldRect().centre());
    back();
    EXPECT_TRUE(dialog<ModalProgressionPreGame>()) << "the round is ordered";
    film("the game waits", 1.5, 2);
    waitFor([] { return !WaitingVeil::isUp(); });
    robot.run(0.4);
    EXPECT_TRUE(there("gameWaits")) << "the screen lights up before the curtain";
    waitForPlay();
    EXPECT_EQ(server.commands("BingoGameBegin").size(), 1u);
    EXPECT_EQ(round().bingoRoomSettings()->id(), 2);
    EXPECT_EQ(round().cardAmount(), 3);
    EXPECT_EQ(storedAmount(tokenId), purse - 900);

    restart(minute);
    openStory(1);
    look("as he left it");
    EXPECT_TRUE(there("cards3/chosen") && there("light2/rim") && !there("light1/rim"));
    tapLight(1);
    EXPECT_TRUE(waitForPlay()) << "what the first round gave back lies below, where nobody can take it";
    look("played anew");
}

TEST_F(PreGameJourney, NobodyPaysForCardsThatHisGameDoesNotHave) {
    server.setDefinition("prefabs", 10401, {{"data", R"({"card_path": "room/cardOfNextYear"})"}});
    begin();
    int64_t purse = storedAmount(tokenId);
    tapText("pregame_classic_title");
    run(1);
    tapLight(1);
    EXPECT_TRUE(waitFor([&] { return shows("game_error"); }));
    expectError("cardOfNextYear");
    look("sorry");
    EXPECT_EQ(storedAmount(tokenId), purse);
}

TEST_F(PreGameJourney, APlainRoundTellsWhatItPaysInTheRoomAndAfterwards) {
    begin();
    tapText("pregame_classic_title");
    look("what it is for");
    tap("cards2");
    tapLight(1);
    waitForPlay();
    int64_t purse = storedAmount(tokenId);
    for (int column = 0; column < bingo::side; ++column)
        Context::Get<ActiveCards>()->bingoCards()[0]->cell(column, 0).requestDaub(BingoCardCell::Reason::PowerUpFree);
    look("bingo", 4);
    EXPECT_EQ(textAt("collected/amount"), "50");
    server.setRow(me(), "_round", "", {{"dealt", ServerTime::Now() - 120}});
    Context::Get<BingoEnder>()->finishGame();
    waitFor([&] { return shows("currency_tokens"); }, 30);
    look("brought", 2);
    EXPECT_TRUE(shows("+50"));
    EXPECT_EQ(storedAmount(tokenId), purse + 50);
    tapText("currency_tokens");
    look("what tokens are");
    tapText("okay");
    tap("wayOn/continue");
    waitFor([&] { return dialog<ModalPostGamePlayAgain>(); });
}

TEST_F(PreGameJourney, AStoryIsPlayedAgainOrOnOtherCards) {
    begin("settled");
    arriveAfterRound({.room = 21, .dialog = inPaperSea, .cards = 3, .rows = 0});
    skipToNextRound();
    look("play again");
    ASSERT_TRUE(dialog<ModalPostGamePlayAgainProgression>());
    EXPECT_EQ(lightsOffered(), std::vector{1});

    server.refuseNext("BingoGameBegin");
    tapLight(1);
    waitFor([&] { return dialog<ModalMessage>(); });
    back();
    Ref<BingoInformation> before = Context::Get<BingoInformation>();
    tapLight(1);
    waitFor([&] { return !before; });
    waitForPlay();
    EXPECT_EQ(round().cardAmount(), 3);
    EXPECT_EQ(round().bingoRoomSettings()->prefabsTypeRow(), Helpers::GetPrefabRow(inPaperSea));

    restart(minute);
    arriveAfterRound({.room = 21, .dialog = inPaperSea, .rows = 0});
    ModalPostGamePlayAgainProgression::forceNextRoom(2);
    skipToNextRound();
    EXPECT_EQ(lightsOffered(), std::vector{2});
    tap("changeCards");
    look("other cards", 2);
    ASSERT_TRUE(dialog<ModalProgressionPreGame>());
    EXPECT_EQ(Game::CurrentContext(), "contextBingo");
    back();
    waitForLobby();
}

TEST_F(PreGameJourney, TheClubShowsItsMembersOverTheNextCardsToo) {
    begin("rich");
    arriveAfterRound({.room = 21, .dialog = inPaperSea, .rows = 0});
    skipToNextRound();
    waitFor([&] { return dialog<ModalProgressionPreGame>(); });
    Helpers::OpenClub();  // as an invitation in the chat does
    run(3);
    tap("buttonMembers");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalAllianceInfo>(); }));
}

TEST_F(PreGameJourney, APlainRoundPaysTokensAndOffersTheNextLight) {
    begin("settled");
    server.delayNextReply("DailyTournamentInfo", 3);
    tap("round");
    run(1);
    EXPECT_FALSE(there("contest/mine")) << "neither place nor seal before the first round of the day";
    EXPECT_NE(textAt("contest/left/time"), "") << "its end is known before the answer";
    run(2);
    look("plain");
    EXPECT_EQ(textAt("contest/left/time"), "13h 59m");
    EXPECT_FALSE(there("contest/mine"));
    tap("wallet/tokens/body/plus");
    look("more tokens");
    back();
    back();

    int64_t purse = storedAmount(tokenId);
    arriveAfterRound({.room = 133, .dialog = "room_classic"});
    EXPECT_EQ(storedAmount(tokenId), purse - 1200 + 150);
    skipToNextRound();
    look("two lights");
    EXPECT_EQ(lightsOffered(), (std::vector{4, 3}));
    EXPECT_TRUE(there("autoPlay"));
    tap("changeCards");
    waitFor([&] { return dialog<ModalPreGame>(); });
    EXPECT_TRUE(waitFor([&] { return there("contest/mine/badge"); }));
    look("in the contest");
    tap("close");
    waitForLobby();
}

TEST_F(PreGameJourney, WhoKnowsTheShopFindsAnOfferBesideHisCards) {
    server.delayNextReply("SalePackagesGet", 15);  // he is quicker
    begin({.player = "settled", .rows = R"({"shop_items": {"12060": {"type": 12060, "buys": 1}}})"});
    openStory(3);
    look("cards and an offer");
    tap("offer");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalShopItem1>(); }, 20));
    look("offer");
    back();
    EXPECT_TRUE(waitFor([&] { return dialog<ModalProgressionPreGame>(); }));
}

TEST_F(PreGameJourney, AutoPlayIsSavedBeforeTheRoundAndDaubsFromMoonlightOn) {
    begin("settled");
    openStory(3);
    look("story");
    tap("autoPlay");
    look("explained");
    tap("wallet/tickets/body/plus");
    waitFor([&] { return dialog<ModalProgressionShop>(); });
    look("shop");
    EXPECT_FALSE(Reach::answers(*Scene::current().find("preGame/StatePlayBingo/autoPlay"))) << "the shop lies over it";
    back();
    EXPECT_TRUE(there("light4/autoPlace/auto") && there("light5/autoPlace/auto"));
    server.delayNextReply("BingoAutoPlayToggle", 4);
    for (int visit = 0; visit < 2; ++visit) {  // before the answer
        back();
        openStory(3);
    }
    run(4);
    EXPECT_EQ(stored("personal")["auto_play"], Value(1)) << "looking at the switch does not turn it";
    EXPECT_FALSE(shows("auto_play_explained")) << "he has switched it on long ago";
    tap("autoPlay");
    tap("autoPlay");
    tapLight(4);  // through what is explained once more
    waitForPlay();
    EXPECT_EQ(stored("personal")["auto_play"].integer(), 1);
    int daubs = round().getDaubCount();
    playBalls(8, Hands::Idle);
    EXPECT_GT(round().getDaubCount(), daubs);
}

TEST_F(PreGameJourney, AutoPlaySwitchedOnBesideTheNextRoundIsOnAmongOtherCardsToo) {
    begin("settled");
    arriveAfterRound({.room = 24, .dialog = inPaperSea, .rows = 0});
    skipToNextRound();
    tap("autoPlay");
    tap("changeCards");
    waitFor([&] { return dialog<ModalProgressionPreGame>(); });
    tapLight(4);
    waitForPlay();
    EXPECT_EQ(stored("personal")["auto_play"].integer(), 1);
}

TEST_F(PreGameJourney, SalonPointsGrowWithLightAndCards) {
    begin({.player = "settled", .rows = R"({"personal": {"": {"show_designer_pass_dev": 1}}})"});
    openStory(3);
    tap("cards3");
    look("points");
    EXPECT_EQ(textAt("light3/StateUnlocked/salon/salonPoints"), "+9");
    for (auto [icon, words] : {std::pair{"light3/StateUnlocked/salon", "info_salon_points"},
                               {"light3/StateUnlocked/extras/streakMark", "streak_rule"},
                               {"light4/autoPlace", "auto_play_rule"}}) {
        tap(icon);
        waitFor([&] { return shows(words); });
        look(words);
        back();
    }
    tap("light2/StateUnlocked/extras/supplies");
    look("supplies", 0.3);
}

TEST_F(PreGameJourney, ATutorialComesBeforePlayAndTheLobbyWaitsForIt) {
    begin("dev");
    TypeRowPtr row = Helpers::GetPrefabRow("pregame_paper_sea");
    Map data = row->getJsonDictionary("data").value();
    data.set("story_tutorial_key", "devOnce");
    data.set("tutorials_progression", List{"devPause"});
    row->set("data", Json::write(data));
    auto paused = [] { return Context::Get<MainObservers>()->isPaused(); };
    auto playAnswers = [&] { return dialog<ModalRoomChoice>()->chicklets().front()->button()->answers(); };

    ModalProgressionPreGame::setTutorialPause(1);
    openStory(3);
    run(0.6);
    EXPECT_TRUE(playAnswers() && !paused());
    back();

    ModalProgressionPreGame::setTutorialPause(0);
    openStory(3);
    run(2);
    EXPECT_EQ(server.commands("TutorialStart").size(), 2u);
    EXPECT_TRUE(!playAnswers() && paused());
    waitFor(playAnswers);
    EXPECT_FALSE(paused());
}

TEST_F(PreGameJourney, ATutorialPointsAtCardsAndBookAndPutsThemBack) {
    begin("settled");
    openStory(3);
    run(0.6);
    auto& preGame = *dialog<ModalProgressionPreGame>();
    Ref cards = preGame.object().getBelow<SharedCardCountSelectorV3>();
    Object &selector = cards->object(), &bar = *Scene::current().find("barPlace/bar");
    Vec2 cardsAt = selector.worldPosition(), barAt = bar.worldPosition();
    Object* home = selector.parent();

    call(preGame, "disableCloseButton");
    back();
    ASSERT_TRUE(dialog<ModalProgressionPreGame>()) << "the back key is no way round";
    call(preGame, "highlightInfoBar");
    call(*cards, "setCardNumLocks", List{3});
    call(*cards, "setTopMost");
    call(*cards, "loopTutorialTransforms");
    call(*cards, "jiggleCard", List{3});
    look("pointed at");
    robot.tapAt(selector.child("cards4")->worldPosition());
    EXPECT_EQ(cards->cardCount(), 2) << "locked";
    robot.tapAt(selector.child("cards3")->worldPosition());
    EXPECT_EQ(price(2), "900");
    EXPECT_TRUE(there("PlaceHolder/cards3/chosen")) << "or two would look chosen";

    call(*cards, "returnToLobby");
    call(preGame, "setDefaultInfoBar");
    call(preGame, "setCardBlocker");
    look("blocked");
    robot.tapAt(selector.child("cards1")->worldPosition());
    EXPECT_EQ(cards->cardCount(), 3);
    EXPECT_TRUE(selector.parent() == home && !there("PlaceHolder") && !there("preGame/dim"));
    EXPECT_NEAR(selector.worldPosition().x, cardsAt.x, 0.5);
    EXPECT_NEAR(selector.worldPosition().y, cardsAt.y, 0.5);
    EXPECT_NEAR(bar.worldPosition().x, barAt.x, 0.5);
    tap("cards1");

    call(*cards, "setToLayer", List{"TopMost"});
    call(preGame, "enableCloseButton");
    back();
    run(0.2);
    EXPECT_FALSE(dialog() || cards) << "what was lifted goes with its dialog";
}

TEST_F(PreGameJourney, AStoryTakesThePacksThatItsRowNamesOffTheDevice) {
    begin("settled");
    const std::string pack = "house_rm9";
    auto onDevice = [&] { return !Files::cache().list("packs/" + pack).empty(); };
    AssetBundleLoader::LoadAssetBundle(pack, {});
    waitFor([&] { return AssetBundleLoader::BundleExists(pack); });
    restart(minute);
    EXPECT_TRUE(onDevice());
    Helpers::GetPrefabRow("pregame_paper_sea")->set("offload_bundles", List{pack});
    openStory(3);
    EXPECT_FALSE(onDevice());
}

TEST_F(PreGameJourney, WhatWasBoughtOnTheWebBetweenTwoRoundsComesOnceAndInPlaceOfAFilm) {
    server.setDefinition("ad_placements", 17, {{"active", 1}});
    for (const char* setting : {"mediation_app_open_ads_enabled", "mediation_app_open_ads_warm"})
        server.setSetting(setting, 1);
    begin({.player = "settled", .profile = "phone-android"});
    arriveAfterRound({.room = 21, .dialog = inPaperSea, .rows = 0});
    skipToNextRound();
    tap("changeCards");
    waitFor([&] { return dialog<ModalProgressionPreGame>(); });

    int64_t purse = storedAmount(tokenId);
    server.setRow(me(), "_web_orders", "a", {{"product", 12001}});
    for (bool away : {true, false}) {
        AppEvents::current().onFocus(!away);
        AppEvents::current().onPause(away);
    }
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    run(2);
    EXPECT_TRUE(ModalScreenTransition::isAway());
    EXPECT_EQ(Scene::current().findComponents<ModalItemsReceived>().size(), 1u);
    EXPECT_GT(storedAmount(tokenId), purse);
    tapText("button_collect");

    // The choice of cards leads to the lobby when it closes, but not when a round takes its place.
    Ref<BingoInformation> before = Context::Get<BingoInformation>();
    server.refuseNext("BingoAutoPlayToggle");
    tap("autoPlay");
    run(4);
    tapLight(1);
    waitFor([&] { return !before; });
    waitForPlay();
}

TEST_F(PreGameJourney, ABonusGameIsPlayedBetweenTwoRounds) {
    begin({.player = "settled", .rows = R"({"currencies": {"4": {"amount": 9}}})"});
    arriveAfterRound({.room = 21, .dialog = inPaperSea, .rows = 0});
    skipToNextRound();
    tap("changeCards");
    waitFor([&] { return dialog<ModalProgressionPreGame>(); });
    tap("bonusGames/StateUnlocked/door");
    waitFor([&] { return dialog<MonoMinigame>(); });
    look("bonus game", 2);
    back();
    tapText("button_leave");
    run(2);
    tapText("button_collect");
    run(3);
    ASSERT_TRUE(dialog<ModalProgressionPreGame>());
    tapLight(1);
    waitForPlay();
}

TEST_F(PreGameJourney, AStreakThatBeginsMeanwhileShowsItsLampsAndBringsAnOffer) {
    begin({.player = "settled", .rows = R"({"shop_items": {"12060": {"type": 12060, "buys": 1}}})"});
    waitFor(BingoStreaks::checkActiveBingoStreaksEvent);
    int32_t first = BingoStreaks::getCurrentlyRunningBingoStreak();
    restart(BingoStreaks::getStreakEndTime() - now() - 15);
    waitFor([] { return !BingoStreaks::checkActiveBingoStreaksEvent(); }, 30);
    openStory(3);
    // The lamps come a moment after the week itself. Whoever chooses cards in between is not told about them yet.
    server.setRow(me(), "bingo_streaks", std::to_string(first), {{"end_time", now() + 2}});
    send("EmptyRequest");
    for (const char* cards : {"cards2", "cards1"}) tap(cards);
    EXPECT_FALSE(there("streak"));
    waitFor(
        [&] {
            return BingoStreaks::getCurrentlyRunningBingoStreak() > 0 &&
                   BingoStreaks::getCurrentlyRunningBingoStreak() != first;
        },
        30);
    run(4);
    EXPECT_TRUE(there("streak"));
    EXPECT_TRUE(textAt("streak/timer/left").starts_with("6"));
    look("an offer");
    EXPECT_TRUE(dialog<ModalShopItem1>());
}

TEST_F(PreGameJourney, TheBookOpensAtTheChapterThatIsPlayed) {
    begin("settled");
    std::vector<TypeRowPtr> chapters = Story::find(5300)->chapters();
    openStory(3);
    EXPECT_EQ(fillAt("drop1/ink"), 1);
    EXPECT_FLOAT_EQ(fillAt("drop2/ink"), (150 - 96) / 144.f);
    EXPECT_FALSE(there("drop6"));
    tap("read");
    look("open");
    EXPECT_TRUE(shows(chapters[1]->getString("description")));
    EXPECT_FALSE(there("toggle") || there("tab6") || shows("button_play"));
    EXPECT_EQ(tickedBookmarks(), 1);

    tap("tab1");
    look("restored");
    EXPECT_TRUE(shows(chapters[0]->getString("ending")) && there("StateClaimed"));
    EXPECT_EQ(tickedBookmarks(), 3);
    tap("showFaded");
    EXPECT_TRUE(shows(chapters[0]->getString("description")) && there("faded"));

    tap("tab5");
    look("locked");
    EXPECT_TRUE(there("page5/left/StateLocked") && !there("StateUnclaimed"));
    EXPECT_EQ(fillAt("bar/fill"), 0);
    tap("chapterView/chat");
    look("and a word about it");
    EXPECT_TRUE(SharedChatClient::Singleton()->isVisible());
    back();
    EXPECT_TRUE(dialog<ModalProgressionChapterView>());
    back();
    EXPECT_TRUE(waitFor([&] { return dialog<ModalProgressionPreGame>(); }));
}

TEST_F(PreGameJourney, ARestoredStoryIsPlayedOn) {
    begin("rich");
    ModalProgressionChapterView::Make({}, "chapter_view_soup_for_a_dragon");
    waitFor([&] { return dialog<ModalProgressionChapterView>(); });
    look("restored");
    Vec2 play = Scene::current().find("chapterView/play")->worldRect().centre();
    for (int tap = 0; tap < 3; ++tap) {
        robot.tapAt(play);
        for (int frame = 0; frame < 11; ++frame) {
            EXPECT_TRUE(MonoModal::ScreenIsHidden()) << "the library shines through between them";
            robot.run(JourneyDevice::secondsPerFrame);
        }
    }
    look("its lights");
    tapLight(1);
    waitForPlay();
    EXPECT_TRUE(server.commands("BingoAutoPlayToggle").empty()) << "it came up under a finger in a hurry";
    EXPECT_EQ(round().bingoRoomSettings()->id(), 31);

    restart(minute);
    arriveAfterRound({.room = 31, .dialog = "room_soup_for_a_dragon"});
    skipToNextRound();
    EXPECT_TRUE(dialog<ModalProgressionPreGame>());
    backToLobby();
}

TEST_F(PreGameJourney, TheBookTellsItsHostEachStepOfARestoring) {
    begin("settled");
    ModalProgressionChapterView::Make({}, "chapter_view_paper_sea");
    waitFor([&] { return dialog<ModalProgressionChapterView>(); });
    run(0.5);
    auto& book = *Scene::current().findComponent<SharedProgressionBook>();
    std::string steps;
    for (char step = 'a';
         Event<> * event : {&book.beforeQuillSliceAnimation, &book.afterQuillSliceAnimation, &book.onCleanseBook,
                            &book.onUpdateInventories, &book.afterCleanseAnimationComplete})
        event->add([&steps, own = step++] { steps += own; });
    book.doCleanseBookAnimation();
    film("restoring", 6, 8);
    EXPECT_EQ(steps, "abcde");
    EXPECT_TRUE(there("page2/left/look/StateCleansed") && there("StateClaimed"));

    book.doPageTurn().onComplete([&] { book.unlockActiveChapter(); });
    run(0.6);
    EXPECT_TRUE(there("page2") && there("page3")) << "the picture is gone before the leaf lies on it";
    film("turning", 1.8, 6);
    EXPECT_TRUE(there("tab3/StateOn") && there("StateUnclaimed") && !there("page3/left/StateLocked"));

    book.setTab(5);
    book.doPageTurn();
    run(1.2);
    expectError("Chapter Complete sequence is running when story complete should be!");
    EXPECT_TRUE(there("tab5/StateOn"));
    book.doStoryCompletePageTurn();
    look("closing pages", 1.2);
    EXPECT_TRUE(there("closingPage") && !there("page5"));
}

TEST_F(PreGameJourney, WhatNoDialogHoldsOpensFromTheDeveloperMenu) {
    begin("dev");
    tap("developer");
    tapText("Tiles and chapter card");
    tap("stepper/fewer");
    look("parts");
    EXPECT_EQ(textAt("stepper/count"), "3");
    EXPECT_EQ(textAt("locked/StateLocked/level"), "9");
    tap("unlock");
    run(3);
    tap("restore");
    look("restored", 5.5);
    EXPECT_TRUE(shows(TypeSelect::Select("crafting_recipes", 5101)->getString("ending")));
    tap("open/StateUnlocked");
    waitForPlay();
    EXPECT_EQ(round().cardAmount(), 4);
}

TEST_F(PreGameJourney, AnEventExplainsItselfOnceAndIsPlayedInItsOwnRooms) {
    begin({.player = "dev", .rows = R"({"tutorials": {"eventRoomEnter": {"key_name": "eventRoomEnter", "seen": 0}}})"});
    waitFor([] { return runningEvent() && runningEvent()->isReady(); });
    std::string event = std::to_string(runningEvent()->id());
    server.setRow(me(), "scheduler_data", event, {{"has_seen", 0}});
    send("Heartbeat");
    server.delayNextReply("LiveOpsEducationSeen", 8);
    runningEvent()->openLiveOp();
    look("explained");
    back();
    run(1);
    back();
    runningEvent()->openLiveOp();
    look("event");
    EXPECT_EQ(MonoModal::OpenModals().size(), 1u) << "though the server has not answered yet";
    EXPECT_EQ(stored("scheduler_data", event)["has_seen"].integer(), 1);
    EXPECT_TRUE(shows(runningEvent()->title()));
    EXPECT_EQ(findsPicture(2), runningEvent()->collectableIcon());
    tap("found");
    look("what is found");
    back();
    tap("glasses");
    look("glasses for it");
    back();

    tapLight(2);
    waitFor([&] { return shows("lesson_event_room"); }, 30);
    look("lesson");
    followTutorial();
    waitForPlay();
    EXPECT_EQ(round().bingoRoomSettings()->id(), 122);
    EXPECT_EQ(round().bingoRoomSettings()->liveOp.get(), runningEvent());
    EXPECT_EQ(server.commands("TutorialStart").size(), 1u) << "the room's tutorial comes before the first ball";
    EXPECT_EQ(stored("scheduler_data", event)["tutorialSeen"].integer(), 1);
    bool goesOn = false;
    SharedLiveOpTutorial::Make([&] { goesOn = true; });
    EXPECT_TRUE(goesOn) << "once in an event";

    Context::Get<BingoEnder>()->finishGame();
    waitFor([] { return postGame(); });
    skipToNextRound();
    look("again");
    EXPECT_EQ(findsPicture(2), runningEvent()->collectableIcon());
    tap("changeCards");
    look("other cards", 2);
    EXPECT_TRUE(dialog<ModalPreGamePremiumMilestone2>());
    back();
    waitForLobby();
}

TEST_F(PreGameJourney, AnEventIsCoveredBeforeItBeginsAndWhenItIsOver) {
    begin("settled");
    waitFor(runningEvent);
    int32_t ending = runningEvent()->series();
    restart(runningEvent()->endTime() - now() - 20);
    waitFor([] { return runningEvent() && runningEvent()->isReady(); });
    auto open = [&](int32_t series) {
        ModalPreGamePremiumMilestone2::Make({}, "pregame_event_" + std::to_string(series));
        waitFor([] { return Scene::current().findComponent<ModalPreGamePremiumMilestone2>(); });
    };
    open(ending % 10 + 1);
    look("soon");
    EXPECT_TRUE(shows("event_begins_in"));
    back();

    open(ending);
    run(0.5);
    if (!dialog<ModalPreGame>()) tap("okay");
    EXPECT_FALSE(there("over"));
    waitFor([] { return there("over"); }, 30);
    look("over");
    tap("close");
    EXPECT_FALSE(dialog());
}

TEST_F(PreGameJourney, AnEventThatEndsAfterARoundIsNotOfferedAgain) {
    begin("dev");
    waitFor(runningEvent);
    restart(runningEvent()->endTime() - now() - 2 * minute);
    waitFor([] { return runningEvent() && runningEvent()->isReady(); });
    runningEvent()->openLiveOp();
    tap("okay");  // it has explained itself
    tapLight(1);
    waitForPlay();
    Context::Get<BingoEnder>()->finishGame();
    waitFor([] { return postGame(); });
    skipToNextRound();
    waitFor([&] { return shows("event_over"); }, 2 * minute);
    look("too late");
    tapText("okay");
    waitForLobby();
}

TEST_F(PreGameJourney, EveryChapterFitsItsPages) {
    begin("rich");
    for (const Story& story : Story::all()) {
        ModalProgressionChapterView::Make({}, "chapter_view_" + story.key().string());
        waitFor([&] { return dialog<ModalProgressionChapterView>(); });
        for (int chapter = 1; chapter <= story.currentChapter(); ++chapter) {
            SCOPED_TRACE(story.key().string() + " " + std::to_string(chapter));
            tap("tab" + std::to_string(chapter));
            EXPECT_EQ(faults(), std::vector<std::string>{});
            if (there("showFaded")) tap("showFaded");
            EXPECT_EQ(faults(), std::vector<std::string>{});
        }
        back();
        waitFor([] { return MonoModal::OpenModals().empty(); });
    }
}
