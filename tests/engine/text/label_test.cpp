/*
 * Draws labels onto a small screen and compares single pixels with the expected colours. The
 * fixture makes a font index and its one page in memory, together with a style "loud" of red
 * letters, green outlines and a shadow, and label puts text in that style at a known place. Rows
 * count upwards from the bottom. The later tests look at templates, layout, links and letters
 * drawn by the device.
 */
#include "engine/text/label.hpp"

#include <gtest/gtest.h>

#include <cmath>

#include "base/time/clock.hpp"
#include "base/value/json.hpp"
#include "engine/assets/pixel_file.hpp"
#include "engine/draw/mask.hpp"
#include "engine/template/template.hpp"
#include "tests/engine/draw/screen.hpp"

// Labels as one sees them, written in a face whose only letters, "x" and "_", are squares of 16 pixels at size 48 that
// stand on the baseline. Digits have places but no pictures.

namespace {
class LabelTest : public ScreenTest {
protected:
    LabelTest() {
        Clock::current().useFake();
        List glyphs;
        // A range over a string literal includes its closing zero, which the condition below
        // leaves out.
        for (char32_t code : U"0123456789_x")
            if (code) {
                // "_" and "x" come after "9" in the character table, so they get the picture of 32
                // by 32 and the digits one of no size.
                int drawn = code > '9' ? 32 : 0;
                // The square fills columns 8 to 23 of its picture. Moving the picture by -8 puts
                // the square's left edge at the pen, and starting 24 above the baseline puts its
                // lower edge on it. The advance of 16 sets the next letter directly beside it.
                for (int part : {static_cast<int>(code), 0, 0, drawn, drawn, -8, -24, 16, 0, 0}) glyphs.add(part);
            }
        // Ascent and descent make a line of 48 with the baseline 12 above its bottom. In a box
        // that begins at row 8 the letters therefore stand on row 20.
        Map face{{"ascent", 36}, {"descent", -12}, {"capHeight", 16}, {"glyphs", glyphs}};
        Map page{{"file", "page"}, {"width", 32}, {"height", 32}};
        Font::addIndex(
            Map{{"page", page}, {"size", 48}, {"faces", Map{{"text", face}, {"device", Map{{"ofDevice", true}}}}}},
            [](std::string_view) { return squareField(); });
        TextStyle::addAll(Json::read(R"({"styles": {"loud": {"size": 48, "colour": "#ff0000", "shadow": 10,
                                                             "outlines": [{"width": 10, "colour": "#00ff00"}]}}})"));
    }
    static std::optional<std::string> squareField() {
        PixelFile::Pixels page(32, 32, 1);
        for (int y = 0; y < 32; ++y)
            for (int x = 0; x < 32; ++x) {
                // Signed distance to a square of half side 8 around the middle: negative inside,
                // positive outside. The edge is stored as 128 and each pixel changes it by 16, so
                // 8 pixels outside it reaches 0 and near the middle it is 248.
                float dx = std::abs(static_cast<float>(x) - 15.5f) - 8,
                      dy = std::abs(static_cast<float>(y) - 15.5f) - 8;
                float outside = std::hypot(std::max(dx, 0.f), std::max(dy, 0.f)) + std::min(0.f, std::max(dx, dy));
                *page.at(x, y) = static_cast<uint8_t>(std::clamp(128 - 16 * outside, 0.f, 255.f));
            }
        return PixelFile::encode(page);
    }
    // Its first letter stands on the 20th row, from the 16th column on.
    Label& label(const Text& text, Object* parent = nullptr) {
        Label& made = make({16, 8}, {48, 48}, parent).add<Label>();
        made.setStyle("loud");
        made.setAlign(TextAlign::BottomLeft);
        made.setText(text);
        return made;
    }
};
}  // namespace

// The letter covers rows 20 to 35. Row 38 lies in the outline above it and row 42 beyond that. Row
// 12 is too far below for the outline alone, but the shadow carries it there.
TEST_F(LabelTest, HasFillOutlineAndShadow) {
    Label& one = label("x");
    EXPECT_EQ(pixel(24, 28), "#FF0000");
    EXPECT_EQ(pixel(24, 38), "#00FF00");
    EXPECT_EQ(pixel(24, 42), "#000000");
    EXPECT_EQ(pixel(24, 12), "#00FF00") << "outline and shadow, one below the other";
    EXPECT_EQ(pixel(24, 8), "#000000");

    one.setOutlines({});
    one.setShadow(0);
    one.setFill({Colour::white, Colour::black});
    EXPECT_EQ(pixel(24, 38), "#000000");
    // Colours are compared as texts here. That works for greys written in capital hex digits,
    // where the brighter one also sorts later.
    EXPECT_GT(pixel(24, 34), pixel(24, 28));
    EXPECT_GT(pixel(24, 28), pixel(24, 22));
    one.setText("<color=#0000ff>x</color>");
    EXPECT_EQ(pixel(24, 28), "#0000FF");
    one.setFill({});
    one.setText("<s>x</s>");
    EXPECT_EQ(pixel(24, 45), "#FF0000") << "strokes are made of the face's own, here a square";
}

// Half seen, on black: every colour is halved once, wherever outlines of neighbours or the letters lie above it.
TEST_F(LabelTest, FadesAsOnePicture) {
    label("xx").setAlpha(0.5f);
    EXPECT_EQ(pixel(24, 28), "#800000");
    EXPECT_EQ(pixel(34, 28), "#800000") << "the first one's outline lies below";
    EXPECT_EQ(pixel(24, 38), "#008000");
    EXPECT_EQ(pixel(32, 38), "#008000") << "outlines overlap";
    EXPECT_EQ(pixel(24, 17), "#008000") << "outline and shadow too";

    Object& round = make({0, 0}, {64, 64});  // what a mask leaves in the stencil is its own
    // The circle has radius 32 around (32, 32). (2, 2) is about 42 away and stays black, while
    // (24, 28) is about 9 away and shows the white.
    round.add<Mask>().setShape(Mask::Shape::Rounded);
    round.get<Mask>()->setRadius(32);
    plain({0, 0}, {64, 64}, Colour::white, &round);
    EXPECT_EQ(pixel(24, 28), "#FFFFFF");
    EXPECT_EQ(pixel(2, 2), "#000000");
}

TEST_F(LabelTest, EffectsMoveAndColourSingleLetters) {
    Label& one = label("xx");
    int made = 0;
    // Runs whenever the letters are made anew and raises the second by 20, from rows 20 to 35 to
    // rows 40 to 55. It relies on there being a second letter.
    one.onGlyphsMade.add([&](Label& label) {
        ++made;
        for (Vec2& corner : label.glyph(1)->corners) corner.y += 20;
    });
    EXPECT_EQ(pixel(40, 44), "#FF0000");
    EXPECT_EQ(pixel(24, 28), "#FF0000");

    one.setColour(Colour::clear);
    EXPECT_EQ(pixel(24, 28), "#000000");
    // Colours written into a glyph are shown by showGlyphs without making the letters again. That
    // is why made stays at 2: once for the first drawing and once for setColour.
    for (uint32_t& colour : one.glyph(0)->colours) colour = Colour::white.packed();
    one.showGlyphs();
    EXPECT_EQ(pixel(24, 28), "#FFFFFF") << "a letter shows though its label is transparent";
    EXPECT_EQ(made, 2);

    one.setColour(Colour::white);
    one.setVisibleCharacters(1);
    // With one visible character glyph(1) is null, and the handler would follow that pointer. It
    // has to be gone before the letters are made again for the next pixel.
    one.onGlyphsMade.clear();
    EXPECT_EQ(pixel(24, 28), "#FFFFFF");
    EXPECT_EQ(pixel(40, 28), "#000000");
    EXPECT_EQ(one.glyph(1), nullptr);
}

// The template states a size of its own, which wins over the 48 of the style, while colour and
// outlines come from the style. Calling setStyle later applies the whole style, size included.
TEST_F(LabelTest, StyleFillsWhatTheTemplateLeavesOpen) {
    auto file = Template::read("loud", R"({"name": "loud", "Label": {"_style": "loud", "_text": "x", "_size": 24}})");
    ASSERT_TRUE(file);
    Label* copy = file->copy().get<Label>();
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->size(), 24);
    EXPECT_EQ(copy->colour(), Colour::hex(0xff0000));
    EXPECT_EQ(copy->outlines().size(), 1);
    copy->setStyle("loud");
    EXPECT_EQ(copy->size(), 48);
}

// Row counts how often it is told to arrange its children anew. "12" and "34" are both 2 * 16 = 32
// wide, so that change must not disturb it. "100" is 48 wide and must.
TEST_F(LabelTest, LayoutHearsOfNewWishesOnly) {
    struct Row : Component {
        Row() : Component(Steps::None) { play(Arranges); }
        void onLayoutChanged() override { ++calls; }
        int calls = 0;
    };
    Row& row = make({0, 0}, {64, 64}).add<Row>();
    Label& number = label("12", &row.object());
    EXPECT_EQ(number.preferredSize(), (Vec2{32, 48}));
    row.calls = 0;
    number.setText("34");
    EXPECT_EQ(row.calls, 0);
    number.setText("100");
    EXPECT_EQ(row.calls, 1);
    EXPECT_EQ(number.preferredSize().x, 48);
}

TEST_F(LabelTest, LinksAreFoundUnderAPoint) {
    // The second letter, which carries the link, spans columns 32 to 47. The point (24, 28) is on
    // the first one.
    Label& one = label("x<link=\"7\">x</link>");
    ASSERT_TRUE(one.linkAt({40, 28}));
    EXPECT_EQ(*one.linkAt({40, 28}), "7");
    EXPECT_FALSE(one.linkAt({24, 28}));
    one.setTypedText("<link=\"7\">x</link>");
    EXPECT_TRUE(one.links().empty());
}

TEST_F(LabelTest, LettersThatWereNotBakedAppearWithinAFewFrames) {
    Label& one = label("■");
    one.setFace("device");
    // The clock is a fake one, so each frame has to be begun by hand for the device's letter to
    // arrive.
    for (int i = 0; i < 3; ++i) {
        Clock::current().beginFrame();
        renderer->draw(scene);
    }
    EXPECT_EQ(pixel(34, 32), "#FF0000");
}

// As wide as its square: for the device alone has it.
TEST_F(LabelTest, TheDeviceDrawsWhatTheGameLacks) {
    Label& one = label("🟦");
    // The label's style is red, so blue can only come from the picture itself. If the pixel cannot
    // be parsed, black makes the check fail instead of the test crash.
    Colour square = Colour::parse(pixel(40, 28)).value_or(Colour::black);
    EXPECT_GT(square.b, square.r + 0.3f) << "in colours of its own";

    one.setFace("device");
    one.setText("سلام");
    EXPECT_EQ(one.layout().characters()[1].advance, 0) << "joined letters are one picture";
}
