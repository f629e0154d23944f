#include "engine/assets/glyph_field.hpp"

#include <gtest/gtest.h>
#include <stb/stb_truetype.h>

#include <cstdlib>
#include <fstream>
#include <iterator>

namespace {
struct Font {
    explicit Font(const std::string& file) {
        std::ifstream in("/usr/share/fonts/" + file, std::ios::binary);
        bytes.assign(std::istreambuf_iterator<char>(in), {});
        EXPECT_TRUE(stbtt_InitFont(&info, reinterpret_cast<const unsigned char*>(bytes.data()), 0)) << file;
    }
    std::string bytes;
    stbtt_fontinfo info;
};
}  // namespace

// The font library's own fields are exact where its outlines have no cubic curves.
TEST(GlyphField, AgreesWithTheFontLibrary) {
    Font font("truetype/dejavu/DejaVuSans.ttf");
    float scale = stbtt_ScaleForMappingEmToPixels(&font.info, GlyphField::size);
    for (char32_t c : U"Ag&%8ß") {
        if (c == 0) continue;
        int glyph = stbtt_FindGlyphIndex(&font.info, static_cast<int>(c)), width, height, left, top;
        unsigned char* expected = stbtt_GetGlyphSDF(&font.info, scale, glyph, GlyphField::border, GlyphField::edge,
                                                    GlyphField::step, &width, &height, &left, &top);
        GlyphField field = GlyphField::make(font.info, glyph);
        ASSERT_EQ(std::tie(field.width, field.height, field.left, field.top), std::tie(width, height, left, top));
        int worst = 0;
        for (size_t i = 0; i < field.bytes.size(); ++i) worst = std::max(worst, std::abs(field.bytes[i] - expected[i]));
        EXPECT_LE(worst, 2) << static_cast<int>(c);
        stbtt_FreeSDF(expected, nullptr);
    }
}

TEST(GlyphField, KnowsTheCurvesOfOpenTypeFonts) {
    Font font("opentype/dosis/Dosis-ExtraBold.otf");
    GlyphField o = GlyphField::make(font.info, stbtt_FindGlyphIndex(&font.info, 'O'));
    int stretches = 0;  // a row through the middle of an O meets ink twice
    bool ink = false;
    for (int x = 0; x < o.width; ++x) {
        bool now = o.bytes[static_cast<size_t>(o.height / 2) * o.width + x] >= GlyphField::edge;
        stretches += now && !ink;
        ink = now;
    }
    EXPECT_EQ(stretches, 2);
    EXPECT_EQ(GlyphField::make(font.info, stbtt_FindGlyphIndex(&font.info, ' ')).width, 0);
}
