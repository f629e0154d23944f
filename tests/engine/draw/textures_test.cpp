#include "base/time/clock.hpp"
#include "engine/run/background.hpp"
#include "tests/engine/draw/screen.hpp"

namespace {
class TexturesTest : public ScreenTest {
protected:
    static constexpr size_t pageBytes = 5460;  // 32 pixels a side, with its smaller copies

    TexturesTest() {
        options.textureBudget = 2 * pageBytes;
        options.largestTexture = 32;
    }
    // Its right half is white.
    SpritePtr page(char name, int pixels = 32) {
        return Sprite::of(std::make_shared<Texture>(pixels, pixels, [=, this] {
            reads += name;
            Picture picture(pixels, pixels);
            for (int y = 0; y < pixels; ++y) std::fill_n(picture.at(pixels / 2, y), pixels * 2, uint8_t{255});
            return picture;
        }));
    }
    std::string reads;
};

TEST_F(TexturesTest, WhatWasNotDrawnForLongestMakesRoomAndComesBack) {
    SpritePtr a = page('a'), b = page('b'), c = page('c');
    Image& image = plain({0, 0}, {side, side}, {});
    for (const SpritePtr& shown : {a, b, a, c, a, b}) {
        image.setSprite(shown);
        EXPECT_EQ(pixel(50, 10), "#FFFFFF");
        EXPECT_LE(renderer->statistics().textureBytes, options.textureBudget);
    }
    EXPECT_EQ(reads, "abcb");
}

TEST_F(TexturesTest, AnUnloadedPageFreesItsMemoryAndComesBack) {
    SpritePtr a = page('a');
    Image& image = plain({0, 0}, {side, side}, {});
    for (const SpritePtr& shown : {a, page('b'), a}) {
        a->texture->unload();
        image.setSprite(shown);
        EXPECT_EQ(pixel(50, 10), "#FFFFFF");
        if (reads == "ab") EXPECT_EQ(renderer->statistics().textureBytes, pageBytes);
    }
    EXPECT_EQ(reads, "aba");
}

TEST_F(TexturesTest, WhatIsOnTheScreenStaysAlsoAboveTheBudget) {
    for (char name : {'a', 'b', 'c'}) plain({0, 0}, {side, side}, {}).setSprite(page(name));
    renderer->draw(scene);
    renderer->refresh();
    renderer->draw(scene);
    EXPECT_EQ(reads, "abc");
}

TEST_F(TexturesTest, APageTooLargeForTheDeviceIsScaledDown) {
    plain({0, 0}, {side, side}, {}).setSprite(page('a', 100));
    EXPECT_EQ(pixel(50, 10), "#FFFFFF");
    EXPECT_EQ(pixel(10, 10), "#000000");
    EXPECT_EQ(renderer->statistics().textureBytes, pageBytes);
}

TEST_F(TexturesTest, APageIsReadInTheBackgroundWhereThereIsOne) {
    struct Waiting : Background {
        explicit Waiting(std::vector<std::function<void()>>& given) : work(given) {}
        void run(std::function<void()> given) override { work.push_back(std::move(given)); }
        std::vector<std::function<void()>>& work;
    };
    std::vector<std::function<void()>> work;
    Background::use(std::make_unique<Waiting>(work));
    Image& image = plain({0, 0}, {side, side}, {});
    image.setSprite(page('a'));
    for (int frame = 0; frame < 3; ++frame) EXPECT_EQ(pixel(50, 10), "#000000");
    ASSERT_EQ(work.size(), 1u);
    work[0]();
    EXPECT_EQ(pixel(50, 10), "#FFFFFF");
    EXPECT_EQ(renderer->statistics().textureBytes, pageBytes);

    image.setSprite(page('b'));
    pixel(50, 10);
    image.setSprite(nullptr);  // nobody waits for it any more
    work[1]();
    EXPECT_EQ(reads, "ab");

    EXPECT_EQ(pixel(10, 10), "#FFFFFF");
    Renderer::dissolve();
    image.setSprite(page('c'));
    Clock::current().useFake(0, 0.05);
    for (int frame = 0; frame < 15; ++frame) {
        Clock::current().beginFrame();
        renderer->draw(scene);
    }
    EXPECT_EQ(pixel(10, 10), "#000000") << "the screen before waits for no page that takes long";
}
}  // namespace
