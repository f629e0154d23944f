#pragma once

#include <span>

#include "engine/draw/graphic.hpp"
#include "engine/text/text_layout.hpp"
#include "engine/text/text_style.hpp"

// Over what a label's fill runs from its first to its last colour.
enum class TextMapping : uint8_t { Character, Line, Text };

// Shows a text in its object's rectangle. A style fills in what a template leaves open; whatever is set later wins.
// Texts of the game may hold markup (see rich_text.hpp); what a player typed goes through setTypedText.
// Setting the same again costs nothing, and a text is laid out once, when it is measured or drawn.
class Label : public Graphic {
    REGISTERED_CLASS
public:
    Label() { play(Measures); }

    const Text& text() const { return _text; }
    void setText(const Text& text) { assign(text, false); }
    void setTypedText(const Text& text) { assign(text, true); }  // shown as it stands
    bool markup() const { return _markup; }
    void setMarkup(bool reads);  // false: every text is shown as it stands

    void setStyle(const Text& name);         // "title": all that the style says
    void setFontMaterial(const Text& name);  // "leaf": colours for letters on something green
    const Text& face() const { return _face; }
    void setFace(const Text& name);

    // Size, alignment, wrapping, spacing and so on; the face is set by name.
    const TextOptions& options() const { return _options; }
    void setOptions(const TextOptions& options);
    float size() const { return _options.size; }
    void setSize(float size);
    void setAlign(TextAlign align);

    // Of each letter, multiplied with the label's colour: none, two from top to bottom, or four: the upper left and
    // right corner, the lower left and right one.
    const std::vector<Colour>& fill() const { return _fill; }
    void setFill(std::vector<Colour> colours);
    const std::vector<TextOutline>& outlines() const { return _outlines; }
    void setOutlines(std::vector<TextOutline> outlines);
    float shadow() const { return _shadow; }
    void setShadow(float drop);

    // What it would like to have, at most so wide.
    Vec2 preferredSize(float width = TextLayout::unlimited) override;

    // Where everything lies, in the object's units: lines, words, characters, cursor places.
    TextLayout& layout();

    // Only the first so many characters show; all have their places already.
    size_t visibleCharacters() const { return _visible; }
    void setVisibleCharacters(size_t count);

    // The drawn letters, for effects. What they change in a glyph shows after showGlyphs() and stays until the text is
    // drawn anew, which onGlyphsMade tells: the moment to bend them.
    Glyph* glyph(size_t character);  // none for blanks and what is cut off
    void showGlyphs() { changed(); }
    void makeGlyphs();  // anew
    Event<Label&> onGlyphsMade;
    static Event<Label&>& onAnyGlyphsMade();

    // The id of the link under a point, or none; and all of them.
    const Text* linkAt(Vec2 worldPoint);
    const std::vector<Text>& links();

protected:
    void draw(Painter& painter) override;
    Look drawnLook() const override;  // the label's colour is in its glyphs
    void onAuthored(const Map& node) override;

private:
    // Glyphs that lie in one texture and are equally strong, in the order of the text.
    struct Run {
        const Texture* field;
        bool bold;
        size_t first, count;
    };
    // What it wants for a width that somebody has asked about.
    struct Wish {
        bool known = false;
        float width = 0;
        Vec2 size;
    };
    enum class Stale : uint8_t { Nothing, Glyphs, Places, Text };

    void assign(const Text& text, bool typed);
    void apply(const TextStyle& style, const Map* authored);
    template <class T>
    void set(T& member, const T& value, Stale what);
    void stale(Stale what);
    void prepare();  // the text is read and measured
    void arrange();  // … and has its places
    void refresh();  // … and its glyphs
    void addGlyphs();
    bool ready(const Font* font, const FontGlyph& glyph);
    void addStroke(size_t first, size_t end, float rise);
    void append(const FontGlyph& source, bool bold, const Glyph& glyph);
    void colourGlyph(Glyph& glyph, const TextCharacter& character) const;
    Colour colourAt(Vec2 across, const TextFormat& format) const;
    void drawLayer(Painter& painter, std::span<Ink> inks, Ink above) const;
    void drawPass(Painter& painter, Ink ink) const;
    void drawInlays(Painter& painter);

    // Authored.
    Text _text, _style, _fontMaterial, _face = "text";
    TextOptions _options;
    std::vector<Colour> _fill;
    TextMapping _fillAcross = TextMapping::Character, _fillDown = TextMapping::Character;
    std::vector<TextOutline> _outlines;
    float _shadow = 0;
    bool _markup = true, _typed = false, _escapes = false;
    size_t _visible = SIZE_MAX;

    // Worked out.
    Stale _stale = Stale::Text;
    Text _foundFace;
    Wish _wishes[2];  // for all the width it wants; for a given one
    Rect _box;
    Colour _drawnColour;
    RichText _rich;
    TextLayout _layout;
    std::vector<Glyph> _glyphs;
    std::vector<uint32_t> _glyphOf;  // each character's, from 1
    std::vector<Run> _runs;
};
