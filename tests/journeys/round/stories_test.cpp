#include <set>

#include "base/text/format.hpp"
#include "base/value/json.hpp"
#include "common/audio/playlist.hpp"
#include "common/localization/string_localized.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/draw/image.hpp"
#include "engine/files/settings.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/scene/scene.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/progression/restoring/modal_post_game_progression_book_base.hpp"
#include "features/progression/unlock/modal_progression_story_unlock.hpp"
#include "features/progression/walk/modal_post_game_progression.hpp"
#include "features/puzzles/panel/shared_puzzle.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "lobby/observers/main_observers.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "lobby/postgame/queue/post_game_step.hpp"
#include "lobby/postgame/tally/post_game_modal.hpp"
#include "lobby/pregame/dialogs/modal_progression_pre_game.hpp"
#include "tests/journeys/support/round_journey.hpp"
#include "tests/journeys/support/sight.hpp"

namespace {
class StoryJourney : public RoundJourney {
protected:
    using Book = ModalPostGameProgressionBookBase;
    static constexpr int forest = 5100;

    // A new player with so much ink in the first story, of which so many chapters are restored, bookmarks and all.
    void beginWithInk(int ink, int chapters, bool popUps = false) {
        constexpr int lastBookmarks[] = {24, 68, 128, 204, 296};
        Map recipes{{"5100", Map{{"type", forest}, {"progress", ink}}}}, tracks;
        for (int chapter = 1; chapter <= chapters; ++chapter) {
            std::string id = std::to_string(forest + chapter);
            recipes.set(id, Map{{"type", forest + chapter}, {"crafts", 1}});
            tracks.set(id, Map{{"type", forest + chapter}, {"last_claim", lastBookmarks[chapter - 1]}});
        }
        begin(
            {.rows = Json::write(Map{{"crafting_recipes", recipes}, {"reward_milestones", tracks}}), .popUps = popUps});
    }
    // Gives the tokens that he has as the book opens.
    int64_t arriveAtBook(const Outcome& outcome = {}) {
        TypeSelect::Select("post_games", 1)->set("steps", "[10601,10606]");  // the others have journeys of their own
        TypeSelect::Select("post_games", 1)->set("told", "[]");
        arriveAfterRound(outcome);
        int64_t purse = tokensOfTheBook();
        waitFor([&] { return dialog<Book>(); }, 60);
        return purse;
    }
    // All others are restored.
    Story openTheLast() {
        const Story last = Story::all().back();
        for (const Story& story : Story::all())
            if (story.id() != last.id() && !story.isRestored())
                server.setRow(me(), "crafting_recipes", std::to_string(story.id()),
                              {{"crafts", 1}, {"cleanse_seen", 1}});
        server.setRow(me(), "crafting_recipes", std::to_string(last.id()), {{"unlocked", 1}});
        return last;
    }
    static int firstRoomOf(const Story& story) {
        auto groups = TypeSelect::Select("bingo_room_groups")->where("story", "=", story.id());
        return TypeSelect::Select("bingo_rooms")->where("group_id", "=", groups->first()->id())->first()->id();
    }
    bool awaits(const Text& text) {
        for (int glance = 0; glance < 160 && !shows(text); ++glance) run(0.25);
        return shows(text);
    }
    bool chapterAwaitsTap() {  // also behind a lesson
        return waitFor([&] { return !robot.tap("DialogTapBlocker", 0) && bookAwaitsTap(); }, 40);
    }
    void tapOn() {
        EXPECT_TRUE(waitFor(bookAwaitsTap, 40));
        tap("advance");
        run(0.6);
    }
    // Until the book has closed, or its ending has begun.
    void readOn() {
        for (int glance = 0; glance < 200 && dialog<Book>() && !shows("title_story_restored"); ++glance) {
            run(0.5);
            if (bookAwaitsTap()) tapOn();
            if (!robot.tap("DialogTapBlocker", 0)) continue;  // a lesson that has been read
            run(0.4);
            robot.tap("advance", 0);
            run(0.8);
            EXPECT_TRUE(dialog<Book>()) << "who taps it away twice still sees the chapter behind it";
        }
    }
    void seeEnding(const std::string& name) {
        ASSERT_TRUE(awaits("title_story_restored"));
        look(name + ", restored", 2.5);
        run(3.5);
        for (const char* line : {"s1_complete_dialogue_1", "s1_complete_dialogue_2"}) {
            look(name + ", " + line, 3);
            EXPECT_EQ(textAt("farewell/words"), StringLocalized(line).value().string());
            tap("nextLine");
        }
        Vec2 anywhere = Scene::current().root().worldRect().centre();
        for (double until = now() + 5; now() < until && !dialog<ModalProgressionStoryUnlock>(); robot.run(0.5))
            robot.tapAt(anywhere);
        ASSERT_TRUE(dialog<ModalProgressionStoryUnlock>()) << "he taps on and on, and the book does not answer";
    }
    int64_t crafts(int recipe) { return stored("crafting_recipes", std::to_string(recipe))["crafts"].integer(); }
    // A summary before it may bring a new level, and that one's tokens.
    int64_t tokensOfTheBook() {
        constexpr int64_t newLevel = 400;
        return storedAmount(27) - newLevel * stored("users")["level"].integer();
    }
    int64_t ink() { return std::lround(stored("crafting_recipes", "5100")["progress"].number()); }
};
}  // namespace

TEST_F(StoryJourney, TheFirstStoryIsRestoredChapterByChapterAndOpensTheSecond) {
    begin();
    int64_t earned = 0;
    for (int round = 1; crafts(forest) == 0; ++round) {
        ASSERT_LE(round, 8);
        int64_t inkBefore = ink(), purse = arriveAtBook({.cards = 4, .rows = 12});
        run(1);
        EXPECT_EQ(std::atoi(textAt("bubble/words").c_str()), ink() - inkBefore);
        if (round == 1) look("ink", 1.3), look("restoring", 4.4);
        readOn();
        earned += tokensOfTheBook() - purse;
        if (crafts(forest) == 0) skipToNextRound();
    }
    EXPECT_EQ(earned, 2000 + 4 * 2 * 320 + (ink() - 320) / 40 * 320);
    EXPECT_EQ(server.commands("CraftingRecipe").size(), 6u);

    seeEnding("forest");
    look("next story", 2.5);
    server.setRow(me(), "users", "", {{"level", 20}});
    server.setRow(me(), "currencies", "15", {{"type", 15}, {"amount", 3}});  // puzzle pieces
    tapText("button_to_shelf");
    waitForLobby();
    EXPECT_TRUE(waitFor([&] { return stored("crafting_recipes", "5200")["unlocked"] == Value(1); }, 40));
    look("second story open", 5);
    auto isPuzzleThere = [] { return Scene::current().findComponent<SharedPuzzle>() != nullptr; };
    EXPECT_FALSE(isPuzzleThere()) << "it would cover the new book";
    EXPECT_TRUE(waitFor(isPuzzleThere));
}

TEST_F(StoryJourney, EachStoryShowsOnlyItsOwnArtAndPlaysItsOwnMusic) {
    begin("rich");
    openTheLast();
    restart();
    std::set<const SoundClip*> music;
    std::set<std::string> heroes;
    for (const Story& story : Story::all()) {
        SCOPED_TRACE(story.key().string());
        ModalProgressionPreGame::Make({}, "pregame_" + story.key().string());
        ASSERT_TRUE(waitFor([&] { return dialog<ModalProgressionPreGame>(); }));
        look(story.key().string() + ", before");
        music.insert(MusicPlayListDefinition::find(story.playlist())->tracks.at(0).clip.get());
        arriveAtBook({.room = firstRoomOf(story), .dialog = "room_" + story.key().string(), .cards = 1});
        ASSERT_TRUE(dialog<Book>());
        look(story.key().string(), 2.5);

        std::set<std::string> pictures;
        for (Image* image : Scene::current().findComponents<Image>())
            if (image->sprite() && image->sprite()->name.find('_') == 2) pictures.insert(image->sprite()->name);
        EXPECT_GE(pictures.size(), 2u);  // the room's and a chapter's
        for (const std::string& name : pictures) EXPECT_TRUE(name.starts_with(story.acronym().view())) << name;
        heroes.insert(dialog<Book>()->object().getBelow<Puppet>()->puppet().string());
        skipToNextRound();
        backToLobby();
    }
    EXPECT_EQ(music.size(), Story::all().size());
    EXPECT_GE(heroes.size(), 12u);

    Value kept = Json::read(Settings::current().text(Game::Me()->id().string() + "_progression_bundles"));
    EXPECT_EQ(kept.ifMap()->size(), 3u);
    EXPECT_EQ(kept[Story::all().back().key()].ifList()->size(), 3u);
}

TEST_F(StoryJourney, TheLastStoryLeadsToTheLobbyAndCanBePlayedOn) {
    begin("rich");
    const Story last = openTheLast();
    const std::string id = std::to_string(last.id()), room = "room_" + last.key().string();
    int32_t enough = last.inkAtEndOf(static_cast<int32_t>(last.chapters().size()));
    server.setRow(me(), "crafting_recipes", id, {{"progress", enough - 1}});
    restart();
    arriveAtBook({.room = firstRoomOf(last), .dialog = room});
    tap("buttons/skip");
    ASSERT_TRUE(awaits("title_story_restored"));
    run(6);
    for (int line = 0; line < 2; ++line) run(3), tap("nextLine");
    tapOn();
    waitForLobby();
    EXPECT_TRUE(waitFor([&] { return stored("crafting_recipes", id)["cleanse_seen"] == Value(1); }, 40));
    EXPECT_TRUE(waitFor([] { return Context::Get<MainObservers>()->isIdle(); }));
    look("all restored");

    arriveAtBook({.room = firstRoomOf(last), .dialog = room});
    readOn();
    EXPECT_FALSE(dialog<Book>());
    EXPECT_TRUE(skipToNextRound());
}

TEST_F(StoryJourney, ARestoredStoryPaysOnWithoutItsEnding) {
    begin({.player = "settled", .rows = R"({"crafting_recipes": {"5100": {"progress": 398}}})"});
    int64_t purse = arriveAtBook();
    look("past the end", 4);
    ASSERT_TRUE(awaits("+640"));
    look("payout", 1);
    EXPECT_TRUE(skipToNextRound());
    EXPECT_EQ(tokensOfTheBook(), purse + 640);
    EXPECT_TRUE(server.commands("CraftingRecipe").empty());
}

TEST_F(StoryJourney, AFullChapterStaysUntilHeHasReadAndAllBookmarksPayAtTheEnd) {
    beginWithInk(135, 2);
    arriveAtBook({.cards = 4, .rows = 8});
    ASSERT_TRUE(chapterAwaitsTap());
    look("whole", 15);
    EXPECT_TRUE(bookAwaitsTap());
    EXPECT_EQ(Scene::current().find("bar/fill")->get<Image>()->fillAmount(), 1);
    tapOn();
    ASSERT_TRUE(awaits("+544"));
    ASSERT_TRUE(chapterAwaitsTap());
    look("the next chapter", 15);
    EXPECT_TRUE(bookAwaitsTap());
}

TEST_F(StoryJourney, WhoHurriesNeedNotTapThroughTheBook) {
    beginWithInk(135, 2);
    server.setRow(me(), "personal", "", {{"fast_forward_enabled", 1}});
    arriveAtBook({.cards = 4, .rows = 8});
    ASSERT_TRUE(chapterAwaitsTap());
    run(5);
    EXPECT_TRUE(bookAwaitsTap()) << "he may be reading";
    EXPECT_TRUE(awaits("lesson_chapter"));
    tap("DialogTapBlocker");
    EXPECT_TRUE(waitFor([this] { return !dialog<Book>(); }, 40));
}

TEST_F(StoryJourney, WhatARoundBringsPastTheEndIsPaidWithIt) {
    beginWithInk(316, 4);
    arriveAtBook({.cards = 4, .rows = 12});
    ASSERT_EQ((ink() - 320) / 40, 1);
    ASSERT_TRUE(chapterAwaitsTap());
    run(1);
    tapOn();
    EXPECT_TRUE(awaits("+2,896"));
}

TEST_F(StoryJourney, AChapterIsNotCalledFullWhileADropIsMissing) {
    beginWithInk(900, 0);
    auto endChapterAt = [](int64_t ink) {
        TypeSelect::Select("crafting_recipes", 5101)
            ->set("req_ml", List{Map{{"type", "cell"},
                                     {"rowSet", "crafting_recipes"},
                                     {"rowKey", "5100"},
                                     {"column", "progress"},
                                     {"operator", ">="},
                                     {"target", ink}}});
    };
    endChapterAt(9000);
    arriveAfterRound({});
    endChapterAt(ink() + 1);
    EXPECT_EQ(postGame()->listed().front()->news().front().words, StringLocalized("postgame_chapter", {1, 99}).value());
}

TEST_F(StoryJourney, WhoSkipsGetsAllAndStillSeesAnEnding) {
    beginWithInk(140, 2);
    arriveAfterRound({});
    int64_t purse = storedAmount(27);
    server.delayNextReply("CraftingRecipe", 5);
    tap("buttons/skip");
    run(2);
    EXPECT_TRUE(WaitingVeil::isUp()) << "the room is empty by now";
    EXPECT_TRUE(skipToNextRound());
    EXPECT_EQ(crafts(5103), 1);
    EXPECT_EQ(storedAmount(27), purse + 4 * 128);

    server.setRow(me(), "crafting_recipes", "5100", {{"progress", 318}});
    purse = arriveAtBook();
    run(5);
    tap("buttons/skip");
    run(0.5);
    EXPECT_FALSE(robot.tap("buttons/skip", 0)) << "the ending would begin anew";
    EXPECT_TRUE(awaits("+" + Format::grouped(tokensOfTheBook() - purse))) << "what he wins by it";
    waitFor([&] { return textAt("wallet/tokens") == Sight::withoutMarkup(Format::grouped(storedAmount(27))); }, 6);
    seeEnding("skipped");
    EXPECT_EQ(server.commands("CraftingRecipe").size(), 4u);
}

TEST_F(StoryJourney, WhatAKilledGameHasLeftIsPaidOnceByTheNextRound) {
    beginWithInk(318, 4);
    arriveAfterRound({});
    restart();  // before the book
    EXPECT_EQ(crafts(5105), 0);

    server.delayNextReply("CraftingRecipe", 5);
    int64_t purse = arriveAtBook();
    waitFor([&] { return crafts(5105) == 1; });
    restart();  // between the last chapter and the story
    EXPECT_EQ(tokensOfTheBook(), purse + 4 * 192);
    EXPECT_EQ(crafts(forest), 0);

    server.loseNextReply("CraftingRecipe");
    purse = arriveAtBook();
    seeEnding("made good");
    EXPECT_EQ(tokensOfTheBook(), purse + 2000);
}

TEST_F(StoryJourney, AStoryThatAKilledGameHasLeftFullIsToldToItsEndInTheLobby) {
    beginWithInk(320, 4, true);
    waitFor([&] { return dialog<ModalItemsReceived>(); }, 20);
    look("what it pays", 2);
    tapText("button_collect");
    seeEnding("in the lobby");
    tapText("button_to_shelf");
    waitForLobby();
    EXPECT_EQ(crafts(forest), 1);
    EXPECT_EQ(storedAmount(27), 2500 + 4 * 192 + 2000);
}

TEST_F(StoryJourney, WhatAStorysSceneHasLackedIsBackInItsEnding) {
    constexpr int seaOfPaper = 5300, clock = 5500, button = 5800, tuesday = 6100;
    for (int id : {seaOfPaper, clock, button, tuesday}) {
        std::string row = std::to_string(id);
        begin({.rows = Json::write(Map{{"crafting_recipes", Map{{row, Map{{"type", id}, {"crafts", 1}}}}}})});
        Story story = *Story::find(id);
        bool loaded = false;
        story.load([&] { loaded = true; });
        waitFor([&] { return loaded; });
        Book::Make([](Book& book) { book.setInk(0), book.setEndingOnly(); }, "post_game_book_" + story.key().string());
        ASSERT_TRUE(awaits("title_story_restored"));
        look(story.key().string(), 2);
        EXPECT_EQ(Scene::current().find("scene/comeback") != nullptr, id != seaOfPaper) << story.key().view();
    }
}

TEST_F(StoryJourney, WhatALeftRoundOfARestoredStoryHasEarnedIsPaidInTheLobby) {
    begin({.player = "settled", .rows = R"({"crafting_recipes": {"5100": {"progress": 401}}})", .popUps = true});
    waitFor([&] { return dialog<ModalItemsReceived>(); }, 20);
    look("past the end", 2);
    tapText("button_collect");
    EXPECT_EQ(storedAmount(27), 12'400 + 2 * 320);
    run(5);
    EXPECT_FALSE(dialog<Book>()) << "its ending was told long ago";
}

TEST_F(StoryJourney, ATutorialHoldsTheBookAndLetsItGoOn) {
    beginWithInk(30, 1);
    auto filled = [] { return Scene::current().find("bar/fill")->get<Image>()->fillAmount(); };
    Book::setProgressTweenPause(1);
    Book::setMapPause(1);
    arriveAtBook({.rows = 1});
    run(6);
    float before = filled();
    dialog<Book>()->tutorialContinueProgressAnimation();
    run(6);
    EXPECT_GT(filled(), before);
    ASSERT_TRUE(dialog<Book>());
    Book::setMapPause(0);
    dialog<Book>()->tutorialContinueProgressAnimation();
    readOn();
    EXPECT_FALSE(dialog<Book>());
}

TEST_F(StoryJourney, ARefusedChapterPaysNothingAndEndsNoStory) {
    beginWithInk(318, 4);
    server.refuseNext("CraftingRecipe");
    int64_t purse = arriveAtBook();
    run(1);
    expectError("Error with server request");
    readOn();
    EXPECT_TRUE(skipToNextRound());
    EXPECT_EQ(crafts(5105), 0);
    EXPECT_EQ(tokensOfTheBook(), purse + 3 * 192);
}

TEST_F(StoryJourney, AWalkPaysItsBookmarksAndEndsAlsoAtAStar) {
    beginWithInk(0, 0);
    for (auto [ink, pages, paid] : {std::tuple(17, 17, 128), {20, 3, 0}, {40, 20, 64}}) {
        server.setRow(me(), "crafting_recipes", "5100", {{"progress", ink}});
        send("Null");
        int64_t purse = storedAmount(27);
        int ends = 0;
        ModalPostGameProgression::Make(
            [&, count = pages](ModalPostGameProgression& walk) {
                walk.setPages(count);
                walk.initCallBack([&] { ++ends; });
            },
            "modal_chapter_walk");
        if (ink == 40) film("walk", 24, 12);
        waitFor([&] { return ends > 0; }, 40);
        EXPECT_EQ(storedAmount(27), purse + paid) << ink;
    }
    EXPECT_EQ(server.commands("ProgressionFlagIntroSeen").size(), 1u);
}

TEST_F(StoryJourney, TheSheetOfARoundCountsItUpAndLeadsOn) {
    begin("settled");
    arriveAfterRound({.rows = 3});
    skipToNextRound();
    ModalProgressionPostGame::Make({.clubBallsCount = 2, .pinkTicketsWon = 3, .xpDelta = 120, .cardCount = 4});
    look("sheet");
    EXPECT_EQ(textAt("tally/sheet/bingosRow/bingos"), "3");
    EXPECT_EQ(textAt("tally/sheet/xpAmountRow/xpAmount"), "120");
    EXPECT_FALSE(shows("tally_four_cards"));
    tap("tally/sheet/buttons/again");
    ASSERT_TRUE(waitFor([&] { return dialog<ModalProgressionPreGame>(); }));
    backToLobby();
}
