#include "common/templates/templates.hpp"
#include "engine/draw/image.hpp"
#include "features/progression/shelf/shared_story_book_base.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "lobby/chrome/shared_lobby_footer.hpp"
#include "lobby/hub/book_batches.hpp"
#include "lobby/observers/main_observers.hpp"
#include "tests/journeys/support/round_journey.hpp"

namespace {
class ShelfJourney : public RoundJourney {
protected:
    static Vec2 middle() { return Scene::current().find("touchLayer")->worldRect().centre(); }

    // Its place among all books, from 1; 0 for the parcel.
    int inTheMiddle() {
        run(0.8);
        for (StoryBook* book : Scene::current().findComponents<StoryBook>())
            if (std::abs(book->object().worldPosition().x - middle().x) < 1)
                return book->craftingTRow() ? book->bookIndex() + 1 : 0;
        return -1;
    }
    void swipe(float books, double seconds = 0.4) {
        Vec2 way{books * Scene::current().findComponents<StoryBook>()[0]->object().worldRect().width, 0};
        robot.dragFrom(middle() + way * 0.5f - Vec2{0, 100}, -way, seconds);
    }
    void flickRight() {
        using enum Touch::Phase;
        for (float x = 0; Touch::Phase phase : {Began, Moved, Moved, Moved, Ended}) {
            robot.finger(1, phase, middle() + Vec2{x += 20, 0});
            run(0);
        }
    }
    std::string openDialog() {
        return waitFor([&] { return dialog() && dialog()->type(); }) ? dialog()->type()->getString("key").string() : "";
    }

    int stories() {
        int count = 0;
        server.inside([&](PracticeGame& game) {
            for (auto& [id, row] : game.definitions().rows("crafting_recipes")) count += row["kind"].text() == "story";
        });
        return count;
    }
    // So many stories are restored, and he has seen that of all but `unseen`.
    static std::string restored(int stories, int unseen) {
        std::string rows;
        for (int story = 1; story <= stories; ++story) {
            std::string id = std::to_string(5000 + 100 * story);
            rows += (rows.empty() ? "\"" : ", \"") + id + R"(": {"type": )" + id +
                    R"(, "unlocked": 1, "crafts": 1, "progress": 9999, "cleanse_seen": )" +
                    (story > stories - unseen ? "0}" : "1}");
        }
        return R"({"crafting_recipes": {)" + rows + "}}";
    }
};
}  // namespace

TEST_F(ShelfJourney, ANewPlayerFindsOneOpenBookAndNoGear) {
    begin();
    look("first book", 2);
    EXPECT_EQ(inTheMiddle(), 1);
    EXPECT_TRUE(shows("button_play"));
    EXPECT_FALSE(robot.tap("developer", 0.1));

    tap("rightArrow");
    look("locked");
    EXPECT_FALSE(shows("button_play"));
    EXPECT_NE(textAt("blurb").find(Story::find(5100)->title().string()), std::string::npos);
    robot.tapAt(middle());
    robot.press(Key::Enter);
    run(1);
    EXPECT_FALSE(dialog());
    EXPECT_TRUE(server.commands("CraftingUnlock").empty());

    back();
    look("quit");
    ASSERT_TRUE(dialog<ModalConfirm1>());
    robot.press(Key::Left);
    back();
    EXPECT_EQ(inTheMiddle(), 2) << "keys don't reach it through a dialog";
}

TEST_F(ShelfJourney, FingerWheelAndKeysLeadAlongAllShelves) {
    begin("settled");
    look("third story", 2);
    EXPECT_EQ(inTheMiddle(), 3);
    swipe(0.2f, 1);
    EXPECT_EQ(inTheMiddle(), 3) << "a short slow drag snaps back";
    flickRight();
    EXPECT_EQ(inTheMiddle(), 2) << "a flick";
    look("restored", 1.5);
    swipe(2);
    EXPECT_EQ(inTheMiddle(), 4);
    robot.wheel(middle(), {0, -1});
    EXPECT_EQ(inTheMiddle(), 5);
    look("end of the first shelf");
    swipe(1);
    EXPECT_EQ(inTheMiddle(), 6);
    look("second shelf");
    tap("previousShelf");
    EXPECT_EQ(inTheMiddle(), 5);
    for (int book = 6; book <= stories(); ++book) {
        robot.press(Key::Right);
        EXPECT_EQ(inTheMiddle(), book);
        look("book " + std::to_string(book), 0);
    }
    for (int twice = 0; twice < 2; ++twice) {
        robot.press(Key::Right);
        EXPECT_EQ(inTheMiddle(), 0);
    }
    look("coming soon");
    EXPECT_TRUE(shows("story_coming_soon_text"));
    auto* parcel = Scene::current().findComponent<SharedStoryBookComingSoon>();
    parcel->colorize(false);
    parcel->showBlurb();
    look("the parcel speaks");
}

TEST_F(ShelfJourney, ABookOpensItsOwnDialogOnce) {
    begin("settled");
    run(1);
    robot.press(Key::Enter);
    EXPECT_EQ(Scene::current().find("preGame/background")->get<Image>()->sprite()->name, "PS_Background-soft")
        << "it comes with its own picture";
    robot.press(Key::Enter);
    EXPECT_EQ(openDialog(), "pregame_paper_sea");
    run(1);
    EXPECT_EQ(MonoModal::OpenModals().size(), 1u);
    back();
    back();
    run(1);
    EXPECT_FALSE(dialog()) << "who taps the key twice does not want to leave the game";
    back();
    EXPECT_EQ(openDialog(), "modal_confirm_parting");
    back();
    run(1);
    tap("leftArrow");
    tapText("button_read");
    run(0.5);
    EXPECT_EQ(openDialog(), "chapter_view_moons_landlady");
    run(1);
    back();
    tapText("pregame_classic_title");
    EXPECT_EQ(openDialog(), "modal_pregame_classic");
}

TEST_F(ShelfJourney, ARestoredBookIsStampedOnceAndTheNextBreaksItsChains) {
    begin({.player = "settled", .rows = restored(5, 1), .prepare = [] { *MainObservers::PauseOnAwake = true; }});
    film("restoring", 4, 8);
    EXPECT_TRUE(isLobbyBusy()) << "a toast would cover the book";
    swipe(-1, 0.2);
    film("restoring", 4, 8);
    waitFor([&] { return stored("crafting_recipes", "5500")["cleanse_seen"] == Value(1); });
    film("unlocking", 5, 12);
    look("unlocked");
    EXPECT_EQ(inTheMiddle(), 6);
    EXPECT_TRUE(shows("button_play"));
    EXPECT_EQ(stored("crafting_recipes", "5600")["unlocked"], Value(1));
    EXPECT_TRUE(waitFor([] { return !Context::Get<MainObservers>()->isPaused() && !isLobbyBusy(); }));

    restart(minute);
    EXPECT_EQ(inTheMiddle(), 6);
    tap("leftArrow");
    look("as it was left", 2);
    EXPECT_TRUE(shows("button_read"));
    EXPECT_EQ(server.commands("ProgressionFlagCleanseSeen").size(), 1u);
    EXPECT_EQ(server.commands("CraftingUnlock").size(), 1u);
}

TEST_F(ShelfJourney, WhoPlaysTheNextStoryAtOnceFindsALobbyThatWaitsForNothing) {
    begin({.player = "settled", .rows = restored(5, 1), .prepare = [] { *MainObservers::PauseOnAwake = true; }});
    waitFor([&] { return shows("button_play"); }, 30);
    EXPECT_TRUE(playStory({.story = 6}));
    run(2);
    EXPECT_FALSE(*MainObservers::PauseOnAwake);
}

TEST_F(ShelfJourney, TapsHurryTheShowAndARefusedStampBlocksNothing) {
    server.refuseNext("ProgressionFlagCleanseSeen");
    begin({.player = "settled", .rows = restored(3, 1)});
    double start = now();
    while (!shows("button_play") && now() < start + 20) {
        robot.tapAt(Scene::current().find("interaction")->worldPosition());
        run(0.3);
    }
    EXPECT_LT(now() - start, 7);
    EXPECT_EQ(inTheMiddle(), 4);

    tap("leftArrow");
    EXPECT_EQ(inTheMiddle(), 3);
    tap("rightArrow");
    EXPECT_EQ(inTheMiddle(), 4);
    EXPECT_EQ(stored("crafting_recipes", "5300")["cleanse_seen"], Value(1));
}

TEST_F(ShelfJourney, ARefusedBookStaysLockedUntilItIsTappedAgain) {
    server.refuseNext("CraftingUnlock");
    begin({.player = "settled", .rows = restored(3, 0)});
    look("refused", 6);
    EXPECT_FALSE(shows("button_play"));

    cutConnection();
    robot.tapAt(middle());
    look("no connection", 6);
    EXPECT_FALSE(shows("button_play"));
    restoreConnection();
    tap("retry");
    waitFor([&] { return shows("button_play"); });
    EXPECT_EQ(stored("crafting_recipes", "5400")["unlocked"], Value(1));
}

TEST_F(ShelfJourney, TheLastStoryCanStillBePlayedWhenAllAreRestored) {
    const int all = stories();
    begin({.player = "rich", .rows = restored(all, 1), .prepare = [] { *MainObservers::PauseOnAwake = true; }});
    EXPECT_EQ(inTheMiddle(), all);
    waitFor([&] { return !Context::Get<MainObservers>()->isPaused(); }, 15);  // though no book is left to unlock
    look("just restored", 1);
    EXPECT_EQ(inTheMiddle(), all);
    EXPECT_TRUE(shows("button_play"));
    restart(minute);
    look("all restored", 2);
    EXPECT_EQ(inTheMiddle(), all);
    tapText("button_play");
    EXPECT_EQ(openDialog(), "pregame_" + Story::all().back().key().string());
    back();
    run(1);
    for (int book = all - 1; book > 0; --book) {
        robot.press(Key::Left);
        look("hero " + std::to_string(book), 2);
        EXPECT_TRUE(shows("button_read")) << book;
    }
}

TEST_F(ShelfJourney, BooksAreCutIntoShelvesOfAnySize) {
    begin({.rows = restored(6, 0)});
    const struct {
        int size, activeShelf, activeBook;
    } cases[] = {{0, 0, 6}, {1, 6, 0}, {5, 1, 1}, {6, 1, 0}};
    for (auto [size, activeShelf, activeBook] : cases) {
        SCOPED_TRACE(size);
        const int all = stories() + 1, shelves = size ? (all + size - 1) / size : 1;  // the parcel stands behind them
        BookBatches batches(*Helpers::GetPrefabData("modal_lobby_progression_base"), size);
        ASSERT_EQ(batches.count(), shelves);
        EXPECT_EQ(std::pair(batches.activeBatchId, batches.activeBookId), std::pair(activeShelf, activeBook));
        EXPECT_EQ(batches.keysOf(0)[0], "shelf_forgetful_forest_pure");
        EXPECT_EQ(batches.keysOf(activeShelf)[static_cast<size_t>(activeBook)], "shelf_one_small_cloud");
        EXPECT_EQ(batches.keysOf(shelves - 1).size(), static_cast<size_t>(all - (shelves - 1) * size));
    }
}

TEST_F(ShelfJourney, ATutorialLiftsTheFootersLeftSideAndPutsItBack) {
    begin("settled");
    SharedLobbyFooter& footer = *Scene::current().findComponents<SharedLobbyFooter>()[0];
    Object& side = *footer.object().child("bar/leftSide");
    Vec2 place = side.worldPosition();
    footer.setTopMost();
    EXPECT_TRUE(side.isBelow(CanvasManager::GetLayer(CanvasManager::Layer::TopMost)));
    EXPECT_TRUE(footer.object().child("bar/PlaceHolder"));
    footer.returnToLobby();
    EXPECT_EQ(footer.object().child("bar")->childAt(1), &side);
    EXPECT_LT(distance(side.worldPosition(), place), 0.01f);
    EXPECT_FALSE(footer.object().child("bar/PlaceHolder"));
}

// As when its row names a story that there is not.
TEST_F(ShelfJourney, ABookThatCannotBeShownIsLeftOut) {
    server.setDefinition("prefabs", 15002, {{"data", R"({"crafting_node": 5999, "pregame_prefab": {}})"}});
    begin();
    expectError("names no story");
    EXPECT_EQ(inTheMiddle(), 1);
    look("one book less");
    swipe(1);
    EXPECT_EQ(inTheMiddle(), 3);
    tap("leftArrow");
    EXPECT_EQ(inTheMiddle(), 1);
    tapText("button_play");
    EXPECT_NE(openDialog(), "");
}
