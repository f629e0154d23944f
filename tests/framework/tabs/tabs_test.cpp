/*
 * Tests tab bars filled from maps of data, and fixed tabs that share a controller. A bar makes one
 * tab from the prefab for each map, keeps one of them chosen and reports changes, which the
 * fixture logs as "+id" and "-id". The badges depend on counters and events given in the same
 * maps, and a requirement can add or remove a tab while the bar is live. The helper names() writes
 * the tabs in order with "!" behind the chosen one.
 */
#include "data/ml/features/feature_link.hpp"
#include "engine/files/memory_folder.hpp"
#include "framework/tabs/chicklet_tab.hpp"
#include "framework/tabs/shared_tab.hpp"
#include "tests/data/ml/rules_test.hpp"
#include "tests/framework/ui_test.hpp"

namespace {
constexpr const char* barJson =
    R"({"name": "bar", "size": [900, 100], "Row": {}, "MonoTray2": {"_chickletPrefabDefault": "tab"},
    "TabControl": {"_enableReqMlListeners": true}})";
constexpr const char* tabJson = R"({"name": "tab", "Image": {}, "Button": {"_tap": "tapMe"},
    "ChickletTab": {"_activeArt": "on", "_nameDisplays": ["name"], "_counter": "badge", "_text": "count"},
    "children": [{"name": "on"}, {"name": "name", "Label": {}}, {"name": "badge", "children": [{"name": "count", "Label": {}}]}]})";

std::vector<Map> items(const std::vector<int>& ids) {
    std::vector<Map> maps;
    for (int id : ids) maps.push_back({{"id", id}, {"name", "t" + std::to_string(id)}});
    return maps;
}
std::string names(const TabControl& bar) {
    std::string names;
    // Reads each tab's own flag, so a hidden parent does not change the result.
    for (auto* tab : bar.object().getAllBelow<ChickletTab>())
        names += tab->find("name")->get<Label>()->text().string() + (tab->find("on")->activeSelf() ? "! " : " ");
    return names;
}

class TabsTest : public UiTest {
protected:
    TabsTest() { prefab("tab", tabJson); }
    TabControl& bar() {
        Object* layer = CanvasManager::GetLayer(CanvasManager::Layer::UI);
        auto& bar = *Template::read("bar", barJson)->copy(layer).get<TabControl>();
        // The listeners go in before the bar is filled, since filling already selects a tab.
        bar.onTabSelected.add([&](int32_t id) { tell("+" + std::to_string(id)); });
        bar.onTabDeselected.add([&](int32_t id) { tell("-" + std::to_string(id)); });
        return bar;
    }
    Robot robot;
};
}  // namespace

TEST_F(TabsTest, ABarKeepsOneTabChosen) {
    TabControl& tabs = bar();
    // Nothing was asked for, yet the tab with id 1 is chosen and not the first one.
    tabs.fillWith(items({0, 1, 2}));
    EXPECT_EQ(names(tabs), "t0 t1! t2 ");
    EXPECT_EQ(take(), "+1 ");
    tabs.selectById(1);
    EXPECT_EQ(take(), "");
    // The tabs need a frame to be laid out before a tap can find its place.
    frames();
    robot.tapAt(tabs.getTab(2)->object().toWorld({}));
    EXPECT_EQ(names(tabs), "t0 t1 t2! ");
    EXPECT_EQ(take(), "-1 +2 ");
    tabs.selectById(-1);
    tabs.selectById(7);
    EXPECT_EQ(take(), "") << "no such tab";

    tabs.clear();
    // No tab has id 1 now, so the number is taken as a place counted from 0, which is the tab with
    // id 11.
    tabs.setDesiredTabId(1);
    tabs.fillWith(items({10, 11, 12}));
    EXPECT_EQ(names(tabs), "t10 t11! t12 ") << "without such an id, its place";
}

TEST_F(TabsTest, ABadgeCounts) {
    struct Letters : ICounted {
        int32_t count() const override { return number; }
        int32_t number = 0;
    } letters;
    TabControl& tabs = bar();
    tabs.fillWith({Map{{"id", 1}, {"alert", Value::box(Ref<Tracked>(&letters))}}});
    Object* badge = tabs.getTab(1)->find("badge");
    // Zero hides the badge, one shows a bare "!" and larger numbers are written with separators.
    // The last pair checks that a badge that was shown is hidden again.
    for (auto [number, shown] : {std::pair{0, ""}, {1, "!"}, {1234, "1,234"}, {0, ""}}) {
        letters.number = number;
        // The badge reads the number anew when it is told of the update.
        letters.onUpdate();
        EXPECT_EQ(badge->activeSelf() ? badge->getBelow<Label>()->text().string() : "", shown);
    }
}

TEST_F(TabsTest, ABadgeIsHiddenOutsideItsEventAndTheFriendsHaveTheirOwn) {
    struct Three : ICounted {
        int32_t count() const override { return 3; }
    } three;
    struct Ended : ScheduledOperation {
        int32_t id() const override { return 0; }
        int32_t series() const override { return 0; }
        bool active() const override { return false; }
        bool ended() const override { return true; }
        int32_t startTime() const override { return 0; }
        int32_t endTime() const override { return 0; }
        int32_t promoTime() const override { return 0; }
        int32_t firstTypeId() const override { return 0; }
    } event;
    struct Alerts : AlertLink {
        ICounted* alert(std::string_view) override { return friends; }
        ICounted* friends = nullptr;
    };
    AlertLink::use<Alerts>().friends = &three;
    Value sum = Value::box(Ref<Tracked>(&three));
    TabControl& tabs = bar();
    // The first two tabs have the same count of 3, but the ended event hides the second one's
    // badge. The third has no counter in its map and gets one through AlertLink, by way of its
    // name.
    tabs.fillWith({Map{{"id", 1}, {"alerts", sum}},
                   Map{{"id", 2}, {"alerts", sum}, {"liveOp", Value::box(Ref<Tracked>(&event))}},
                   Map{{"id", 3}, {"name", "Friends"}}});
    for (int id : {1, 2, 3}) EXPECT_EQ(tabs.getTab(id)->find("badge")->activeSelf(), id != 2) << id;
}

TEST_F(TabsTest, FixedTabsShareAController) {
    Object* layer = CanvasManager::GetLayer(CanvasManager::Layer::UI);
    Object& row = Template::read("row", R"({"name": "row", "children": [
        {"name": "a", "SharedTab": {"_stateOn": "a/on"}, "children": [{"name": "on"}]},
        {"name": "b", "SharedTab": {"_stateOn": "b/on"}, "children": [{"name": "on"}]}]})")
                      ->copy(layer);
    auto* a = row.child("a")->get<SharedTab>();
    auto* b = row.child("b")->get<SharedTab>();
    // Tab a is listed twice, yet choosing it is reported once. Tab b is the one chosen at the
    // start, which is not reported.
    auto controller = SharedTabController::Make({a, b, a}, *b);
    controller->OnTabSelected.add([&](SharedTab& tab) { tell(tab.object().name().view()); });
    // One number for both tabs: 10 means that a alone is on, 1 that b alone is.
    auto on = [&] { return row.child("a/on")->activeSelf() * 10 + row.child("b/on")->activeSelf(); };
    EXPECT_EQ(on(), 1);
    b->selectTab();
    EXPECT_EQ(take(), "");
    a->selectTab();
    EXPECT_EQ(take(), "a ");
    EXPECT_EQ(on(), 10);
}

TEST_F(RulesTest, TabsComeAndGoWithTheirRequirements) {
    auto folder = std::make_unique<MemoryFolder>();
    // This fixture is not the one that registers the tab prefab, so the template has to be in the
    // resources before the bar is filled.
    folder->write("templates/tab.json", tabJson);
    Files::useResources(std::move(folder));
    TabControl& tabs = *Template::read("bar", barJson)->copy().get<TabControl>();
    std::vector<Map> maps = items({1, 2, 3});
    // Tab 2 needs an amount above 100, so 101 brings it in and 5 takes it out.
    maps[1].set("req_ml", Json::read(R"([{"type": "cell", "rowSet": "currencies", "rowKey": 1, "column": "amount",
                                          "operator": ">", "target": 100}])"));
    tabs.fillWith(maps);
    EXPECT_EQ(names(tabs), "t1! t3 ");
    // Repeated, since the bar has to go on listening after the tab has come and gone. Each round
    // the tab returns to its place between the others, and when it leaves while chosen, the choice
    // goes back to t1.
    for (int i = 0; i < 3; ++i) {
        set("currencies", 1, "amount", 101);
        EXPECT_EQ(names(tabs), "t1! t2 t3 ");
        tabs.selectById(2);
        set("currencies", 1, "amount", 5);
        EXPECT_EQ(names(tabs), "t1! t3 ") << "the chosen one has gone";
    }
}

TEST_F(TabsTest, TheEndsOfALeaderboardHaveEdges) {
    // Replaces the fixture's tab prefab, so it has to come before the bar is filled. The image has
    // no sprite of its own, and any sprite found below was set as an edge.
    prefab("tab", R"({"name": "tab", "Image": {}, "ChickletTabLeaderboard": {"_inActive": "tab",
        "_edgeTabs": ["ui/tab", "ui/tab-on", "ui/panel", "ui/panel-on"]}})");
    TabControl& tabs = bar();
    tabs.fillWith({Map{{"id", 0}, {"name", "Room"}, {"tab_state", "StateScores"}}, Map{{"id", 1}, {"name", "Today"}},
                   Map{{"id", 2}, {"name", "Friends"}}});
    EXPECT_EQ(TabControl::getStateFromTab(*tabs.getTab(0)), "StateScores");
    frames();
    auto edge = [&](int id) { return tabs.getTab(id)->object().get<Image>()->sprite() != nullptr; };
    // The first and the last tab get an edge, the one between them none.
    EXPECT_TRUE(edge(0) && !edge(1) && edge(2));
}
