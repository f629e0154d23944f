#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/geometry/vec2.hpp"
#include "base/value/value.hpp"

class Font;
class FontFile;
class Texture;

// One character as a face draws it. Measures are for a size of 1, from the pen on the baseline, y up.
struct FontGlyph {
    float advance = 0;
    Rect box;                               // with the field's border; empty when there is nothing to draw
    Rect part;                              // in the field's pixels
    const Texture* field = nullptr;         // none while there is no picture
    int source = 0;                         // in the font's file: of those made at run time; -1: the face lacks it
    int16_t kernRow = -1, kernColumn = -1;  // as the left one and as the right one of a pair; -1: keeps its place
};

// A face, found by name ("display", "text"). The build has drawn the characters that the game's own texts need; others
// are drawn from the font's file when somebody first shows them, a few in each frame. Faces live as long as their
// world.
class Font {
public:
    using Reader = std::function<std::optional<std::string>(std::string_view file)>;

    // Takes the faces of a glyph index; the reader gets the names of files in it. The game's own index,
    // `fonts/glyphs.json`, is read when a face is first needed.
    static bool addIndex(const Value& index, Reader read);
    // An unknown name gives the first face and a log line.
    static const Font& find(std::string_view name);

    Font();
    ~Font();
    Font(const Font&) = delete;
    Font& operator=(const Font&) = delete;

    const std::string& name() const { return _name; }
    float ascent() const { return _ascent; }
    float descent() const { return _descent; }  // downwards, as a positive number
    float lineGap() const { return _lineGap; }
    float capHeight() const { return _capHeight; }

    // None when the face lacks the character.
    const FontGlyph* glyph(char32_t code) const { return code < 256 && _near[code] ? _near[code] : findGlyph(code); }
    // What two characters of this face move closer (or, positive, away).
    float kerning(const FontGlyph& left, const FontGlyph& right) const {
        if (left.kernRow < 0 || right.kernColumn < 0) return 0;
        size_t at = static_cast<size_t>(left.kernRow) * _kerningColumns + static_cast<size_t>(right.kernColumn);
        return at < _kerning.size() ? _kerning[at] : 0;
    }

    // This face, or the first fall-back that has every character of the text; at worst the one that has most.
    const Font& covering(std::u32string_view text) const;
    const Font* fallback() const;

    // Sees to the glyph's picture. False: too many were made in this frame, ask again in the next.
    bool draws(const FontGlyph& glyph) const;

private:
    struct Faces;
    static Faces& faces();
    void read(const Value& face, float size, const std::shared_ptr<Texture>& field);
    const FontGlyph* findGlyph(char32_t code) const;
    const FontFile* file() const;

    std::string _name, _fallback;
    float _ascent = 0.95f, _descent = 0.25f, _lineGap = 0, _capHeight = 0.7f;
    std::unordered_map<char32_t, char32_t> _swap;
    std::shared_ptr<Reader> _reader;
    std::vector<std::string> _ownFiles;
    bool _drawnByDevice = false;
    std::shared_ptr<Texture> _field;
    std::vector<float> _kerning;
    size_t _kerningColumns = 0;

    // Grows with what is asked for.
    mutable std::unordered_map<char32_t, FontGlyph> _glyphs;
    mutable const FontGlyph* _near[256] = {};
    mutable std::unique_ptr<FontFile> _file;
    mutable bool _fileSought = false;
};
