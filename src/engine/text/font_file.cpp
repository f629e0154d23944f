/*
 * Reads a font in memory with stb_truetype. The queries rely on the font info and the scale that
 * open sets up; a subclass that is made without open has to answer them itself.
 */
#include "engine/text/font_file.hpp"

#include <stb/stb_truetype.h>

FontFile::FontFile() : _info(std::make_unique<stbtt_fontinfo>()) {}
FontFile::~FontFile() = default;

std::unique_ptr<FontFile> FontFile::open(std::string bytes) {
    if (bytes.size() < 12) return nullptr;
    std::unique_ptr<FontFile> file(new FontFile);
    // The bytes move in before the font is set up, because stbtt_fontinfo keeps a pointer to them
    // and no copy.
    file->_bytes = std::move(bytes);
    auto* data = reinterpret_cast<const unsigned char*>(file->_bytes.data());
    int offset = stbtt_GetFontOffsetForIndex(data, 0);
    if (offset < 0 || !stbtt_InitFont(file->_info.get(), data, offset)) return nullptr;
    // Turns the font's units into parts of the em: 500 units of an em of 1000 become 0.5.
    file->_scale = stbtt_ScaleForMappingEmToPixels(file->_info.get(), 1);
    return file;
}

int FontFile::glyph(char32_t code) const {
    return stbtt_FindGlyphIndex(_info.get(), static_cast<int>(code));
}

float FontFile::advance(int glyph) const {
    int advance = 0, bearing = 0;
    stbtt_GetGlyphHMetrics(_info.get(), glyph, &advance, &bearing);
    return static_cast<float>(advance) * _scale;
}

float FontFile::kerning(int left, int right) const {
    return static_cast<float>(stbtt_GetGlyphKernAdvance(_info.get(), left, right)) * _scale;
}

GlyphField FontFile::field(int glyph) const {
    return GlyphField::make(*_info, glyph);
}
