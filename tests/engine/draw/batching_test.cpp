#include "base/time/random.hpp"
#include "engine/draw/blur_behind.hpp"
#include "engine/draw/mask.hpp"
#include "tests/engine/draw/screen.hpp"

namespace {
class BatchingTest : public ScreenTest {
protected:
    // Each on a texture of its own.
    static SpritePtr picture(const Colour& colour, bool opaque = false) {
        Picture pixels(1, 1);
        uint32_t packed = colour.packed();
        std::memcpy(pixels.bytes.data(), &packed, 4);
        auto made = std::make_shared<Sprite>(*Sprite::of(std::make_shared<Texture>(pixels)));
        made->opaque = opaque;
        if (colour.a == 1) made->solid = {0, 0, 1, 1};
        return made;
    }
    static Image& show(const SpritePtr& sprite, Vec2 at, Vec2 size, Object* parent = nullptr) {
        Image& image = plain(at, size, {}, parent);
        image.setSprite(sprite);
        return image;
    }
    int calls() {
        renderer->draw(scene);
        return renderer->statistics().batches;
    }
    const Colour colours[3] = {{1, 0, 0, 1}, {0, 1, 0, 1}, {0, 0, 1, 1}};
    const SpritePtr pictures[3] = {picture(colours[0]), picture(colours[1]), picture(colours[2])};
};

TEST_F(BatchingTest, AHundredCellsOfThreeLayersTakeThreeCalls) {
    for (int cell = 0; cell < 100; ++cell)
        for (int layer = 0; layer < 3; ++layer)
            show(pictures[layer], Vec2{cell % 10 * 6.f + layer, cell / 10 * 6.f}, {6.f - 2 * layer, 6});
    EXPECT_EQ(calls(), 3);
    EXPECT_EQ(pixel(54, 57) + pixel(55, 57) + pixel(56, 57), "#FF0000#00FF00#0000FF");
}

TEST_F(BatchingTest, WhateverIsSortedTheLaterLiesOnTop) {
    Random random;
    random.seed(8);
    auto some = [&](int from, int to) { return static_cast<float>(random.integer(from, to)); };
    std::vector<std::pair<Rect, Colour>> shapes;
    for (int i = 0; i < 150; ++i) {
        Rect rect{some(-8, side), some(-8, side), some(1, 16), some(1, 16)};
        if (i % 30 == 29) rect = i % 60 == 29 ? Rect{-1, 0, side + 2, rect.height} : Rect{rect.x, 0, side, side};
        int which = static_cast<int>(some(0, 3));
        Object* parent = nullptr;
        if (i % 5 == 0) {  // a mask that needs the stencil, and cuts half of it
            parent = &make({0, 0}, {side, rect.y + 4});
            parent->add<Mask>().setShape(Mask::Shape::Rounded);
        }
        i % 4 ? show(pictures[which], rect.position(), rect.size(), parent)
              : plain(rect.position(), rect.size(), colours[which], parent);
        shapes.emplace_back(parent ? rect.common(parent->worldRect()) : rect, colours[which]);
    }
    calls();  // what a picture hides is left out as soon as its pixels are there, and something moves
    show(pictures[0], {-9, -9}, {1, 1});
    for (float y = 0; y < side; ++y)
        for (float x = 0; x < side; ++x) {
            Colour top = Colour::black;
            for (auto& [rect, colour] : shapes)
                if (rect.contains({x, y})) top = colour;
            ASSERT_EQ(pixel(x, y), top.html()) << x << ", " << y;
        }
}

TEST_F(BatchingTest, NothingIsDrawnOffTheScreenOrUnderWhatCoversIt) {
    show(pictures[0], {0, 0}, {10, 10});
    Image& cover = show(picture(colours[2], true), {-5, 0}, {side + 5, side});
    calls();  // its pixels come with this one
    show(pictures[1], {side, 0}, {10, 10});
    EXPECT_EQ(calls(), 1);
    cover.setAlpha(0.6f);
    EXPECT_EQ(pixel(5, 5), "#660099");
    cover.setAlpha(1);
    cover.setLight(1);
    EXPECT_EQ(pixel(5, 5), "#FF00FF");
    cover.setLight(0);
    cover.object().setAnchoredPosition({1, 0});
    EXPECT_EQ(pixel(0, 5), "#FF0000");
}

TEST_F(BatchingTest, WhatAPictureCoversShowsUntilItHasCome) {
    bool here = false;
    Picture blue(1, 1);
    uint32_t packed = colours[2].packed();
    std::memcpy(blue.bytes.data(), &packed, 4);
    auto late =
        std::make_shared<Sprite>(*Sprite::of(std::make_shared<Texture>(1, 1, [&] { return here ? blue : Picture(); })));
    late->opaque = true;
    show(pictures[0], {0, 0}, {side, side});
    show(late, {0, 0}, {side, side});
    EXPECT_EQ(pixel(5, 5), "#FF0000");
    here = true;
    EXPECT_EQ(pixel(5, 5), "#0000FF");
}

TEST_F(BatchingTest, OnlyWhatShowsBesideSolidPaperIsFilled) {
    auto fills = [&] {
        renderer->draw(scene);
        return renderer->statistics().fills * side * side;
    };
    Image& behind = show(pictures[0], {0, 0}, {side, side});
    Image& paper = show(pictures[1], {15, 15}, {34, 34});
    EXPECT_EQ(fills(), 64 * 64 + 34 * 34);  // its pixels may still be on their way
    paper.object().setAnchoredPosition({14, 15});
    EXPECT_EQ(fills(), 64 * 64 - 32 * 32 + 34 * 34);
    behind.object().setRotation(10);
    EXPECT_LT(fills(), 64 * 64 - 32 * 32 + 34 * 34 + 1);
    EXPECT_EQ(pixel(13, 30) + pixel(14, 30) + pixel(47, 30) + pixel(48, 30), "#FF0000#00FF00#00FF00#FF0000");
    behind.object().setRotation(0);

    paper.setAlpha(0.6f);
    EXPECT_EQ(fills(), 64 * 64 + 34 * 34);
    EXPECT_EQ(pixel(30, 30), "#669900");
    paper.setAlpha(1);
    paper.setLight(1);
    EXPECT_EQ(pixel(30, 30), "#FFFF00");
    paper.setLight(0);
    paper.object().setRotation(45);
    EXPECT_EQ(pixel(30, 18), "#FF0000");
}

TEST_F(BatchingTest, ABlurIsOnlyFilledWhereItShows) {
    show(pictures[0], {0, 0}, {side, side});
    make({0, 0}, {side, side}).add<BlurBehind>();
    Image& paper = show(pictures[1], {15, 15}, {34, 34});
    calls();
    paper.object().setAnchoredPosition({14, 15});
    float whole = calls() ? renderer->statistics().fills : 0;
    EXPECT_EQ(pixel(14, 30) + pixel(30, 30) + pixel(50, 30), "#00FF00#00FF00#FF0000");
    paper.setAlpha(0.6f);
    calls();
    EXPECT_EQ((renderer->statistics().fills - whole) * side * side, 32 * 32);
    EXPECT_EQ(pixel(30, 30), "#669900");
}

TEST_F(BatchingTest, ClearPartsOfAPictureAreNotFilled) {
    Picture ring(32, 32);
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 32; ++x)
            if (x < 8 || x >= 24 || y < 8 || y >= 24) std::memset(ring.at(x, y), 255, 4);
    auto sprite = std::make_shared<Sprite>(*Sprite::of(std::make_shared<Texture>(ring)));
    show(sprite, {0.4f, 0}, {48, 48}).setColour({1, 0, 0, 0.5f});
    calls();
    EXPECT_EQ(renderer->statistics().fills * side * side, 48 * 48);
    Picture whole = renderer->read();
    sprite->inked = {{0, 0, 32, 10}, {0, 22, 32, 10}, {0, 10, 10, 12}, {22, 10, 10, 12}};
    show(pictures[0], {-9, -9}, {1, 1});  // something moves
    calls();
    EXPECT_EQ(renderer->statistics().fills * side * side, 48 * 48 - 18 * 18);
    EXPECT_EQ(std::memcmp(renderer->read().bytes.data(), whole.bytes.data(), whole.bytes.size()), 0);
}

TEST_F(BatchingTest, WhatAMaskCutsOffIsNotFilled) {
    Object& window = make({10, 10}, {20, 20});
    window.add<Mask>().setShape(Mask::Shape::Rounded);
    Image& behind = show(pictures[0], {-10, -10}, {side, side}, &window);
    calls();
    float round = renderer->statistics().fills * side * side;
    EXPECT_EQ(pixel(20, 20) + pixel(31, 20), "#FF0000#000000");
    behind.object().setActive(false);
    calls();
    EXPECT_EQ(round - renderer->statistics().fills * side * side, 20 * 20);
}

TEST_F(BatchingTest, ABlurSoftensWhatIsBehindItAndNothingElse) {
    renderer->resize(1080, 1080);
    Image& behind = show(pictures[0], {0, 0}, {540, 540});
    auto& blur = make({0, 0}, {1080, 1080}).add<BlurBehind>();
    show(pictures[0], {0, 800}, {540, 100});
    auto red = [&](float x, float y) { return std::stoi(pixel(x, y).substr(1, 2), nullptr, 16); };
    EXPECT_NEAR(red(547, 100), 36, 16);  // one deviation from the edge
    EXPECT_NEAR(red(100, 532), 219, 16);
    EXPECT_EQ(red(100, 100), 255);
    EXPECT_EQ(red(539, 850) - red(540, 850), 255);

    int whole = red(547, 100);
    blur.setAlpha(0.5f);
    EXPECT_GT(whole, red(547, 100));
    EXPECT_GT(red(543, 100), 0);
    EXPECT_EQ(red(539, 850) - red(540, 850), 255);
    blur.setAlpha(1);
    behind.object().setActive(false);
    EXPECT_EQ(red(100, 100), 0);
}

TEST_F(BatchingTest, ATallWindowKeepsTheScreenBetweenBars) {
    renderer.reset();
    options.narrowest = 2;
    renderer = Renderer::open(options);
    renderer->background = Colour::black;
    EXPECT_EQ(renderer->size(), (Vec2{side, side / 2}));
    EXPECT_EQ(renderer->toScreen({0.5f, 0.25f}), (Vec2{side / 2, side / 2}));
    show(pictures[0], {0, -100}, {side, 200});
    renderer->draw(scene);
    Picture whole = renderer->read();
    for (auto [row, red] : {std::pair{15, 0}, {16, 255}, {47, 255}, {48, 0}})
        EXPECT_EQ(whole.at(9, row)[0], red) << row;
}
}  // namespace
