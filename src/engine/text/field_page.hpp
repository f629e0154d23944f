#pragma once

#include <memory>

#include "engine/assets/picture.hpp"
#include "engine/text/font.hpp"

struct GlyphField;

// A texture that is filled with glyphs while the game runs, row by row.
class FieldPage {
public:
    FieldPage();

    // Copies the picture and tells the glyph where it lies. False when the page is full.
    bool add(const GlyphField& field, FontGlyph& glyph);

private:
    static constexpr int side = 1024;
    std::shared_ptr<Texture> _texture;
    int _x = 0, _y = 0, _rowHeight = 0;
};

// The baked page; all blank, with a log line, when it is missing or damaged.
Picture readField(const Font::Reader& read, const std::string& file);
