/*
 * Puts a scrolled tray through lazy and eager filling, clearing, scrolling to an item and the
 * pooling of items. The fixture registers its prefabs, copies a live list onto the UI layer and
 * keeps pointers to the scroll view and the tray. Tests fill the tray, let time pass, then compare
 * child counts, positions or the words that callbacks gave to tell() and take() hands back. Lazy
 * fills make their items in later frames, so nothing shows before a frame has run.
 */
#include "framework/lists/mono_tray2.hpp"

#include "engine/layout/groups.hpp"
#include "engine/ui/scroll_view.hpp"
#include "framework/pools/mono_pooler.hpp"
#include "tests/framework/ui_test.hpp"

namespace {
class TrayTest : public UiTest {
protected:
    TrayTest() {
        prefab("row", R"({"name": "row", "size": [400, 100], "MonoChicklet": {}})");
        prefab("big", R"({"name": "big", "size": [400, 300], "MonoChicklet": {}})");
        prefab("list", R"({"name": "list", "size": [400, 600], "ScrollView": {"_content": "tray"}, "Image": {},
            "children": [{"name": "tray", "anchor": "stretch-top", "pivot": [0.5, 1], "Column": {},
                          "FitContent": {"_width": false}, "MonoTray2": {"_chickletPrefabDefault": "row"}}]})");
        list = Template::find("list")->copy(CanvasManager::GetLayer(CanvasManager::Layer::UI)).get<ScrollView>();
        tray = list->content()->get<MonoTray2>();
        for (int i = 0; i < 1000; ++i) numbers.push_back(i);
    }
    size_t count() const { return tray->object().childCount(); }

    ScrollView* list;
    MonoTray2* tray;
    std::vector<int> numbers;
};
}  // namespace

TEST_F(TrayTest, LongListsGrowWhileTheirEndIsInSight) {
    // The 65 come as 3, 30, 30 and the last 2, so the count passes through 3, 33, 63 and 65.
    numbers.resize(65);
    std::vector<int> seen;
    tray->fillWithLazy<MonoChicklet>(numbers, {.size = 30, .first = 3},
                                     [&](MonoChicklet&, const int& number) { seen.push_back(number); });
    // The fill goes on over later frames, so it must not depend on the caller's list staying
    // filled.
    numbers.clear();
    EXPECT_EQ(count(), 0u);
    frames();
    EXPECT_EQ(seen.size(), 3u);
    // Three rows cover 300 of the list's 600, so the end still shows and one batch of 30 follows.
    frames(2);
    EXPECT_EQ(seen.size(), 33u);
    frames(5);
    EXPECT_EQ(seen.size(), 33u) << "the end has left the screen";
    for (int i = 0; i < 2; ++i) {
        list->setNormalised({0, 0});
        frames(3);
    }
    EXPECT_EQ(seen.size(), 65u);
    EXPECT_EQ(count(), 65u) << "no end is left behind";
    EXPECT_EQ(seen.back(), 64);
}

TEST_F(TrayTest, ClearingStopsEveryFill) {
    tray->fillWithLazy<MonoChicklet>(numbers);
    tray->fillWithLazy<MonoChicklet>(numbers);
    tray->clear();
    frames(3);
    EXPECT_EQ(count(), 0u);

    // From within an item, while the list fills.
    int made = 0;
    tray->fillWithLazy<MonoChicklet>(numbers, {}, [&](MonoChicklet&, const int&) {
        if (++made == 5) tray->clear();
    });
    frames(3);
    EXPECT_EQ(made, 5);
    EXPECT_EQ(count(), 0u);

    // With the whole list, too.
    tray->fillWithLazy<MonoChicklet>(numbers, {}, [&](MonoChicklet&, const int& number) {
        // The tray goes down with the list in the middle of its fill. Neither pointer may be used
        // after this, so the log alone is checked.
        if (number == 3) list->object().destroy();
    });
    frames(3);
    EXPECT_EQ(logged, "");
}

TEST_F(TrayTest, TakesWhatTheChooserMakes) {
    auto chicklets = tray->fillWith<MonoChicklet>(std::vector{1, 2, 3}, {}, [](int number) {
        // A null from the chooser falls back to the tray's default prefab, here the row for 1 and
        // 3.
        return number == 2 ? Helpers::CreatePrefab<MonoChicklet>("big") : nullptr;
    });
    ASSERT_EQ(chicklets.size(), 3u);
    EXPECT_EQ(chicklets[1]->object().height(), 300);
    EXPECT_EQ(chicklets[1]->object().siblingIndex(), 1u);

    tray->clear<MonoChicklet>([&](MonoChicklet& one) { tell(one.object().name().string()); });
    EXPECT_EQ(count(), 0u);
    tray->fillWithPrefabs<MonoChicklet>({"big", "row"}, [&](MonoChicklet& one, const TypeRowPtr& row) {
        tell(row->getString("key").string() + "=" + std::string((*one.data())["of"].text()));
    });
    EXPECT_THAT(take(), testing::EndsWith("big=big row=row "));
}

TEST_F(TrayTest, LeavesOutWhatCannotBeShown) {
    auto chicklets = tray->fillWith<MonoChicklet>(std::vector{1, 2, 3}, [](MonoChicklet&, int number) {
        // The throw costs item 2 alone: the result holds the other two without a null between
        // them.
        if (number == 2) throw std::runtime_error("no such thing");
    });
    EXPECT_THAT(chicklets, testing::ElementsAre(testing::NotNull(), testing::NotNull()));
    EXPECT_THAT(std::exchange(logged, ""), testing::HasSubstr("no such thing"));
}

TEST_F(TrayTest, ScrollsAnItemToItsPlace) {
    numbers.resize(40);
    // Index 400 lies past the end and falls back to 39. The 40 rows are 4000 high and scroll by
    // 3400 at most, which leaves the last one's top at 3900 - 3400 = 500.
    tray->fillWith<MonoChicklet>(numbers, {}, {}, 400, MonoTray2::Placement::First, 0.1);
    seconds(1);
    auto fromTop = [&](int index) {
        Object* item = tray->object().childAt(static_cast<size_t>(index));
        return list->object().worldRect().endY() - item->worldRect().endY();
    };
    EXPECT_NEAR(fromTop(39), 500, 0.5) << "the last one stands for all behind it";
    using To = MonoTray2::Placement;
    // With a view of 600 and a row of 100, the middle place is (600 - 100) / 2 = 250 and the
    // bottom one 600 - 100 = 500.
    for (auto [placement, expected] : {std::pair{To::First, 0}, {To::Center, 250}, {To::Last, 500}}) {
        tray->scrollToChicklet(20, placement, [this] { tell("there"); }, 0.5);
        // This request comes while the first scroll still runs and must not draw the list away
        // from item 20.
        tray->scrollToChicklet(400, placement);
        seconds(1);
        EXPECT_NEAR(fromTop(20), expected, 0.5);
        EXPECT_EQ(take(), "there ");
    }
    tray->scrollToChicklet(0, To::Last, {}, 0.5);
    seconds(1);
    EXPECT_NEAR(fromTop(0), 0, 0.5) << "no farther than the list goes";
}

TEST_F(TrayTest, PoolsGiveBackWhatWaitedLongest) {
    Object *first = MonoPooler::Get("row"), *second = MonoPooler::Get("row");
    auto* poolable = first->get<MonoPoolable>();
    poolable->onPoolEnter.add([this] { tell("in"); });
    poolable->onPoolExit.add([&] { tell("out" + std::to_string(poolable->poolAge())); });
    poolable->returnToPool();
    MonoPooler::Return(first);
    MonoPooler::Return(second);
    EXPECT_EQ(MonoPooler::PoolSize("row"), 2) << "parked once, however often it was returned";
    Scene::current().load("Game");
    frames();
    // The object parked first comes out first, and parked objects have to outlive the scene load.
    EXPECT_EQ(MonoPooler::Get("row"), first);
    EXPECT_EQ(take(), "in out2 ");
    EXPECT_TRUE(first->active());
    second->destroy();
    EXPECT_EQ(MonoPooler::PoolSize("row"), 0);
    MonoPooler::Create("panelless");
    EXPECT_EQ(MonoPooler::Get("panelless"), nullptr);
    MonoPooler::Return(nullptr);
}
