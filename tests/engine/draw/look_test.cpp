#include "engine/draw/canvas_group.hpp"
#include "tests/engine/draw/screen.hpp"

namespace {
constexpr Colour red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1};

class LookTest : public ScreenTest {};

TEST_F(LookTest, ColoursPicturesAndGroups) {
    struct Case {
        const char* what;
        Look own, group;
        const char* expected;  // over blue
    };
    const Case cases[] = {
        {"as it is", {}, {}, "#FFFFFF"},
        {"tint", {red}, {}, "#FF0000"},
        {"tints multiply", {{1, 1, 0, 1}}, {{0, 1, 1, 1}}, "#00FF00"},
        {"half seen", {red.withAlpha(0.5f)}, {}, "#80007F"},
        {"opacities multiply", {red.withAlpha(0.5f)}, {{1, 1, 1, 0.5f}}, "#4000BF"},
        {"more than opaque", {red.withAlpha(1.4f)}, {}, "#FF0000"},
        {"covered in part", {red, green.withAlpha(0.5f)}, {}, "#7F8000"},
        {"covered by the group too", {red, green.withAlpha(1)}, {{}, blue.withAlpha(1)}, "#0000FF"},
        {"grey", {red, {1, 1, 1, 0}, 1}, {}, "#4C4C4C"},
        {"light", {red, {1, 1, 1, 0}, 0, 1}, {}, "#FF00FF"},
    };
    plain({0, 0}, {side, side}, blue);
    Object& parent = make({0, 0}, {side, side});
    auto& group = parent.add<CanvasGroup>();
    Image& image = plain({0, 0}, {side, side}, {}, &parent);
    for (const Case& one : cases) {
        image.setColour(one.own.tint);
        image.setOverlay(one.own.overlay);
        image.setGrey(one.own.grey);
        image.setLight(one.own.light);
        group.setColour(one.group.tint);
        group.setOverlay(one.group.overlay);
        EXPECT_EQ(pixel(9, 9), one.expected) << one.what;
    }
}

TEST_F(LookTest, MaterialsChangeWhoeverSharesThem) {
    auto material = std::make_shared<Material>("fade");
    Image& left = plain({0, 0}, {20, 20}, red);
    Image& right = plain({20, 0}, {20, 20}, red);
    left.setMaterial(material);
    right.setMaterial(material);
    material->setColour("_FadeColor", green);
    EXPECT_EQ(pixel(9, 9), "#FF0000");
    material->setNumber("_FadeAmount", 1);
    EXPECT_EQ(pixel(9, 9), "#00FF00");
    left.ownMaterial().setNumber("_FadeAmount", 0);
    EXPECT_EQ(pixel(9, 9), "#FF0000");
    EXPECT_EQ(pixel(29, 9), "#00FF00");
    right.setMaterial(nullptr);  // as many changes as the material had seen
    right.setGrey(1);
    right.setGrey(0);
    EXPECT_EQ(pixel(29, 9), "#FF0000");

    // A texture that covers the left half only; its tiling moves that out of sight.
    Picture cover(2, 1);
    cover.at(0, 0)[3] = 255;
    Image& covered = plain({0, 20}, {40, 40}, red);
    covered.setSprite(Sprite::of(std::make_shared<Texture>([] {
        Picture white(1, 1);
        std::fill(white.bytes.begin(), white.bytes.end(), uint8_t{255});
        return white;
    }())));
    covered.ownMaterial().setTexture(std::make_shared<Texture>(cover));
    EXPECT_EQ(pixel(2, 40), "#FF0000");
    EXPECT_EQ(pixel(37, 40), "#000000");
    covered.ownMaterial().setTiling({0, 1});
    EXPECT_EQ(pixel(37, 40), "#FF0000");
}
}  // namespace
