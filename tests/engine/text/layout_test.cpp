/*
 * Lays text out without drawing it and checks line breaks, positions, sizes and carets as numbers.
 * Markup turns a string into rich text, TextLayout takes that with the options, and arrange fits
 * it into a box; the helper lines does this last step and writes the result as one string. Widths
 * can be reckoned in the head because the letters of a face are all equally wide. Options are read
 * by setText, so a changed option needs a new call of set.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/life/world.hpp"
#include "base/text/utf8.hpp"
#include "base/time/clock.hpp"
#include "engine/text/text_layout.hpp"

// Where lines end and characters stand, with a face whose letters are all half as wide as high: at size 20 each takes
// 10 units. No picture is needed for any of it.

namespace {
class TextLayoutTest : public testing::Test {
protected:
    // "mono" advances 24 at size 48, which is 10 at size 20, and "wide" advances 48, which is 20.
    // The index gets no loader for its page, as layout needs the measures and not the picture.
    TextLayoutTest() {
        Map faces;
        faces.set("mono",
                  face(U" !\"'(),-./0123456789:;<=>?ABCDEFGHIJKLMNOPQRSTUVWXYZ_abcdefghijklmnopqrstuvwxyz…äöüß", 24));
        faces.set("wide", face(U" -?abcжд漢字。", 48));
        Map index{{"page", Map{{"width", 64}, {"height", 64}}}, {"size", 48}, {"faces", faces}};
        Font::addIndex(index, nullptr);
        options.font = &Font::find("mono");
        options.size = 20;
        options.align = TextAlign::TopLeft;
    }
    static Map face(std::u32string_view characters, int advance) {
        List glyphs;
        // Ten numbers for each glyph, the eighth being the advance and the last two its kerning
        // classes as left and right neighbour. A blank has an advance but a picture of no size.
        // "A" is in left class 1 and "V" in right class 1, which picks entry 1 * 2 + 1 of the
        // table: -12 at size 48, or -5 at size 20.
        for (char32_t c : characters)
            for (int part : {static_cast<int>(c), 0, 0, c == ' ' ? 0 : 8, c == ' ' ? 0 : 8, 0, -8, advance,
                             c == 'A' ? 1 : 0, c == 'V' ? 1 : 0})
                glyphs.add(part);
        return {{"ascent", 36},
                {"descent", -12},
                {"capHeight", 36},
                {"fallback", "wide"},
                {"glyphs", glyphs},
                {"kerningColumns", 2},
                {"kerning", List{0, 0, 0, -12}}};
    }
    void set(std::string_view text, Markup::Reading reading = Markup::Reading::Tags) {
        Markup::read(text, reading, rich);
        layout.setText(rich, options);
    }
    // What one sees: "first line|second line".
    std::string lines(Vec2 box) {
        layout.arrange({0, 0, box.x, box.y});
        std::string shown;
        for (const TextLine& line : layout.lines()) {
            // Compares addresses to put the bar before each line but the first, so that an empty
            // line still shows as two bars in a row.
            if (&line != &layout.lines().front()) shown += '|';
            std::string one;
            for (size_t i = line.first; i < line.end; ++i) {
                const TextCharacter& at = layout.characters()[i];
                // A character that gives way to the dots keeps its own code, so the dots are
                // recognised by their glyph. A soft hyphen is visible just where a line was broken
                // at it.
                bool dots = at.glyph == options.font->glyph(U'…');
                bool hyphen = at.code == 0xad && at.visible;
                // Blanks are taken even when not visible, or words would run together. Those at
                // the end of a line are removed below, since they may hang over the box.
                if (at.visible || at.code == ' ' || at.code == 0xa0)
                    Utf8::append(one, dots ? U'…' : hyphen ? U'-' : at.code);
            }
            while (one.ends_with(' ')) one.pop_back();
            shown += one;
        }
        return shown;
    }

    World world;
    World::Enter entered{world};
    TextOptions options;
    RichText rich;
    TextLayout layout;
};
}  // namespace

TEST_F(TextLayoutTest, LinesEndWhereTheyMay) {
    struct Case {
        const char* text;
        float width;
        const char* lines;
    };
    // 13 characters need 130, so at 129 the last word moves down. A word longer than the box is
    // cut after 10 letters at width 100. With soft hyphens "Kanalge-" needs 80; at 70 the earlier
    // place is used. The minus of "-5" is no place to break, unlike the hyphen of "well-known".
    const Case cases[] = {
        {"one two three", 130, "one two three"},
        {"one two three", 129, "one two|three"},
        {"one two   three", 70, "one two|three"},  // blanks hang over the end
        {"one\n\ntwo\n", 100, "one||two|"},
        {"Bundesfinanzministerium", 100, "Bundesfina|nzminister|ium"},
        {"ab Bundesfinanz", 100, "ab|Bundesfina|nz"},
        {"Kanal\u00adge\u00adbuehr", 80, "Kanalge-|buehr"},
        {"Kanal\u00adge\u00adbuehr", 70, "Kanal-|gebuehr"},
        {"well-known -5", 80, "well-|known -5"},
        {"a 100\u00a0km b", 70, "a|100\u00a0km|b"},
        {"a <nobr>b c d</nobr> e", 50, "a|b c d|e"},
        {"", 50, ""},
    };
    for (const Case& one : cases) {
        set(one.text);
        EXPECT_EQ(lines({one.width, 500}), one.lines) << one.text << " at " << one.width;
    }
    // Each character is 20 wide here, so three would fit into 60. The third moves down all the
    // same, because the full stop after it would otherwise begin the second line.
    options.font = &Font::find("wide");
    set("漢字漢。字");
    EXPECT_EQ(lines({60, 500}), "漢字|漢。字") << "a full stop never begins a line";
    options.wrap = false;
    set("漢字 漢");
    EXPECT_EQ(lines({60, 500}), "漢字 漢");
}

TEST_F(TextLayoutTest, CentredLinesAreOfLikeLength) {
    set("may we join you now");
    EXPECT_EQ(lines({160, 100}), "may we join you|now");
    // The text is 190 wide. Filling the first line would give 150 and 30; centred text is split
    // into 110 and 70 instead, in no more lines than it needs.
    options.align = TextAlign::Centre;
    set("may we join you now");
    EXPECT_EQ(lines({160, 100}), "may we join|you now");
    EXPECT_EQ(lines({200, 100}), "may we join you now");
    set("a long paragraph stands here\nthen one more");
    EXPECT_EQ(lines({200, 100}), "a long paragraph|stands here|then one more");
    set("may we join you\nmay we join you now");
    EXPECT_EQ(lines({160, 100}), "may we join you|may we join|you now") << "each paragraph by itself";
    set("good-night all");
    // Broken at its hyphen the text would be more even, with 5 and 9 characters. The word stays
    // whole as long as it fits: it is 100 wide, so it does at 130 and does not at 90.
    EXPECT_EQ(lines({130, 100}), "good-night|all") << "no word is divided for that";
    EXPECT_EQ(lines({90, 100}), "good-|night all");
    // Aligned left, a line is given up early just to keep the last word company. "all now" is
    // already two words, so the first line of the next text stays full.
    options.align = TextAlign::Left;
    set("may we join you now");
    EXPECT_EQ(lines({160, 100}), "may we join|you now") << "no word is left alone";
    set("may we join you all now");
    EXPECT_EQ(lines({160, 100}), "may we join you|all now");
    options.align = TextAlign::TopLeft;
    set("may we join you now");
    EXPECT_EQ(lines({160, 100}), "may we join you|now") << "no word jumps back while the next is being typed";
}

TEST_F(TextLayoutTest, WhatDoesNotFitIsCutOrMadeSmaller) {
    struct Case {
        TextOverflow overflow;
        bool wrap;
        int mostLines;
        Vec2 box;
        const char* lines;
    };
    // Show ignores the height of the box and obeys only the limit of lines. Ellipsis keeps one
    // line even in a box of height 1, and counts the dots as a character: "one tw…" is 7 * 10 =
    // 70. Clip drops the tenth letter at width 95, as it would end at 100.
    const Case cases[] = {
        {TextOverflow::Show, true, 0, {70, 10}, "one two|three|four"},
        {TextOverflow::Show, true, 2, {70, 10}, "one two|three"},
        {TextOverflow::Ellipsis, true, 0, {70, 40}, "one two|three…"},
        {TextOverflow::Ellipsis, true, 0, {70, 1}, "one tw…"},
        {TextOverflow::Ellipsis, false, 0, {100, 40}, "one two t…"},
        {TextOverflow::Ellipsis, false, 0, {180, 40}, "one two three four"},
        {TextOverflow::Clip, false, 0, {95, 40}, "one two t"},
        {TextOverflow::Clip, true, 0, {70, 40}, "one two|three"},
    };
    for (const Case& one : cases) {
        options.overflow = one.overflow;
        options.wrap = one.wrap;
        options.mostLines = one.mostLines;
        set("one two three four");
        EXPECT_EQ(lines(one.box), one.lines);
        // "four" is the last word, so the text was cut exactly when it is missing.
        EXPECT_EQ(layout.cut(), std::string(one.lines).find("four") == std::string::npos) << one.lines;
    }

    // The new options start from their defaults, apart from the font taken over from the old ones.
    // 12 letters of half the size in 180 give 15 each, hence size 30.
    options = {.font = options.font, .autoSize = true, .leastSize = 10, .greatestSize = 60};
    set("Bundesfinanz");  // 12 letters, never cut while a smaller size would do
    EXPECT_EQ(lines({180, 100}), "Bundesfinanz");
    EXPECT_EQ(layout.size(), 30);
    set("abcde fghij");
    // One line allows about size 27, as 11 characters share 150, and two lines in a height of 60
    // would allow 30. With a height of 120 two lines reach the greatest size, 60, and are chosen.
    EXPECT_EQ(lines({150, 60}), "abcde fghij") << "rather than two lines with hardly more size";
    EXPECT_EQ(lines({150, 120}), "abcde|fghij");
    set("ab");
    lines({180, 30});
    EXPECT_EQ(layout.size(), 30) << "capitals and what hangs below them fill the height";
    set("Bundesfinanz");
    // Even the least size needs 60 for this word. The size stops at 10 and does not shrink
    // further.
    lines({10, 10});
    EXPECT_EQ(layout.size(), 10);
}

TEST_F(TextLayoutTest, AlignsAndSpaces) {
    struct Case {
        TextAlign align;
        Vec2 first;  // of the first character: pen and baseline
    };
    // A line is 20 high, its baseline 5 above the bottom.
    const Case cases[] = {{TextAlign::TopLeft, {0, 85}},    {TextAlign::Top, {40, 85}},
                          {TextAlign::TopRight, {80, 85}},  {TextAlign::Centre, {40, 42.5f}},
                          {TextAlign::Right, {80, 42.5f}},  {TextAlign::BottomLeft, {0, 5}},
                          {TextAlign::BottomRight, {80, 5}}};
    for (const Case& one : cases) {
        options.align = one.align;
        set("ab");
        lines({100, 100});
        EXPECT_EQ((Vec2{layout.characters()[0].x, layout.characters()[0].baseline}), one.first)
            << static_cast<int>(one.align);
    }

    options.align = TextAlign::TopJustified;
    set("a b c\nd e");
    lines({70, 100});
    EXPECT_EQ(layout.characters()[4].x, 40) << "the end of a paragraph is not stretched";
    set("a b c dddd");
    lines({70, 100});
    EXPECT_EQ(layout.characters()[4].x, 60);

    options.align = TextAlign::TopLeft;
    // Spacings are hundredths of the size, margins plain units. At size 20 a letter takes 10 + 2 =
    // 12 and a blank 10 + 2 + 10 = 22. A new line adds 5 and a new paragraph 10 more, so the
    // second baseline lies 20 + 5 + 10 = 35 below the first.
    options.characterSpacing = 10;
    options.wordSpacing = 50;
    options.lineSpacing = 25;
    options.paragraphSpacing = 50;
    options.marginLeft = 3;
    options.marginTop = 4;
    set("a b\nc");
    EXPECT_EQ(layout.preferredSize(), (Vec2{12 + 22 + 12 + 3, 20 + 5 + 10 + 20 + 4}));
    lines({100, 100});
    EXPECT_EQ(layout.characters()[2].x, 3 + 12 + 22);
    EXPECT_EQ(layout.characters()[4].baseline, 100 - 4 - 15 - 35);

    options = {.font = options.font, .size = 20};
    set("AV");
    EXPECT_EQ(layout.preferredSize().x, 15);
    options.kerning = false;
    set("AV");
    EXPECT_EQ(layout.preferredSize().x, 20);
}

TEST_F(TextLayoutTest, OneMissingLetterPutsTheWholeTextIntoTheFallBack) {
    set("abж");
    // "mono" lacks the last letter but "wide" has all three, so each takes 20. With "!" added,
    // which "wide" lacks, the others stay in "mono": 3 * 10 + 20 = 50.
    EXPECT_EQ(layout.preferredSize().x, 60);
    set("abж!");  // no face has all of it: only the one letter comes from elsewhere
    EXPECT_EQ(layout.preferredSize().x, 50);
    set("ab\u200b\ufe0f\u202e");
    // The zero-width space, the variation selector and the direction mark take no room, which
    // leaves the two letters.
    EXPECT_EQ(layout.preferredSize().x, 20);
}

// What stands on the screen, from the left. A word that is read from the right is one character: its first letter
// stands for it here.
TEST_F(TextLayoutTest, HebrewAndArabicBeginAtTheRight) {
    struct Case {
        std::u32string_view text, shown;
        Markup::Reading reading = Markup::Reading::Plain;
    };
    // The first text begins with Latin letters and runs from the left; just its two Hebrew words
    // change places. The second begins with Hebrew and runs from the right, yet "ab 12" keeps its
    // inner order. Read with tags, the first letter alone does not decide: the third text begins
    // with Hebrew and still runs from the left.
    for (const Case& one : {Case{U"ab אב גד cd", U"ab ג א cd"}, Case{U"אב ab 12, גד!  ", U"!ג ,ab 12 א"},
                            Case{U"אב גד ab 12.", U"ג א ab 12.", Markup::Reading::Tags},
                            Case{U"10 אב גד!", U"!ג א 10", Markup::Reading::Tags}}) {
        std::string text;
        for (char32_t code : one.text) Utf8::append(text, code);
        set(text, one.reading);
        layout.arrange({0, 0, 1000, 100});
        // The map sorts by x and so gives the order on the screen. Letters with no advance belong
        // to a word already placed by its first letter. The index into the text also fits the
        // characters, because these texts contain no tags.
        std::map<float, char32_t> seen;
        for (size_t i = 0; i < one.text.size(); ++i)
            if (layout.characters()[i].advance > 0) seen[layout.characters()[i].x] = one.text[i];
        std::u32string shown;
        for (auto [x, letter] : seen) shown += letter;
        while (shown.ends_with(' ')) shown.pop_back();
        EXPECT_EQ(shown, one.shown);
    }
}

TEST_F(TextLayoutTest, CursorGoesWhereOneTaps) {
    set("ab cd\n", Markup::Reading::Plain);
    lines({30, 100});  // "ab ", "cd", ""
    // Six characters have seven places for the caret, the last one behind the line break. Tapping
    // the middle of a caret must lead back to the same place.
    for (size_t i = 0; i <= 6; ++i) {
        Rect caret = layout.caret(i);
        EXPECT_EQ(layout.characterAt(caret.centre()), i);
    }
    // Lines are 20 high and fill the box from its top at 100, so the third, empty one lies between
    // 40 and 60.
    EXPECT_EQ(layout.caret(6), (Rect{0, 40, 0, 20}));
    // Place 3 would already be drawn at the start of the second line, so the end of the first
    // gives 2, before its blank. A point below everything gives the last place.
    EXPECT_EQ(layout.characterAt({1000, 95}), 2) << "behind a line, not at the start of the next";
    EXPECT_EQ(layout.characterAt({-10, -10}), 6);
    // Unlike characterAt this wants a real hit. (15, 90) is on the second letter of the first
    // line, while (15, 30) is below the last line.
    EXPECT_EQ(layout.characterUnder({15, 90}), 1);
    EXPECT_EQ(layout.characterUnder({15, 30}), TextLayout::none);
    set("");
    lines({30, 100});
    EXPECT_EQ(layout.caret(0), (Rect{0, 80, 0, 20}));
}

TEST_F(TextLayoutTest, MarkupIsReadOrShown) {
    struct Case {
        const char* text;
        const char* shown;
    };
    // A tag that is known and well formed vanishes, even if it closes nothing or closes in the
    // wrong order. One that is unknown, unfinished or has a value that cannot be used is shown as
    // it was written.
    const Case cases[] = {
        {"<b>a</b> <u>b", "a b"},
        {"<color=#c40000><link=\"7\">a</color></link><br>b", "a|b"},
        {"<color=\"red\">a</color>", "a"},
        {"a < b > c", "a < b > c"},
        {"<color=nonsense>a", "<color=nonsense>a"},
        {"<size=9999999>a", "<size=9999999>a"},
        {"<size=1e999>a<size=-3>b", "<size=1e999>ab"},
        {"<b", "<b"},
        {"<<b>a", "<a"},
        {"</b></size>a", "a"},
        {"<script>a</script>", "<script>a</script>"},
        {"<noparse><b></noparse>a", "<b>a"},
        {"<link=>a</link>", "a"},
    };
    for (const Case& one : cases) {
        set(one.text);
        EXPECT_EQ(lines({1000, 1000}), one.shown) << one.text;
    }
    // The typed text contains the very tag that ends a noparse passage, so wrapping it in one
    // would not be enough. literal has to keep all of it visible inside other markup.
    const std::string typed = "<b>x</b></noparse><br>";
    set("<u>" + Markup::literal(typed) + "</u>");
    EXPECT_EQ(lines({1000, 1000}), typed);
    set(typed, Markup::Reading::Plain);
    EXPECT_EQ(lines({1000, 1000}), typed);

    std::string deep;
    // 4000 tags are opened and none closed, followed by two bytes that are no UTF-8 and a lone
    // bracket. Reading must get through to the last character.
    for (int i = 0; i < 2000; ++i) deep += "<b><size=+1>";
    set(deep + "a\xff\xfe<");
    EXPECT_TRUE(lines({100, 100}).ends_with("<"));
}

TEST_F(TextLayoutTest, TagsChangeSizesAndColours) {
    set("a<size=40>b<size=+4>c</size></size><size=150%>d</size><color=#ff000080>e<alpha=#40>f</alpha></color>");
    lines({1000, 1000});
    std::vector<float> sizes;
    for (auto& one : layout.characters()) sizes.push_back(one.size);
    EXPECT_EQ(sizes, (std::vector<float>{20, 40, 44, 30, 20, 20}));
    const TextFormat& last = rich.spans[layout.characters()[5].span].format;
    EXPECT_TRUE(last.coloured);
    EXPECT_EQ(last.colour, Colour::parse("#ff000040"));
}
