#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "tests/engine/draw/screen.hpp"

namespace {
class PictureTest : public ScreenTest {
protected:
    void SetUp() override {
        Log::setQuiet(true);
        Log::onLine().add([this](LogKind, std::string_view line) { log += std::string(line) + "\n"; });
        ScreenTest::SetUp();
    }
    std::string log;
};

TEST_F(PictureTest, ReadsWhatItWrites) {
    Picture picture(3, 2);
    for (size_t i = 0; i < picture.bytes.size(); ++i) picture.bytes[i] = static_cast<uint8_t>(i * 37);
    auto again = Picture::decode(picture.png(), "again");
    ASSERT_TRUE(again);
    EXPECT_EQ(again->bytes, picture.bytes);
    EXPECT_EQ(picture.resized(6, 1).bytes.size(), 24u);
}

TEST_F(PictureTest, FilesThatAreNoPicturesGiveAPlaceholder) {
    std::string good = Picture(8, 8).png();
    std::string huge = good;
    huge[16] = 0x7f;  // the first byte of its width
    const std::pair<const char*, std::string> cases[] = {
        {"empty", ""}, {"a page of text", "<html>404</html>"}, {"cut short", good.substr(0, 50)}, {"too wide", huge}};
    for (auto& [what, file] : cases) {
        log.clear();
        EXPECT_EQ(Sprite::decode(file, "friends/face.png"), Sprite::placeholder()) << what;
        EXPECT_THAT(log, testing::HasSubstr("friends/face.png")) << what;
    }
}

TEST_F(PictureTest, AtlasesWithFaults) {
    Picture page(4, 4);
    std::fill(page.bytes.begin(), page.bytes.end(), uint8_t{255});
    auto read = [&](std::string_view file) -> std::optional<std::string> {
        if (file == "good.png") return page.png();
        if (file == "other-size.png") return Picture(2, 2).png();
        return std::nullopt;
    };
    ASSERT_TRUE(Sprite::addAtlas(R"({"pages": [
            {"file": "good.png", "width": 4, "height": 4}, {"file": "gone.png", "width": 4, "height": 4},
            {"file": "other-size.png", "width": 4, "height": 4}, {"file": "good.png", "width": -4, "height": 4}],
        "pictures": {"good": {"page": 0, "x": 0, "y": 0, "w": 4, "h": 4, "size": [10, 8], "at": [2, 1], "scale": 2},
            "gone": {"page": 1, "w": 4, "h": 4}, "other": {"page": 2, "w": 4, "h": 4},
            "negative": {"page": 3}, "nowhere": {"page": 9}, "odd": 5}})",
                                 read));
    EXPECT_EQ(Sprite::find("good")->drawn, (Rect{2, 5, 2, 2}));
    EXPECT_EQ(Sprite::find("nowhere"), Sprite::placeholder());
    EXPECT_FALSE(Sprite::addAtlas("[]", read));

    Image& image = plain({0, 0}, {10, 8}, {});
    for (auto [name, colour] : {std::pair{"good", "#FFFFFF"}, {"gone", "#000000"}, {"other", "#000000"}}) {
        image.setPicture(name);
        EXPECT_EQ(pixel(3, 6), colour) << name;
    }
}

TEST_F(PictureTest, AScreenDissolvesAlsoWhenAPictureOfItHasEnded) {
    Image& image = plain({0, 0}, {10, 10}, Colour::white);
    Picture white(4, 4);
    std::ranges::fill(white.bytes, uint8_t{255});
    image.setSprite(Sprite::of(std::make_shared<Texture>(white)));
    Image& screen = plain({20, 0}, {10, 10}, Colour::white);
    EXPECT_EQ(pixel(5, 5) + pixel(25, 5), "#FFFFFF#FFFFFF");
    image.setSprite(nullptr);
    Renderer::dissolve();
    image.setColour(Colour::black);
    screen.setColour(Colour::black);
    EXPECT_EQ(pixel(5, 5) + pixel(25, 5), "#000000#FFFFFF");
    Clock::current().useFake(0, 0.1);
    for (int frames = 0; frames < 5; ++frames) {
        Clock::current().beginFrame();
        renderer->draw(scene);
    }
    EXPECT_EQ(pixel(25, 5), "#000000");
}

TEST_F(PictureTest, WhatIsThereForAFrameBetweenTwoScreensDoesNotFlashUp) {
    Clock::current().useFake(0, 0.02);
    Clock::current().beginFrame();
    Image& screen = plain({0, 0}, {10, 10}, Colour::white);
    for (const Colour& colour : {Colour::white, Colour::black, Colour::white}) {
        Renderer::dissolve();
        screen.setColour(colour);
        EXPECT_EQ(pixel(5, 5), "#FFFFFF");
    }
}
}  // namespace
