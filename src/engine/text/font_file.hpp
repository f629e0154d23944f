#pragma once

#include <memory>
#include <string>

#include "engine/assets/glyph_field.hpp"

struct stbtt_fontinfo;

// A TrueType or OpenType file in memory. Glyphs are numbers in the file, 0 is none; measures are for a size of 1.
class FontFile {
public:
    // None when the bytes are no font. The index chooses one of a collection.
    static std::unique_ptr<FontFile> open(std::string bytes, int index);
    ~FontFile();

    int glyph(char32_t code) const;
    float advance(int glyph) const;
    float kerning(int left, int right) const;
    GlyphField field(int glyph) const;

private:
    FontFile();
    std::string _bytes;
    std::unique_ptr<stbtt_fontinfo> _info;
    float _scale = 0;
};
