/*
 * Reads a list of faces, loads their fonts, draws a distance field for each glyph found and packs
 * the fields into one page, then writes the fonts, the page and a JSON index. The faces travel
 * through all steps in one vector, and each step fills in what the next one needs: opening finds
 * the glyphs, drawing gives them fields with a size, packing gives them a place, and the index
 * writes all of it down. The order of the calls in main is therefore fixed. Failures on the main
 * thread arrive there as exceptions and end the program with status 1.
 */
#include <stb/stb_truetype.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstring>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <sstream>
#include <stdexcept>
#include <thread>
#include <vector>

#define STB_RECT_PACK_IMPLEMENTATION
#include <stb/stb_rect_pack.h>

#include "engine/assets/glyph_field.hpp"
#include "engine/assets/pixel_file.hpp"
#include "tools/glyphs/kerning.hpp"
#include "tools/support/files.hpp"

// Bakes the typefaces into one texture of distance fields and writes their index; see README.md.

namespace fs = std::filesystem;

namespace {
constexpr int narrowSpace = 0x202F;  // French has it before some marks, but few faces do

// The character is what a text asks for, the glyph what the font draws for it; the two part ways
// when a swap is set. Drawing fills the field, packing sets x and y, which stay 0 for an empty
// field.
struct Glyph {
    int character = 0;
    int glyph = 0;  // in the font
    GlyphField field;
    int x = 0;
    int y = 0;
};

// The strings down to swap come from the list. The rest is filled on opening and stays empty for a
// face without a file.
struct Face {
    std::string name;
    std::string file;
    std::string characters;
    std::string fallback;
    std::string swap;  // two characters: draw the second for the first

    std::string bytes;
    stbtt_fontinfo font{};
    std::vector<Glyph> glyphs;
};

std::vector<Face> readFaces(const fs::path& list) {
    std::vector<Face> faces;
    std::istringstream lines(read(list));
    for (std::string line; std::getline(lines, line);) {
        // Without a # find gives npos and the whole line is kept. Blank lines and pure remarks
        // then yield no name and are skipped.
        std::istringstream words(line.substr(0, line.find('#')));
        Face face;
        if (!(words >> face.name)) continue;
        for (std::string word; words >> word;) {
            // Without an equals sign find gives npos; the last index takes its place, which keeps
            // both substr calls in range.
            size_t sign = std::min(word.find('='), word.size() - 1);
            std::string key = word.substr(0, sign), value = word.substr(sign + 1);
            if (key == "file")
                face.file = value;
            else if (key == "characters")
                face.characters = value;
            else if (key == "fallback")
                face.fallback = value;
            else if (key == "swap" && value.size() == 2)
                face.swap = value;
            else
                throw std::runtime_error(list.string() + ": what is " + word + "?");
        }
        faces.push_back(std::move(face));
    }
    return faces;
}

std::vector<int> charactersOf(const std::string& name) {
    // Both ends of a range are included. A name that is neither "latin" nor "european" gets this
    // range alone, and "european" gets the latin ranges as well as its own.
    std::vector<std::pair<int, int>> ranges = {{0x20, 0x7E}};
    if (name == "latin" || name == "european")  // what western Europe writes, with its punctuation
        ranges.insert(ranges.end(), {{0xA0, 0xFF},
                                     {0x152, 0x153},
                                     {0x160, 0x161},
                                     {0x178, 0x178},
                                     {0x17D, 0x17E},
                                     {0x2013, 0x2014},
                                     {0x2018, 0x201A},
                                     {0x201C, 0x201E},
                                     {0x2020, 0x2022},
                                     {0x2026, 0x2026},
                                     {0x202F, 0x202F},
                                     {0x2039, 0x203A},
                                     {0x20AC, 0x20AC},
                                     {0x2122, 0x2122}});
    if (name == "european")
        ranges.insert(ranges.end(), {{0x386, 0x3CE}, {0x401, 0x401}, {0x410, 0x44F}, {0x451, 0x451}});
    std::vector<int> characters;
    for (auto [first, last] : ranges)
        for (int c = first; c <= last; ++c) characters.push_back(c);
    // The ranges of "european" are added last but start at 0x386, below the punctuation at 0x2013,
    // so the list is not yet in order.
    std::sort(characters.begin(), characters.end());
    return characters;
}

void open(Face& face, const fs::path& fonts) {
    // The font info keeps pointing into these bytes, so they must stay unchanged in the face for
    // as long as its font is used, which is until the index is written.
    face.bytes = read(fonts / face.file);
    if (!stbtt_InitFont(&face.font, reinterpret_cast<const unsigned char*>(face.bytes.data()), 0))
        throw std::runtime_error(face.file + " is not a font");
    for (int c : charactersOf(face.characters)) {
        // With the swap "ab" the entry for a keeps its own character number but gets the glyph of
        // b.
        int drawn = !face.swap.empty() && c == face.swap[0] ? face.swap[1] : c;
        int glyph = stbtt_FindGlyphIndex(&face.font, drawn);
        if (glyph == 0 && c == narrowSpace) glyph = stbtt_FindGlyphIndex(&face.font, ' ');
        // Glyph 0 is the font's sign for a missing character. Such characters are left out, so a
        // face may list fewer glyphs than its ranges hold.
        if (glyph != 0) face.glyphs.push_back({c, glyph, {}, 0, 0});
    }
}

// Spreads the glyphs over the processor's threads. The pointers stay valid because no vector of
// faces or glyphs grows while the threads run.
void draw(std::vector<Face>& faces) {
    std::vector<std::pair<const Face*, Glyph*>> all;
    for (Face& face : faces)
        for (Glyph& glyph : face.glyphs) all.emplace_back(&face, &glyph);
    // The shared counter hands each index to just one thread, so no two write the same field and
    // no lock is needed. The threads are declared last and thus joined first on return, while the
    // counter and the list still exist.
    std::atomic<size_t> next = 0;
    std::vector<std::jthread> threads;
    // hardware_concurrency may return 0 when the number is not known; one thread must still do the
    // work.
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i)
        threads.emplace_back([&] {
            for (size_t at; (at = next++) < all.size();)
                all[at].second->field = GlyphField::make(all[at].first->font, all[at].second->glyph);
        });
}

// A page as high as its glyphs need: those that the game makes itself go on pages of their own.
PixelFile::Pixels pack(std::vector<Face>& faces) {
    std::vector<Glyph*> drawn;
    std::vector<stbrp_rect> rects;
    for (Face& face : faces)
        for (Glyph& glyph : face.glyphs) {
            // An empty field takes no room on the page, yet its glyph stays in the face and gets
            // an entry with its advance in the index.
            if (glyph.field.width == 0) continue;
            // The id is the glyph's position in drawn, which leads from a packed rectangle back to
            // its glyph.
            rects.push_back({static_cast<int>(drawn.size()), glyph.field.width, glyph.field.height, 0, 0, 0});
            drawn.push_back(&glyph);
        }
    constexpr int width = 2048, height = 2048;
    // With as many nodes as the page has columns, the packer can place rectangles at any pixel
    // without rounding widths up.
    std::vector<stbrp_node> nodes(width);
    stbrp_context context;
    stbrp_init_target(&context, width, height, nodes.data(), width);
    if (!stbrp_pack_rects(&context, rects.data(), static_cast<int>(rects.size())))
        throw std::runtime_error("the glyphs no longer fit into one texture");
    // The lowest edge in use becomes the height of the page: if the deepest rectangle starts at
    // 900 and is 60 high, the page has 960 rows instead of 2048.
    int used = 0;
    for (const stbrp_rect& rect : rects) used = std::max(used, rect.y + rect.h);
    PixelFile::Pixels page(width, used, 1);
    // The copies below touch only the rectangles; this sets the gaps between them to 0.
    std::memset(page.bytes.get(), 0, page.size());
    for (const stbrp_rect& rect : rects) {
        Glyph& glyph = *drawn[rect.id];
        glyph.x = rect.x;
        glyph.y = rect.y;
        // Goes row by row because a row of the page is wider than one of the field, whose rows
        // follow each other without gaps.
        for (int y = 0; y < rect.h; ++y)
            std::memcpy(page.at(rect.x, rect.y + y), &glyph.field.bytes[static_cast<size_t>(y) * rect.w], rect.w);
    }
    return page;
}

// Lists of plain numbers: thousands of them are read in a moment.
void writeFace(std::ostream& out, const Face& face) {
    // Scales so that one em is GlyphField::size pixels; every measure written for the face,
    // kerning included, uses this scale.
    float scale = stbtt_ScaleForMappingEmToPixels(&face.font, GlyphField::size);
    int ascent, descent, lineGap, x0, y0, x1, capitals;
    stbtt_GetFontVMetrics(&face.font, &ascent, &descent, &lineGap);
    // The upper edge of the box around H serves as the height of capitals.
    stbtt_GetCodepointBox(&face.font, 'H', &x0, &y0, &x1, &capitals);
    // Rounds to hundredths of a pixel, so 12.3456 is written as 12.35, which keeps the index
    // short.
    auto pixels = [&](int units) { return std::round(static_cast<float>(units) * scale * 100) / 100; };
    out << ", \"font\": \"fonts/" << fs::path(face.file).filename().string() << "\",\n   \"ascent\": " << pixels(ascent)
        << ", \"descent\": " << pixels(descent) << ", \"lineGap\": " << pixels(lineGap)
        << ", \"capHeight\": " << pixels(capitals);
    // The plus turns each char into an int, so "ab" is written as 97, 98 and not as letters.
    if (!face.swap.empty()) out << ", \"swap\": [" << +face.swap[0] << ", " << +face.swap[1] << "]";

    // Keeps the order of face.glyphs, since rowOf and columnOf are looked up below by the same i.
    std::vector<int> fontGlyphs;
    for (const Glyph& glyph : face.glyphs) fontGlyphs.push_back(glyph.glyph);
    Kerning kerning(face.font, fontGlyphs, scale);
    out << ",\n   \"glyphs\": [";
    for (size_t i = 0; i < face.glyphs.size(); ++i) {
        const Glyph& glyph = face.glyphs[i];
        int advance, bearing;
        stbtt_GetGlyphHMetrics(&face.font, glyph.glyph, &advance, &bearing);
        // Ten numbers for each glyph in one flat list. Whoever reads the index has to step by ten,
        // so a change here must be made there too.
        out << (i ? "," : "") << glyph.character << ',' << glyph.x << ',' << glyph.y << ',' << glyph.field.width << ','
            << glyph.field.height << ',' << glyph.field.left << ',' << glyph.field.top << ',' << pixels(advance) << ','
            << kerning.rowOf[i] << ',' << kerning.columnOf[i];
    }
    // The table is written flat, row after row. With 40 columns, row 2 and column 5 are at 2 * 40
    // + 5 = 85.
    out << "],\n   \"kerningColumns\": " << kerning.rows[0].size() << ", \"kerning\": [";
    const char* comma = "";
    for (const std::vector<int>& row : kerning.rows)
        for (int quarters : row) {
            // Back from quarters to pixels: -13 becomes -3.25.
            out << comma << quarters / 4.0;
            comma = ",";
        }
    out << "]";
}

std::string index(const std::vector<Face>& faces, const PixelFile::Pixels& page) {
    std::ostringstream out;
    out << "{\"page\": {\"file\": \"fonts/glyphs.pix\", \"width\": " << page.width << ", \"height\": " << page.height
        << "},\n \"size\": " << GlyphField::size << ", \"border\": " << GlyphField::border
        << ", \"edge\": " << GlyphField::edge << ", \"step\": " << GlyphField::step << ",\n \"faces\": {";
    const char* comma = "\n";
    for (const Face& face : faces) {
        out << comma << "  \"" << face.name << "\": {\"fallback\": \"" << face.fallback << "\"";
        comma = ",\n";
        // A face without a file was never opened, so its font must not be asked for anything.
        if (face.file.empty())
            out << ", \"ofDevice\": true";
        else
            writeFace(out, face);
        out << "}";
    }
    out << "}}\n";
    return out.str();
}
}  // namespace

int main(int count, char** arguments) {
    if (count != 4) {
        std::cerr << "glyphs FACES.txt FONT_FOLDER OUTPUT\n";
        return 2;
    }
    try {
        fs::path fonts = arguments[2], output = arguments[3];
        std::vector<Face> faces = readFaces(arguments[1]);
        for (Face& face : faces)
            if (!face.file.empty()) open(face, fonts);
        draw(faces);
        PixelFile::Pixels page = pack(faces);
        // Only the file's name is kept, without its folders, to match the "font" path in the
        // index.
        for (const Face& face : faces)
            if (!face.file.empty()) write(output / "fonts" / fs::path(face.file).filename(), face.bytes);
        write(output / "fonts" / "glyphs.pix", PixelFile::encode(page));
        write(output / "fonts" / "glyphs.json", index(faces, page));
        std::cout << "glyphs: " << page.width << " x " << page.height << "\n";
    } catch (const std::exception& error) {
        std::cerr << "glyphs: " << error.what() << "\n";
        return 1;
    }
}
