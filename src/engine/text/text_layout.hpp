#pragma once

#include <cstdint>
#include <limits>
#include <vector>

#include "base/geometry/vec2.hpp"
#include "engine/text/font.hpp"
#include "engine/text/rich_text.hpp"

enum class TextAlign : uint8_t {
    TopLeft,
    Top,
    TopRight,
    TopJustified,
    Left,
    Centre,
    Right,
    Justified,
    BottomLeft,
    Bottom,
    BottomRight,
    BottomJustified,
};

// What becomes of text that does not fit.
enum class TextOverflow : uint8_t { Show, Ellipsis, Clip };

struct TextOptions {
    const Font* font = nullptr;
    float size = 36;
    // The largest size between these two with which all fits, words uncut. No greatest one: `size` is it.
    bool autoSize = false;
    float leastSize = 18, greatestSize = 0;

    TextAlign align = TextAlign::Centre;
    bool wrap = true;
    TextOverflow overflow = TextOverflow::Show;
    int mostLines = 0;  // 0: any number
    bool kerning = true;

    // Extra space, in hundredths of the size.
    float characterSpacing = 0, wordSpacing = 0, lineSpacing = 0, paragraphSpacing = 0;
    // Free space inside the box, in units.
    float marginLeft = 0, marginTop = 0, marginRight = 0, marginBottom = 0;

    friend bool operator==(const TextOptions&, const TextOptions&) = default;
};

// A character in its place. Measures are in the box's units, y up.
struct TextCharacter {
    char32_t code = 0;
    const FontGlyph* glyph = nullptr;  // none for blanks without a picture, and for inlays
    const Font* font = nullptr;        // of the glyph
    float x = 0, baseline = 0;         // of the pen
    float advance = 0;
    float size = 0;
    uint16_t span = 0;  // of the rich text
    int16_t inlay = -1;
    uint32_t line = 0;
    bool visible = false;  // is drawn: not blank, not cut off
};

struct TextLine {
    size_t first = 0, end = 0;  // characters; blanks at the end hang over
    float x = 0, width = 0;
    float baseline = 0, ascent = 0, descent = 0;
};

struct TextWord {
    size_t first = 0, end = 0;
};

// Puts the characters of a text into lines and the lines into a box. Knows nothing of drawing. Lines end at blanks,
// after hyphens and at soft ones, and between Chinese or Japanese characters; a word that is longer than a line is cut.
// Give it a text once, then ask for sizes and places as often as the layout wants them.
class TextLayout {
public:
    static constexpr float unlimited = std::numeric_limits<float>::infinity();
    static constexpr float inlayHeight = 1.1f;  // of pictures, times the size

    void setText(const RichText& text, const TextOptions& options);

    // With margins. Height for a width: preferredSize(width).y.
    Vec2 preferredSize(float width = unlimited);
    void arrange(const Rect& box);

    const std::vector<TextCharacter>& characters() const { return _characters; }
    const std::vector<TextLine>& lines() const { return _lines; }
    const std::vector<TextWord>& words();
    const TextOptions& options() const { return _options; }
    float size() const { return _size; }  // after automatic sizing
    bool cut() const { return _cut; }     // something did not fit and is hidden
    Rect bounds() const;                  // around all lines that show

    // For a text cursor: where it stands before a character (also behind the last one), a line high and without
    // width; and which place is nearest to a point.
    Rect caret(size_t character) const;
    size_t characterAt(Vec2 point) const;
    // The character that covers the point, or none.
    static constexpr size_t none = SIZE_MAX;
    size_t characterUnder(Vec2 point) const;

private:
    struct Measured {
        float advance;  // for a size of 1, with kerning
        uint8_t breaks;
    };
    struct Part {
        TextFormat format;
        const Font* font;
        float size;
    };
    struct Block {
        float width = 0, height = 0;  // height: from the top of the first line to the bottom of the last
        bool wordCut = false;
    };
    void measure(const RichText& text);
    void applyFallback(const RichText& text);
    void markBreaks(const RichText& text);
    float advanceOf(size_t at) const;
    void sizeTo(float size);
    Block breakLines(float width);
    void closeLine(size_t first, size_t end);
    float greatestSize() const { return _options.greatestSize > 0 ? _options.greatestSize : _options.size; }
    float chooseSize(Vec2 room);
    void dropLines(Vec2 room);
    void shorten(TextLine& line, float width, bool always);
    void place(const Rect& room);
    void showHyphen(TextLine& line);
    float justify(TextLine& line, float free);

    TextOptions _options;
    std::vector<Measured> _measured;
    std::vector<TextCharacter> _characters;
    std::vector<TextLine> _lines;
    std::vector<TextWord> _words;
    std::vector<Part> _parts;  // one for each span
    float _size = 0;
    bool _typed = false, _cut = false;
};
