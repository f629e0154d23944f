#include "engine/input/input.hpp"
#include "engine/template/template.hpp"
#include "fx/textshape/polishing_curved_text.hpp"
#include "fx/textshape/vertex_word_animation_curve.hpp"
#include "fx/typing/teletype.hpp"
#include "fx/typing/typewriter.hpp"
#include "tests/common/common_test.hpp"

// In a face whose letters are all 10 wide and 10 high at size 10.

namespace {
class Texts : public CommonTest {
protected:
    Texts() {
        List glyphs;
        for (char32_t code : U"abcdefghijklmnopqrstuvwxyz.,! ")
            if (code)
                for (int part : {static_cast<int>(code), 0, 0, 10, 10, 0, -10, 10, 0, 0}) glyphs.add(part);
        Map face{{"ascent", 10}, {"descent", 0}, {"capHeight", 10}, {"glyphs", glyphs}};
        Font::addIndex(Map{{"page", Map{{"file", "page"}, {"width", 16}, {"height", 16}}},
                           {"size", 10},
                           {"faces", Map{{"text", face}}}},
                       [](std::string_view) { return std::optional<std::string>(); });
        Clock::current().setSecondsPerFrame(0.02);
    }
    Label& label(const std::string& text, const std::string& more) {
        return *Template::read("label", R"({"name": "label", "size": [1000, 20],
            "Label": {"_face": "text", "_size": 10, "_text": ")" +
                                            text + "\"}, " + more + "}")
                    ->copy()
                    .get<Label>();
    }
    Action telling(const char* what) {
        return [this, what] { tell(what); };
    }
};
}  // namespace

TEST_F(Texts, ATeletypeCountsAsAPersonDoes) {
    Label& text = label("", R"("Teletype": {})");
    auto& teletype = *text.object().get<Teletype>();
    // The accent stands for itself here and belongs to its letter all the same.
    teletype.play("he<b>l</b>l\xcc\x81o", telling("typed"));
    EXPECT_EQ(text.visibleCharacters(), 0u);
    frames(2);
    ASSERT_TRUE(teletype.isTyping());
    std::string shown;
    for (; teletype.isTyping(); frames()) shown += std::to_string(text.visibleCharacters()) + " ";
    EXPECT_EQ(shown, "1 2 3 5 ");
    EXPECT_EQ(take(), "typed ");

    teletype.play("again", telling("never"));
    teletype.endNow();  // has not begun
    frames(3);
    EXPECT_TRUE(teletype.isTyping());
    teletype.endNow();
    EXPECT_TRUE(teletype.isIdle());
    EXPECT_GT(text.visibleCharacters(), 5u);
    frames(9);
    EXPECT_EQ(take(), "");

    teletype.play("another", telling("replaced"));
    teletype.play("the last", telling("gone"));
    frames(3);
    text.object().destroy();
    frames(3);
    EXPECT_EQ(take(), "gone ");
}

TEST_F(Texts, ATypewriterBreathesAndCanBeHurried) {
    Label& text = label("oh, yes.", R"("Typewriter": {"_textBox": "label"})");
    auto& typewriter = *text.object().get<Typewriter>();
    typewriter.OnCompleteTextRevealed.add(telling("revealed"));
    typewriter.typeOutText();
    frames(3);
    EXPECT_EQ(text.visibleCharacters(), 3u);
    frames(13);
    EXPECT_EQ(text.visibleCharacters(), 3u);  // behind the comma
    frames(8);
    EXPECT_GT(text.visibleCharacters(), 8u);
    frames(40);
    EXPECT_EQ(take(), "");
    frames(12);
    EXPECT_EQ(take(), "revealed ");

    typewriter.typeOutText();
    frames(2);
    Input::current().report(InputAct{});  // a finger comes down
    frames(2);
    EXPECT_EQ(take(), "revealed ");
    EXPECT_GT(text.visibleCharacters(), 8u);
    frames(99);
    EXPECT_EQ(take(), "");
}

TEST_F(Texts, BendAlongACurve) {
    Label& text = label("aaaaa", R"("PolishingCurvedText": {"VertexCurve": [[0, 0], [0.5, 8], [1, 0]]})");
    text.makeGlyphs();
    auto middle = [&](size_t letter) { return (text.glyph(letter)->corners[0] + text.glyph(letter)->corners[2]) / 2; };
    ASSERT_TRUE(text.glyph(0));
    EXPECT_NEAR(middle(2).y - text.layout().characters()[2].baseline, 5 + 8, 0.1);
    EXPECT_NEAR(middle(0).y, middle(4).y, 0.1);
    EXPECT_GT(text.glyph(0)->corners[1].y, text.glyph(0)->corners[0].y);  // uphill
    EXPECT_LT(text.glyph(4)->corners[1].y, text.glyph(4)->corners[0].y);
}

TEST_F(Texts, WordsAreRevealedLetterByLetter) {
    Label& text = label("ab cd!", R"("VertexWordAnimationCurve": {"_curveData": [[0, 0], [0.3, 1], [0.6, 0]]})");
    auto shown = [&] {
        std::string letters;
        for (size_t i : {0, 1, 3, 4, 5}) letters += (text.glyph(i)->colours[0] >> 24) ? 'x' : '-';
        return letters;
    };
    EXPECT_EQ(shown(), "-----");
    auto& animation = *text.object().get<VertexWordAnimationCurve>();
    animation.playAnimation(telling("replaced"));
    animation.playAnimation(telling("shown"));
    frames(2);
    EXPECT_EQ(shown(), "x-x--");
    frames(3);
    EXPECT_EQ(shown(), "xxxx-");
    frames(20);
    EXPECT_EQ(shown(), "xxxxx");
    EXPECT_EQ(take(), "replaced shown ");
    animation.playReverseAnimation();
    frames(30);
    EXPECT_EQ(shown(), "-----");
}
