#include "data/live/authority.hpp"
#include "data/user/user.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/passes/missions/shared_mission_toast.hpp"
#include "features/puzzles/panel/shared_puzzle.hpp"
#include "features/social/peer/shared_toast.hpp"
#include "features/toasts/toast.hpp"
#include "framework/root/game.hpp"
#include "sync/honours/achievement_claimer.hpp"
#include "tests/journeys/support/journey.hpp"

namespace {
class ToastsJourney : public Journey {
protected:
    static constexpr const char* friends = "900001";

    template <class T>
    static T* showing() {
        return dynamic_cast<T*>(Toast::Showing());
    }
    static void greet(const char* words) {
        SharedToast::Make(friends, words, {}, [] {}, "ui/glyph-wave");
    }
};
}  // namespace

TEST_F(ToastsJourney, TheyTakeTurnsAndCoverNothing) {
    begin("settled");
    run(8);  // a friend who is in says hello
    greet("Mabel says hi and would love to know how the moon is");
    greet("Henrik is here");
    server.setRow(me(), "stats", "total_call_bingos", {{"name", "total_call_bingos"}, {"c", 12}});
    server.setRow(me(), "currencies", "210", {{"type", 210}, {"amount", 100}});
    send("Heartbeat");
    TabulonRowPtr mission = (*Game::Me())["missions"]->where("active", "=", 1)->first();
    ASSERT_TRUE(mission);
    SharedMissionToast::Make("mission_toast", mission, {});

    Ref<Toast> before;
    for (int i = 0; i < 5; ++i) {
        waitFor([&] { return Toast::Showing() && !(before == Toast::Showing()); }, 15);
        before = Toast::Showing();
        look("toast " + std::to_string(i), 1.2);
    }
}

TEST_F(ToastsJourney, OneThatIsDueAsMrOmbryBeginsToSpeakFindsItsPlaceBesideHisWords) {
    begin("settled");
    ASSERT_TRUE(waitFor([] { return Scene::current().find("quip"); }));
    greet("Mabel says hi");
    ASSERT_TRUE(waitFor([] { return Toast::Showing(); }));
    run(0.5);
    Vec2 words = Scene::current().find("quipText")->worldRect().centre();
    EXPECT_FALSE(Toast::Showing()->object().worldRect().contains(words));
}

TEST_F(ToastsJourney, OneThatIsDueBeforeTheBookOpensStandsAtOnceWhereItStays) {
    begin("settled");
    greet("Mabel says hi");
    ASSERT_TRUE(waitFor([] { return Toast::Showing(); }));
    Vec2 place = Toast::Showing()->object().worldPosition();
    run(2);
    ASSERT_TRUE(Toast::Showing());
    EXPECT_EQ(Toast::Showing()->object().worldPosition(), place) << "somebody rises there";
}

TEST_F(ToastsJourney, OneThatComesAsMrOmbryFallsSilentStaysWhereItIs) {
    begin("settled");
    ASSERT_TRUE(waitFor([] { return Scene::current().find("quip"); }));
    run(1);
    ASSERT_TRUE(waitFor([] { return Scene::current().find("quip")->scale().x < 0.9f; }));
    Template::find("shared/achievementToast")->copy().get<IAchevementClaimed>()->make(1, [] {});
    ASSERT_TRUE(Toast::Showing());
    Vec2 place = Toast::Showing()->object().worldPosition();
    run(2);
    ASSERT_TRUE(Toast::Showing());
    EXPECT_EQ(Toast::Showing()->object().worldPosition(), place) << "it goes where his words were";
}

TEST_F(ToastsJourney, OneThatADialogCutsShortComesBack) {
    begin("settled");
    run(8);
    greet("Mabel says hi");
    run(0.5);
    tap("knobs/shop");
    run(1);
    EXPECT_FALSE(shows("Mabel says hi"));
    back();
    run(1.5);
    EXPECT_FALSE(Toast::Showing()) << "he may be on his way to the next dialog";
    waitFor([&] { return shows("Mabel says hi"); });
    run(1);
    tap("knobs/shop");
    run(1);
    back();
    run(3);
    EXPECT_FALSE(Toast::Showing()) << "he has had a look at it by now";
}

TEST_F(ToastsJourney, OneThatIsDueAsPiecesFlyIntoHisPuzzleLetsHimSeeThat) {
    begin("settled");
    run(8);
    server.setRow(me(), "currencies", "15", {{"type", 15}, {"amount", 3}});
    send("EmptyRequest");
    greet("Mabel says hi");
    auto puzzleShows = [] { return Scene::current().findComponent<SharedPuzzle>() != nullptr; };
    ASSERT_TRUE(waitFor(puzzleShows));
    waitFor([&] { return Toast::Showing(); });
    EXPECT_FALSE(puzzleShows());
}
