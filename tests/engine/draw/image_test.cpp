#include "tests/engine/draw/screen.hpp"

namespace {
class ImageTest : public ScreenTest {
protected:
    // 12 x 12: red corners of 4, green edges, blue middle.
    static SpritePtr framed(Sprite::Borders slice) {
        Picture picture(12, 12);
        for (int y = 0; y < 12; ++y)
            for (int x = 0; x < 12; ++x) {
                bool across = x < 4 || x >= 8, along = y < 4 || y >= 8;
                picture.at(x, y)[across && along ? 0 : across || along ? 1 : 2] = 255;
                picture.at(x, y)[3] = 255;
            }
        auto sprite = std::make_shared<Sprite>(*Sprite::of(std::make_shared<Texture>(picture)));
        sprite->slice = slice;
        return sprite;
    }
};

TEST_F(ImageTest, EdgesStaySharpWhereLittleOfTheMiddleShows) {
    Picture wide(256, 32);
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 256; ++x) {
            wide.at(x, y)[y < 4 ? 0 : 2] = 255;
            wide.at(x, y)[3] = 255;
        }
    auto sprite = std::make_shared<Sprite>(*Sprite::of(std::make_shared<Texture>(wide)));
    sprite->slice = {8, 8, 8, 8};
    Image& image = plain({0, 0}, {20, 32}, {});
    image.setSprite(sprite);
    for (int x : {2, 10, 17}) {
        EXPECT_EQ(pixel(x, 30), "#FF0000") << x;
        EXPECT_EQ(pixel(x, 26), "#0000FF") << x;
    }
}

TEST_F(ImageTest, CornersKeepTheirForm) {
    Image& image = plain({0, 0}, {48, 48}, {});
    image.setSprite(framed({4, 4, 4, 4}));
    // Far larger than the picture.
    EXPECT_EQ(pixel(1, 46), "#FF0000");
    EXPECT_EQ(pixel(24, 46), "#00FF00");
    EXPECT_EQ(pixel(24, 24), "#0000FF");
    // Smaller than its borders: they shrink together, and nothing else is left.
    image.object().setSize({4, 48});
    EXPECT_EQ(pixel(0, 0), "#FF0000");
    EXPECT_EQ(pixel(3, 0), "#FF0000");
    EXPECT_EQ(pixel(1, 24), "#00FF00");
    EXPECT_EQ(pixel(1, 10), "#00FF00");
    // Stretches sideways only: everything else grows with the height.
    image.setSprite(framed({4, 4, 0, 0}));
    image.object().setSize({60, 24});
    EXPECT_EQ(pixel(6, 1), "#FF0000");
    EXPECT_EQ(pixel(30, 1), "#00FF00");
    EXPECT_EQ(pixel(30, 12), "#0000FF");
}

TEST_F(ImageTest, FillsInPart) {
    using enum Image::Fill;
    using enum Image::Origin;
    struct Case {
        Image::Fill fill;
        Image::Origin origin;
        bool clockwise;
        float amount;
        Vec2 shown, hidden;
    };
    const Case cases[] = {
        {Horizontal, Left, true, 0.25f, {8, 32}, {24, 32}},    {Horizontal, Right, true, 0.25f, {56, 32}, {40, 32}},
        {Vertical, Bottom, true, 0.25f, {32, 8}, {32, 24}},    {Vertical, Top, true, 0.25f, {32, 56}, {32, 40}},
        {Quarter, BottomLeft, true, 0.5f, {10, 40}, {40, 10}}, {Quarter, BottomLeft, false, 0.5f, {40, 10}, {10, 40}},
        {Quarter, TopRight, true, 0.5f, {54, 24}, {24, 54}},   {Half, Left, true, 0.5f, {10, 60}, {10, 4}},
        {Half, Bottom, true, 0.5f, {4, 10}, {60, 10}},         {Around, Top, true, 0.25f, {48, 48}, {16, 48}},
        {Around, Top, false, 0.25f, {16, 48}, {48, 48}},       {Around, Top, true, 0.75f, {16, 16}, {16, 48}},
        {Around, Left, true, 0.25f, {16, 48}, {16, 16}},       {Around, Bottom, true, 0, {-1, -1}, {48, 48}},
    };
    Image& image = plain({0, 0}, {side, side}, {});
    image.setSprite(framed({4, 4, 4, 4}));
    for (const Case& one : cases) {
        image.setFill(one.fill, one.origin, one.clockwise);
        image.setFillAmount(one.amount);
        std::string what = std::to_string(&one - cases);
        if (one.shown.x >= 0) {
            EXPECT_NE(pixel(one.shown.x, one.shown.y), "#000000") << what;
        }
        EXPECT_EQ(pixel(one.hidden.x, one.hidden.y), "#000000") << what;
    }
    image.setFillAmount(7);
    EXPECT_EQ(image.fillAmount(), 1);
}

TEST_F(ImageTest, KeepsItsAspectAndShowsWhatIsDrawnOnIt) {
    Image& image = plain({0, 0}, {64, 32}, {});
    auto texture = std::make_shared<Texture>(Picture(2, 2));
    image.setSprite(Sprite::of(texture));
    EXPECT_EQ(pixel(32, 16), "#000000");
    std::fill(texture->edit().bytes.begin(), texture->edit().bytes.end(), uint8_t{255});
    EXPECT_EQ(pixel(32, 16), "#FFFFFF");
    EXPECT_EQ(pixel(8, 16), "#FFFFFF");
    image.setKeepsAspect(true);
    image.object().setPivot({0.5f, 0.5f});
    image.object().setAnchoredPosition({32, 16});
    EXPECT_EQ(pixel(8, 16), "#000000");
    EXPECT_EQ(pixel(32, 16), "#FFFFFF");
}
}  // namespace
