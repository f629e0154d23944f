#include "engine/draw/canvas_group.hpp"
#include "engine/draw/mask.hpp"
#include "engine/draw/paint/draw_order.hpp"
#include "tests/engine/draw/screen.hpp"

namespace {
constexpr Colour pureRed{1, 0, 0, 1}, pureGreen{0, 1, 0, 1};

// Draws before or after everything else.
class Layer : public DrawGroup {
    REGISTERED_CLASS
public:
    int order = 0;
    std::optional<int> drawOrder() const override { return order; }
};
const ClassInfo Layer::info("TestLayer", &DrawGroup::info, makes<Layer>());

class DrawOrderTest : public ScreenTest {
protected:
    Graphic* touched(Vec2 point) {
        DrawOrder::current().collect(scene.root());
        auto found = DrawOrder::current().at(point);
        return found.empty() ? nullptr : found[0];
    }
};

TEST_F(DrawOrderTest, MasksCutWhatOneSeesAndTouches) {
    Object& outer = make({10, 10}, {40, 40});
    Mask& mask = outer.add<Mask>();
    Object& inner = make({20, 0}, {40, 40}, &outer);
    inner.add<Mask>();
    Image& image = plain({-60, -60}, {200, 200}, pureRed, &inner);

    struct Case {
        const char* what;
        Vec2 point;
        bool shown;
    };
    auto check = [&](std::initializer_list<Case> cases) {
        for (const Case& one : cases) {
            EXPECT_EQ(pixel(one.point.x, one.point.y), one.shown ? "#FF0000" : "#000000") << one.what;
            EXPECT_EQ(touched(one.point), one.shown ? &image : nullptr) << one.what;
        }
    };
    check({{"in both", {31, 11}, true}, {"left of the inner", {29, 30}, false}, {"beyond the outer", {51, 30}, false}});
    EXPECT_EQ(renderer->statistics().batches, 1) << "upright rectangles need no stencil";

    inner.setRotation(45);  // now a diamond that stands on its lower left corner
    check({{"in the turned one", {30, 30}, true}, {"beside its foot", {40, 12}, false}});

    inner.setRotation(0);
    mask.setShape(Mask::Shape::Rounded);
    mask.setRadius(20);
    check({{"in the round", {40, 30}, true}, {"in its cut corner", {48, 12}, false}});

    // What comes after the masks is whole again.
    plain({0, 0}, {side, side}, pureGreen);
    EXPECT_EQ(pixel(48, 12), "#00FF00");
}

TEST_F(DrawOrderTest, APictureMasksWhereItIsOpaque) {
    Picture half(2, 1);
    std::fill(half.bytes.begin(), half.bytes.begin() + 4, uint8_t{255});
    Image& shape = plain({0, 0}, {40, 40}, pureGreen);
    shape.setSprite(Sprite::of(std::make_shared<Texture>(half)));
    Mask& mask = shape.object().add<Mask>();
    mask.setShape(Mask::Shape::Picture);
    plain({0, 0}, {40, 20}, pureRed, &shape.object());
    EXPECT_EQ(pixel(5, 5), "#FF0000");
    EXPECT_EQ(pixel(5, 30), "#00FF00");
    EXPECT_EQ(pixel(35, 5), "#000000");
    mask.setShowsPicture(false);
    EXPECT_EQ(pixel(5, 30), "#000000");
    mask.setEnabled(false);
    EXPECT_EQ(pixel(35, 5), "#FF0000");
}

TEST_F(DrawOrderTest, LaterSiblingsAndHigherLayersLieOnTop) {
    Object& first = plain({0, 0}, {20, 20}, pureRed).object();
    Object& second = plain({0, 0}, {20, 20}, pureGreen).object();
    EXPECT_EQ(pixel(5, 5), "#00FF00");
    first.toFront();
    EXPECT_EQ(pixel(5, 5), "#FF0000");
    Layer& layer = second.add<Layer>();
    layer.order = 5;
    EXPECT_EQ(pixel(5, 5), "#00FF00");
    EXPECT_EQ(touched({5, 5}), second.get<Graphic>());
    layer.order = -1;
    EXPECT_EQ(pixel(5, 5), "#FF0000");
    first.add<CanvasGroup>().setTakesTaps(false);
    EXPECT_EQ(touched({5, 5}), second.get<Graphic>());
    first.destroy();
    EXPECT_EQ(pixel(5, 5), "#00FF00");
}

TEST_F(DrawOrderTest, DrawsOnlyWhatIsNew) {
    std::vector<Object*> row;
    for (int i = 0; i < 4; ++i) row.push_back(&plain({i * 10.f, 0}, {10, 10}, pureRed).object());
    auto shown = [&] {
        std::string colours;
        for (int i = 0; i < 4; ++i) colours += pixel(i * 10.f + 5, 5) == "#FF0000" ? 'r' : '-';
        return colours;
    };
    EXPECT_EQ(shown(), "rrrr");
    EXPECT_EQ(renderer->statistics().frames, 1);
    row[1]->setActive(false);
    EXPECT_EQ(shown(), "r-rr");
    row[2]->setAnchoredPosition({10, 0});
    EXPECT_EQ(shown(), "rr-r");
    row[1]->setActive(true);
    row[0]->destroy();
    EXPECT_EQ(shown(), "-r-r");
    EXPECT_EQ(renderer->statistics().frames, 4);
}
}  // namespace
