#pragma once

#include <memory>
#include <string>

#include "engine/assets/glyph_field.hpp"

struct stbtt_fontinfo;

// A TrueType or OpenType file in memory. Glyphs are numbers in the file, 0 is none; measures are for a size of 1.
class FontFile {
public:
    static std::unique_ptr<FontFile> open(std::string bytes);  // none when they are no font
    virtual ~FontFile();

    virtual int glyph(char32_t code) const;
    virtual float advance(int glyph) const;
    virtual float kerning(int left, int right) const;
    virtual GlyphField field(int glyph) const;

protected:
    FontFile();

private:
    std::string _bytes;
    std::unique_ptr<stbtt_fontinfo> _info;
    float _scale = 0;
};
