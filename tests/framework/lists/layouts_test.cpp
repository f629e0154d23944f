/*
 * Builds small object trees from JSON and checks what the list and layout components make of them:
 * places, sizes, what is hidden, which list a drag moves and which prefab is opened. The fixture's
 * make() writes the template and puts a copy on the UI layer. Tests of automatic layout let a
 * frame pass before they read the places, while setup, drags and taps are checked right after the
 * call.
 */
#include "engine/layout/layout.hpp"
#include "engine/ui/button.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/dialogs/template_invokers.hpp"
#include "framework/lists/layout/layout_controllers.hpp"
#include "framework/lists/scroll_views.hpp"
#include "tests/framework/ui_test.hpp"

namespace {
class LayoutsTest : public UiTest {
protected:
    Object& make(const std::string& json) {
        Files::resources().write("templates/it.json", json);
        // Each call writes the same file name, so templates already read must be forgotten, or a
        // second make() in a test could return the first tree.
        Template::forgetAll();
        return Template::find("it")->copy(CanvasManager::GetLayer(CanvasManager::Layer::UI));
    }
    static void fill(Object& parent, int count) {
        parent.destroyChildren();
        for (int i = 0; i < count; ++i) Object::make("child", &parent);
    }
};
}  // namespace

TEST_F(LayoutsTest, CirclesAndArcs) {
    struct Case {
        const char* set;
        std::vector<Vec2> places;
    } cases[] = {
        {R"("_placementDirection": "CounterClockswise")", {{150, 0}, {0, 150}, {-150, 0}, {0, -150}}},
        {R"("_objectSpread": "SemiCircle", "_startPostion": "Left")", {{-150, 0}, {0, 150}, {150, 0}}},
        {R"("_objectSpread": "QuaterCircle", "_startPostion": "Top")", {{0, 150}}},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.set);
        Object& circle = make(R"({"RadialLayoutGroup": {"radius": 1.5, )" + std::string(c.set) + "}}");
        fill(circle, static_cast<int>(c.places.size()));
        frames();
        // The places come from angles, so a small rounding error is allowed.
        for (size_t i = 0; i < c.places.size(); ++i)
            EXPECT_LT(distance(circle.childAt(i)->localPosition(), c.places[i]), 0.01f) << i;
    }
}

TEST_F(LayoutsTest, GridsFitTheirChildren) {
    // Two rows need half the children as columns, rounded up and kept between 2 and 5: 7 gives 3.5
    // and so 4, 12 gives 6 and is held at 5, 2 gives 1 and is raised to 2.
    for (auto [children, columns] : {std::pair{7, 4}, {12, 5}, {2, 2}}) {
        Object& grid = make(R"({"size": [1000, 1000], "Grid": {"_cell": [100, 100]},
                                "GridController": {"_contraintMin": 2, "_constraintMax": 5, "_numRows": 2}})");
        fill(grid, children);
        frames();
        float row = grid.childAt(0)->localPosition().y;
        // Children of the first row share the height of the first child, so counting them gives
        // the columns.
        auto inFirst = [&](Object* child) { return child->localPosition().y == row; };
        auto all = grid.children();
        EXPECT_EQ(std::count_if(all.begin(), all.end(), inFirst), columns) << children;
    }
}

TEST_F(LayoutsTest, ARowsDataSetsItsList) {
    Object& list = make(R"({"name": "it", "Row": {"_padding": [1, 2, 3, 4]}, "LayoutElement": {},
                            "BoundsController": {"_padding": "it", "_spacing": "it", "_size": "it"}})");
    auto* row = list.get<Row>();
    // The spacing of 15 comes out as 7, half of it without the fraction. The text 20 is read as a
    // number and replaces only the third padding value, and the width is set while the height
    // keeps its -1.
    list.get<BoundsController>()->setup({{"spacing", 15}, {"padding_top", "20"}, {"max_width", 300}});
    EXPECT_EQ(row->spacing(), 7);
    EXPECT_EQ(row->padding(), (Padding{1, 2, 20, 4}));
    EXPECT_EQ(list.get<LayoutElement>()->preferred(), (Vec2{300, -1}));
}

TEST_F(LayoutsTest, HidesWhatALongListDoesNotShow) {
    Object& list = make(R"({"size": [400, 300], "ScrollView": {"_content": "tray"},
        "ScrollViewHideChildren": {"_monoTrays": ["tray"]},
        "children": [{"name": "tray", "anchor": "stretch-top", "pivot": [0.5, 1], "Column": {},
                      "FitContent": {"_width": false}, "MonoTray2": {}}]})");
    Object& tray = *list.child("tray");
    for (int i = 0; i < 20; ++i) Object::make("content", &Object::make("slot", &tray));
    frames();
    auto* view = list.get<ScrollView>();
    // Scrolls to the far end, where three of the twenty slots are in view, the last one among
    // them.
    view->setNormalised({0, 0});
    auto slots = tray.children();
    // Only the content inside a slot is switched off. The slot itself stays, so the column keeps
    // its length and the scroll position its meaning.
    auto shows = [](Object* slot) { return slot->childAt(0)->activeSelf(); };
    EXPECT_EQ(std::count_if(slots.begin(), slots.end(), shows), 3);
    EXPECT_TRUE(shows(slots.back()));
    EXPECT_EQ(logged, "");
}

TEST_F(LayoutsTest, AQuickSlantingDragMovesBothLists) {
    Object& outer = make(R"({"size": [400, 300], "ScrollView": {"_content": "page"}, "children": [
        {"name": "page", "size": [400, 900], "children": [
            {"name": "inner", "size": [400, 100], "InnerScrollView": {"_content": "row", "_horizontal": true, "_vertical": false},
             "children": [{"name": "row", "size": [1200, 100]}]}]}]})");
    auto& inner = *outer.getBelow<InnerScrollView>();
    Object &page = *outer.child("page"), &row = *inner.content();
    PointerEvent finger;
    finger.start = finger.position = {900, 500};
    // Moves the finger and returns how far the row went sideways and the page up or down, each
    // counted from before this move.
    auto drag = [&](Vec2 by) {
        Vec2 before{row.anchoredPosition().x, page.anchoredPosition().y};
        finger.moved = by;
        finger.position += by;
        inner.onDrag(finger);
        return Vec2{row.anchoredPosition().x, page.anchoredPosition().y} - before;
    };
    // The drag begins 10 to the side of its start, so it belongs to the inner, sideways list.
    finger.position.x += 10;
    inner.onDragBegin(finger);
    // A rise of 5 on 30 is too flat to move the page, while 20 on 20 and 16 on 20 move both. The
    // last flat move shows that this is decided anew for each move and not kept from the one
    // before.
    EXPECT_EQ(drag({30, 5}), (Vec2{30, 0}));
    EXPECT_EQ(drag({20, 20}), (Vec2{20, 20}));
    EXPECT_EQ(drag({20, 16}), (Vec2{20, 16}));
    EXPECT_EQ(drag({30, 5}), (Vec2{30, 0}));
    inner.onDragEnd(finger);
}

TEST_F(LayoutsTest, TemplatesOpenTemplates) {
    prefab("note", R"({"name": "note", "MonoModal": {}})");
    prefab("wide", R"({"name": "wide"})");
    Object& button =
        make(R"({"name": "shop", "Button": {"_tap": "tapOpenModal"}, "OpenModal": {"_modalKey": "note"}})");
    button.get<Button>()->tap();
    EXPECT_EQ(MonoModal::OpenModals().size(), 1u);
    // An unknown key opens nothing; the log names the key and the object that asked for it.
    make(R"({"name": "shop", "OpenModal": {"_modalKey": "nothing"}})").get<OpenModal>()->tapOpenModal();
    EXPECT_THAT(logged, testing::HasSubstr("nothing\nOn a gameObject called shop"));

    // The value big of this setting picks the entry with the same layoutName, so the prefab wide
    // is made and not note.
    table("settings", R"({"1": {"name": "lobby_layout", "value": "big"}})");
    Object& screen = make(R"({"PrefabStringInvoker": {"settingSwitch": "lobby_layout", "prefabPaths": [
        {"layoutName": "small", "prefabPath": "note"}, {"layoutName": "big", "prefabPath": "wide"}]}})");
    Ref<Object> made = screen.get<PrefabInvoker>()->target();
    ASSERT_TRUE(made) << logged;
    EXPECT_EQ(made->name(), "wide");
    // What the invoker made belongs to the screen and must go with it, which turns the Ref false.
    screen.destroy();
    frames();
    EXPECT_FALSE(made);
}
