/*
 * Lets the engine's text use words and coloured characters that the device draws. takeWord cuts a
 * piece off a text and files it under a code; that code then passes for a character, and
 * DeviceFont turns it back into the word to measure it or make its field. Coloured characters take
 * another way, through picture, which keeps its result per string. Words and pictures are kept per
 * world, so a code belongs to the world that gave it out.
 */
#include "engine/text/device/device_text.hpp"

#include <cmath>
#include <map>

#include "base/life/world.hpp"
#include "base/text/elements.hpp"
#include "base/text/utf8.hpp"
#include "engine/text/device/device_pen.hpp"
#include "engine/text/font_file.hpp"
#include "engine/text/line_break.hpp"

namespace {
// Words that are drawn as one, in the order of their codes.
struct Words {
    // A word's code is the start of its range plus its place in the list. Entries may be appended
    // but not removed or moved, or codes already given out would name other words.
    std::vector<std::string> fromTheLeft, fromTheRight;
    std::map<std::string, char32_t, std::less<>> codes;

    char32_t codeOf(std::string_view word, char32_t start) {
        if (auto known = codes.find(word); known != codes.end()) return known->second;
        constexpr size_t most = 0x10000;
        auto& texts = start == DeviceText::wordsFromTheRight ? fromTheRight : fromTheLeft;
        // A range is 0x10000 codes wide: one more word from the left would get 0x70000, the first
        // code of the other range. On 0 takeWord leaves the text as it is.
        if (texts.size() == most) return 0;
        auto code = static_cast<char32_t>(start + texts.size());
        texts.emplace_back(word);
        codes.emplace(word, code);
        return code;
    }
    std::string textOf(char32_t code) const {
        using namespace DeviceText;
        // Tested first, because the next test has the same upper end: 0x70002 would pass there too
        // and ask for entry 0x10002 of the wrong list.
        if (code >= wordsFromTheRight && code < wordsEnd) return fromTheRight[code - wordsFromTheRight];
        if (code >= wordsFromTheLeft && code < wordsEnd) return fromTheLeft[code - wordsFromTheLeft];
        std::string text;
        Utf8::append(text, code);
        return text;
    }
};
PerWorld<Words> words;
PerWorld<std::map<std::string, SpritePtr, std::less<>>> pictures;

// Which pixels have ink. A glyph's field is made from a picture that is a few times finer.
struct Ink {
    static constexpr int finer = 4, reach = GlyphField::border * finer;
    int width, height;
    std::vector<bool> pixels;

    Ink(const std::string& text, int em, int baseline, int w, int h) : width(w), height(h) {
        Picture drawn(width, height);
        drawText(text.c_str(), em, reach, static_cast<float>(baseline), width, height, drawn.bytes.data());
        for (size_t at = 3; at < drawn.bytes.size(); at += 4) pixels.push_back(drawn.bytes[at] > 127);
    }

    // For each pixel how far it is, in its column, to the next one that has ink, or has none.
    std::vector<int> distances(bool toInk) const {
        // A pass down and a pass up each column count the steps since the last wanted pixel, up to
        // reach, and the lesser count stays. With ink in row 5 alone, row 7 gets its 2 on the way
        // down and row 3 on the way up.
        std::vector<int> far(pixels.size(), reach);
        for (int x = 0; x < width; ++x)
            for (int way : {1, -1}) {
                int last = reach;
                for (int y = way > 0 ? 0 : height - 1; y >= 0 && y < height; y += way) {
                    auto at = static_cast<size_t>(y * width + x);
                    last = pixels[at] == toInk ? 0 : std::min(last + 1, reach);
                    far[at] = std::min(far[at], last);
                }
            }
        return far;
    }
};

// Overrides all the queries of the base, whose font data is not loaded here.
class DeviceFont : public FontFile {
public:
    int glyph(char32_t code) const override {
        bool forPrivateUse = code >= 0xe000 && code < 0xf900;
        if (code < ' ' || forPrivateUse || code == Utf8::replacement) return 0;
        DeviceMeasures measures;
        // The code itself serves as the glyph's number, so that advance and field can find the
        // text again.
        return measureText(words->textOf(code).c_str(), em, &measures) ? static_cast<int>(code) : 0;
    }
    float advance(int code) const override {
        DeviceMeasures measures;
        measureText(words->textOf(static_cast<char32_t>(code)).c_str(), em, &measures);
        return measures.advance / em;
    }
    float kerning(int, int) const override { return 0; }

    GlyphField field(int code) const override {
        constexpr int finer = Ink::finer, reach = Ink::reach, border = GlyphField::border;
        std::string text = words->textOf(static_cast<char32_t>(code));
        DeviceMeasures box;
        measureText(text.c_str(), em, &box);
        auto pixels = [](float fine) { return static_cast<int>(std::ceil(fine / finer)); };
        int width = pixels(box.advance) + 2 * border;
        int baseline = pixels(box.rise) + border, height = baseline + pixels(box.depth) + border;
        Ink ink(text, em, baseline * finer, width * finer, height * finer);
        // Font::draws takes a field without width for a blank.
        if (std::ranges::find(ink.pixels, true) == ink.pixels.end()) return {};

        // The first list leads to the nearest empty pixel, the second to the nearest ink, so
        // `far[!inside]` measures to the opposite kind.
        const std::vector<int> far[] = {ink.distances(false), ink.distances(true)};
        GlyphField field{width, height, -border, -baseline, std::vector<uint8_t>(static_cast<size_t>(width * height))};
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                int fineX = x * finer + finer / 2, row = (y * finer + finer / 2) * ink.width;
                bool inside = ink.pixels[static_cast<size_t>(row + fineX)];
                int nearest = reach * reach;
                for (int at = std::max(fineX - reach, 0); at < std::min(fineX + reach, ink.width); ++at) {
                    int up = far[!inside][static_cast<size_t>(row + at)];
                    // Steps across and steps within the column are the sides of a right triangle:
                    // 3 and 4 give 25, and below 5 / 4 = 1.25 pixels of the field.
                    nearest = std::min(nearest, (at - fineX) * (at - fineX) + up * up);
                }
                double distance = std::sqrt(nearest) / finer * (inside ? 1 : -1);
                field.bytes[static_cast<size_t>(y * width + x)] =
                    static_cast<uint8_t>(std::clamp(GlyphField::edge + GlyphField::step * distance, 0.0, 255.0));
            }
        return field;
    }

private:
    static constexpr int em = GlyphField::size * Ink::finer;
};

// From Hebrew to Sinhala.
constexpr bool changesBesideOthers(char32_t c) {
    return DeviceText::isFromTheRight(c) || (c >= 0x900 && c < 0xe00);
}

// Empty when the device has the character in black alone, as a letter, or not at all.
Picture drawInColours(const std::string& character, int side) {
    Picture picture(side, side);
    DeviceMeasures box;
    if (!measureText(character.c_str(), side, &box) || box.advance <= 0) return {};
    auto square = static_cast<float>(side);
    // Shrinks what is wider than the square and enlarges nothing: at a side of 96, an advance of
    // 120 gives 0.8 and a size of 76.
    float fit = std::min(1.f, square / box.advance);
    drawText(character.c_str(), static_cast<int>(square * fit), (square - box.advance * fit) / 2,
             (square + (box.rise - box.depth) * fit) / 2, side, side, picture.bytes.data());
    constexpr int black = 60;
    bool coloured = false;
    // Black ink has colour bytes of 0 however opaque it is, so one bright byte that is not opacity
    // settles it. This has to look before the colours are multiplied with the opacity.
    for (size_t at = 0; at < picture.bytes.size(); ++at) coloured |= at % 4 < 3 && picture.bytes[at] > black;
    picture.premultiply();
    return coloured ? std::move(picture) : Picture();
}
}  // namespace

std::unique_ptr<FontFile> DeviceText::font() {
    return std::make_unique<DeviceFont>();
}

// Longer ones are drawn in parts, since they would be too large for the page of glyphs.
char32_t DeviceText::takeWord(std::string_view& text) {
    constexpr int longest = 16;
    std::string_view rest = text;
    char32_t start = Utf8::next(rest);
    if (changesBesideOthers(start)) {
        for (int letters = 1; letters < longest && !rest.empty(); ++letters) {
            std::string_view after = rest;
            char32_t code = Utf8::next(after);
            // The zero-width non-joiner and joiner stay within the word, since they govern how the
            // letters around them connect.
            constexpr char32_t apart = 0x200c, together = 0x200d;
            if (!changesBesideOthers(code) && code != apart && code != together) break;
            rest = after;
        }
    } else {
        std::string_view after = text;
        Elements::next(after);
        bool plain = true;  // one letter without accents
        // Walks the codes that follow the first one within this element. If there are none, or
        // just invisible ones, it is left to the ordinary way of single letters.
        for (std::string_view more = rest; more.size() > after.size();) plain &= LineBreak::invisible(Utf8::next(more));
        if (plain) return 0;
        rest = after;
    }
    std::string_view word = text.substr(0, text.size() - rest.size());
    char32_t code = words->codeOf(word, isFromTheRight(start) ? wordsFromTheRight : wordsFromTheLeft);
    // The caller's text is shortened only when there is a code for what was taken.
    if (code) text = rest;
    return code;
}

// Drawn anew whenever the graphics driver wants its pixels.
SpritePtr DeviceText::picture(std::string_view character) {
    constexpr int side = 96;
    auto known = pictures->find(character);
    // A null sprite is remembered as well, so a character without colours is tried once.
    if (known != pictures->end()) return known->second;
    // Holds a string of its own, because the texture may call it long after the caller's view is
    // gone.
    auto draw = [text = std::string(character)] { return drawInColours(text, side); };
    SpritePtr made = draw().empty() ? nullptr : Sprite::of(std::make_shared<Texture>(side, side, draw));
    pictures->emplace(character, made);
    return made;
}
