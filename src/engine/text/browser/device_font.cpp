/*
 * Supplies glyphs and coloured pictures that the page's script draws with the device's fonts.
 * takeWord() gives a run of letters that must be drawn together a code of its own in Words;
 * PageFont uses codes as glyph numbers, and textOf() turns them back into text to measure or draw.
 * field() makes distance fields from ink drawn four times finer. Words and pictures are kept for
 * each world, so a code is good only in the world that gave it.
 */
#include <cmath>
#include <map>

#include "base/life/world.hpp"
#include "base/text/elements.hpp"
#include "base/text/utf8.hpp"
#include "engine/text/device_text.hpp"
#include "engine/text/font_file.hpp"

// See device_font.js.
extern "C" {
double textWidth(const char* text, int em);
void drawText(const char* text, int em, int x, int y, int width, int height, uint8_t* ink);
bool drawPicture(const char* text, int side, uint8_t* pixels);
}

namespace {
// Words that are drawn as one, in the order of their codes.
struct Words {
    std::vector<std::string> fromTheLeft, fromTheRight;
    std::map<std::string, char32_t, std::less<>> codes;

    // Codes count up from `start` in the order of arrival, and the same word gets the same code
    // again. 0 when all 65536 of its direction are taken.
    char32_t codeOf(std::string_view word, char32_t start) {
        if (auto known = codes.find(word); known != codes.end()) return known->second;
        constexpr size_t most = 0x10000;
        auto& texts = start == DeviceText::wordsFromTheRight ? fromTheRight : fromTheLeft;
        if (texts.size() == most) return 0;
        auto code = static_cast<char32_t>(start + texts.size());
        texts.emplace_back(word);
        codes.emplace(word, code);
        return code;
    }
    std::string textOf(char32_t code) const {
        using namespace DeviceText;
        // Both tests end at wordsEnd, so the range that starts higher has to be asked first.
        if (code >= wordsFromTheRight && code < wordsEnd) return fromTheRight[code - wordsFromTheRight];
        if (code >= wordsFromTheLeft && code < wordsEnd) return fromTheLeft[code - wordsFromTheLeft];
        std::string text;
        Utf8::append(text, code);
        return text;
    }
};
PerWorld<Words> words;
PerWorld<std::map<std::string, SpritePtr, std::less<>>> pictures;

std::string textOf(int code) {
    return words->textOf(code);
}

constexpr int finer = 4;  // than the field's pixels, to measure distances
constexpr int em = GlyphField::size * finer, reach = GlyphField::border * finer;
constexpr int height = GlyphField::size + 2 * GlyphField::border, fineHeight = height * finer;
constexpr int baseline = GlyphField::border + GlyphField::size * 7 / 8;  // below the upper edge

// For each pixel how far it is, in its column, to the next one that has ink, or has none.
std::vector<int> distances(const std::vector<uint8_t>& ink, int fineWidth, bool toInk) {
    std::vector<int> far(ink.size(), reach);
    for (int x = 0; x < fineWidth; ++x)
        for (int way : {1, -1}) {
            int last = reach;
            for (int y = way > 0 ? 0 : fineHeight - 1; y >= 0 && y < fineHeight; y += way) {
                auto at = static_cast<size_t>(y * fineWidth + x);
                last = (ink[at] > 127) == toInk ? 0 : std::min(last + 1, reach);
                far[at] = std::min(far[at], last);
            }
        }
    return far;
}

// Has whatever the game's own fonts lack, with all the fonts of the device.
class PageFont : public FontFile {
public:
    // The code itself is the glyph's number, which is what lets advance() and field() get the text
    // back. Control characters, private use and the replacement character give 0.
    int glyph(char32_t code) const override {
        bool forPrivateUse = code >= 0xe000 && code < 0xf900;
        return code < ' ' || forPrivateUse || code == Utf8::replacement ? 0 : static_cast<int>(code);
    }
    float advance(int code) const override {
        return static_cast<float>(textWidth(textOf(code).c_str(), em)) / em;
    }
    float kerning(int, int) const override { return 0; }

    GlyphField field(int code) const override {
        int width = static_cast<int>(std::ceil(advance(code) * GlyphField::size)) + 2 * GlyphField::border;
        int fineWidth = width * finer;
        std::vector<uint8_t> ink(static_cast<size_t>(fineWidth * fineHeight));
        drawText(textOf(code).c_str(), em, reach, baseline * finer, fineWidth, fineHeight,
                 ink.data());
        // A space, for example, leaves no ink and needs no field.
        if (std::ranges::all_of(ink, [](uint8_t pixel) { return pixel == 0; })) return {};
        // Indexed by !inside below: a pixel inside the letter looks for the nearest blank in the
        // first, one outside for the nearest ink in the second.
        const std::vector<int> far[] = {distances(ink, fineWidth, false), distances(ink, fineWidth, true)};
        GlyphField field{width, height, -GlyphField::border, -baseline,
                         std::vector<uint8_t>(static_cast<size_t>(width * height))};
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                // Samples the middle of each block of 4 × 4 fine pixels: x = 3 covers 12 to 15 and
                // reads 14.
                int fineX = x * finer + finer / 2, row = (y * finer + finer / 2) * fineWidth;
                bool inside = ink[static_cast<size_t>(row + fineX)] > 127;
                int nearest = reach * reach;
                // Joins the distance to a column with the distance within it, compared as squares:
                // 3 columns over and 4 rows up give 25. That is 5 fine pixels, or 1.25 of the
                // field's. Starting from reach² caps the result.
                for (int at = std::max(fineX - reach, 0); at < std::min(fineX + reach, fineWidth); ++at) {
                    int up = far[!inside][static_cast<size_t>(row + at)];
                    nearest = std::min(nearest, (at - fineX) * (at - fineX) + up * up);
                }
                double distance = std::sqrt(nearest) / finer * (inside ? 1 : -1);
                // The outline lies at `edge`; values rise inwards and fall outwards by `step` for
                // each pixel until the byte's limits.
                field.bytes[static_cast<size_t>(y * width + x)] =
                    static_cast<uint8_t>(std::clamp(GlyphField::edge + GlyphField::step * distance, 0.0, 255.0));
            }
        return field;
    }
};

// From Hebrew to Sinhala.
constexpr bool changesBesideOthers(char32_t c) {
    return DeviceText::isFromTheRight(c) || (c >= 0x900 && c < 0xe00);
}
}  // namespace

std::unique_ptr<FontFile> FontFile::ofDevice(const std::vector<std::string>&, int) {
    return std::make_unique<PageFont>();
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
            constexpr char32_t apart = 0x200c, together = 0x200d;
            // The two joiners are outside the ranges but steer how their neighbours connect, so
            // they stay in the word. Anything else, such as a space, ends it.
            if (!changesBesideOthers(code) && code != apart && code != together) break;
            rest = after;
        }
    } else {
        std::string_view after = text;
        Elements::next(after);
        // Both have moved past the start, one by a single code and one by a whole visible
        // character. An "e" followed by a combining accent leaves them apart, and the pair becomes
        // a word.
        if (after.size() == rest.size()) return 0;  // one letter without accents
        rest = after;
    }
    std::string_view word = text.substr(0, text.size() - rest.size());
    char32_t code = words->codeOf(word, isFromTheRight(start) ? wordsFromTheRight : wordsFromTheLeft);
    if (code) text = rest;
    return code;
}

// Drawn anew whenever the graphics driver wants its pixels.
SpritePtr DeviceText::picture(std::string_view character) {
    constexpr int side = 96;
    auto known = pictures->find(character);
    if (known != pictures->end()) return known->second;
    // Holds its own copy of the text, since the texture calls it again long after `character` may
    // be gone.
    auto draw = [text = std::string(character)] {
        Picture picture(side, side);
        bool coloured = drawPicture(text.c_str(), side, picture.bytes.data());
        picture.premultiply();
        return coloured ? std::move(picture) : Picture();
    };
    // The first draw only tests for colour; the texture gets the function, not these pixels. A
    // null is kept as well, so a character without a coloured picture is tried just once in a
    // world.
    SpritePtr made = draw().empty() ? nullptr : Sprite::of(std::make_shared<Texture>(side, side, draw));
    pictures->emplace(character, made);
    return made;
}
