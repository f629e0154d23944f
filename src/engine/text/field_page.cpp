/*
 * Packs glyphs made at run time into a texture and unpacks the baked page. Glyphs go from left to
 * right in rows as high as their tallest one, and space once given is not reused, so a full page
 * refuses and the caller starts another.
 */
#include "engine/text/field_page.hpp"

#include <algorithm>

#include "base/log/log.hpp"
#include "engine/assets/glyph_field.hpp"
#include "engine/draw/texture.hpp"

FieldPage::FieldPage() : _texture(std::make_shared<Texture>(Picture(side, side, 1))) {}

bool FieldPage::add(const GlyphField& field, FontGlyph& glyph) {
    constexpr int gap = 1;
    // With a side of 1024, a glyph 40 wide no longer fits at 1000 and opens the next row.
    if (_x + field.width > side) {
        _x = 0;
        _y += _rowHeight + gap;
        _rowHeight = 0;
    }
    if (field.width > side || _y + field.height > side) return false;

    Picture& page = _texture->edit();
    for (int row = 0; row < field.height; ++row)
        std::copy_n(&field.bytes[static_cast<size_t>(row * field.width)], field.width, page.at(_x, _y + row));

    constexpr float size = GlyphField::size;
    auto width = static_cast<float>(field.width), height = static_cast<float>(field.height);
    glyph.part = {static_cast<float>(_x), static_cast<float>(_y), width, height};
    // The field counts downwards and the box upwards: a top of -30 and a height of 40 put the
    // lower edge at -10, before the division by size.
    glyph.box = {static_cast<float>(field.left) / size, (static_cast<float>(-field.top) - height) / size, width / size,
                 height / size};
    glyph.field = _texture.get();
    _x += field.width + gap;
    _rowHeight = std::max(_rowHeight, field.height);
    return true;
}

Picture readField(const Font::Reader& read, const std::string& file) {
    auto bytes = read ? read(file) : std::nullopt;
    Picture page = bytes ? Picture::unpack(*bytes) : Picture();
    if (page.channels == 1 && !page.empty()) return page;
    Log::error("The glyphs in \"" + file + "\" cannot be read: texts stay blank");
    return Picture(1, 1, 1);
}
