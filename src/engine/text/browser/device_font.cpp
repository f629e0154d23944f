#include <cmath>

#include "engine/text/font_file.hpp"

// See device_font.js.
extern "C" {
double characterWidth(int code, int side, int em);
void drawCharacter(int code, int side, int em, int x, int y, uint8_t* ink);
}

namespace {
constexpr int finer = 4;  // than the field's pixels, to measure distances
constexpr int side = GlyphField::size + 2 * GlyphField::border, fineSide = side * finer;
constexpr int em = GlyphField::size * finer, reach = GlyphField::border * finer;
constexpr int baseline = GlyphField::border + GlyphField::size * 7 / 8;  // below the upper edge

// For each pixel how far it is, in its column, to the next one that has ink, or has none.
std::vector<int> distances(const std::vector<uint8_t>& ink, bool toInk) {
    std::vector<int> far(ink.size(), reach);
    for (int x = 0; x < fineSide; ++x)
        for (int way : {1, -1}) {
            int last = reach;
            for (int y = way > 0 ? 0 : fineSide - 1; y >= 0 && y < fineSide; y += way) {
                auto at = static_cast<size_t>(y * fineSide + x);
                last = (ink[at] > 127) == toInk ? 0 : std::min(last + 1, reach);
                far[at] = std::min(far[at], last);
            }
        }
    return far;
}

// The characters of East Asia, of which there are too many for a font that travels.
class PageFont : public FontFile {
public:
    int glyph(char32_t code) const override {
        constexpr std::pair<char32_t, char32_t> known[] = {{0x2e80, 0xa4cf}, {0xac00, 0xd7af}, {0xf900, 0xfaff},
                                                           {0xfe30, 0xfe4f}, {0xff00, 0xffef}, {0x20000, 0x3ffff}};
        bool has = std::ranges::any_of(known, [&](auto& range) { return code >= range.first && code <= range.second; });
        return has ? static_cast<int>(code) : 0;
    }
    float advance(int code) const override { return static_cast<float>(characterWidth(code, fineSide, em)); }
    float kerning(int, int) const override { return 0; }

    GlyphField field(int code) const override {
        std::vector<uint8_t> ink(fineSide * fineSide);
        drawCharacter(code, fineSide, em, reach, baseline * finer, ink.data());
        if (std::ranges::all_of(ink, [](uint8_t pixel) { return pixel == 0; })) return {};
        const std::vector<int> far[] = {distances(ink, false), distances(ink, true)};
        GlyphField field{side, side, -GlyphField::border, -baseline, std::vector<uint8_t>(side * side)};
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) {
                int fineX = x * finer + finer / 2, row = (y * finer + finer / 2) * fineSide;
                bool inside = ink[static_cast<size_t>(row + fineX)] > 127;
                int nearest = reach * reach;
                for (int at = std::max(fineX - reach, 0); at < std::min(fineX + reach, fineSide); ++at) {
                    int up = far[!inside][static_cast<size_t>(row + at)];
                    nearest = std::min(nearest, (at - fineX) * (at - fineX) + up * up);
                }
                double distance = std::sqrt(nearest) / finer * (inside ? 1 : -1);
                field.bytes[static_cast<size_t>(y * side + x)] =
                    static_cast<uint8_t>(std::clamp(GlyphField::edge + GlyphField::step * distance, 0.0, 255.0));
            }
        return field;
    }
};
}  // namespace

std::unique_ptr<FontFile> FontFile::ofDevice(const std::vector<std::string>&, int) {
    return std::make_unique<PageFont>();
}
