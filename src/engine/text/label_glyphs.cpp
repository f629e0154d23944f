/*
 * Turns the laid out text into quads with coloured corners and hands them to the painter. glyph()
 * and draw() go through refresh() first: it arranges the text and, when something is stale or the
 * label's colour has changed, lets addGlyphs() build _glyphs, _runs and _glyphOf together and then
 * tells the listeners. draw() paints the same runs several times, from the shadow and the
 * outermost outline inwards to the fill, and puts the inlays on top.
 */
#include <algorithm>

#include "base/life/world.hpp"
#include "engine/assets/glyph_field.hpp"
#include "engine/scene/object.hpp"
#include "engine/text/label.hpp"

// The half of a label that makes its glyphs and draws them.

namespace {
constexpr float boldness = 0.02f;  // of the size, to either side
// Sideways shift for each unit of height: a point 30 above the baseline moves 6 to the right, one
// below it moves to the left.
constexpr float slant = 0.2f;

float brightness(const Colour& colour) {
    return 0.3f * colour.r + 0.6f * colour.g + 0.1f * colour.b;
}
}  // namespace

Event<Label&>& Label::onAnyGlyphsMade() {
    static const PerWorld<Event<Label&>> all;
    return *all;
}

Glyph* Label::glyph(size_t character) {
    refresh();
    // Entries count from 1, so that 0 can mean no glyph. The pointer leads into _glyphs and holds
    // only until they are made again.
    uint32_t found = character < _glyphOf.size() ? _glyphOf[character] : 0;
    return found ? &_glyphs[found - 1] : nullptr;
}

void Label::makeGlyphs() {
    stale(Stale::Glyphs);
    refresh();
}

void Label::refresh() {
    arrange();
    // The corner colours contain the label's colour, so a new colour needs new glyphs even when
    // nothing is stale.
    if (_stale == Stale::Nothing && _drawnColour == colour()) return;
    // Cleared before addGlyphs(), because ready() may set it again for a glyph that has to wait.
    // Cleared afterwards, that mark would be lost.
    _stale = Stale::Nothing;
    _drawnColour = colour();
    addGlyphs();
    onGlyphsMade(*this);
    onAnyGlyphsMade()(*this);
}

void Label::addGlyphs() {
    _glyphs.clear();
    _runs.clear();
    auto& characters = _layout.characters();
    _glyphOf.assign(characters.size(), 0);
    size_t shown = std::min(_visible, characters.size());
    bool strokes = false;
    for (size_t i = 0; i < shown; ++i) {
        const TextCharacter& one = characters[i];
        const TextFormat& format = _rich.spans[one.span].format;
        strokes |= format.underline || format.strike;
        if (!one.visible || !one.glyph) continue;
        if (!ready(one.font, *one.glyph)) continue;
        const Rect& box = one.glyph->box;
        float left = one.x + box.x * one.size, right = one.x + box.endX() * one.size;
        float low = box.y * one.size, high = box.endY() * one.size;
        float lean = format.italic ? slant : 0;
        Glyph made;
        // Corners go round from the lower left by way of the lower right; colours[i] belongs to
        // corners[i].
        made.corners[0] = {left + low * lean, one.baseline + low};
        made.corners[1] = {right + low * lean, one.baseline + low};
        made.corners[2] = {right + high * lean, one.baseline + high};
        made.corners[3] = {left + high * lean, one.baseline + high};
        made.size = one.size;
        made.border = GlyphField::border;
        colourGlyph(made, one);
        append(*one.glyph, format.bold, made);
        // append() has just added the glyph, so the size is its index plus 1.
        _glyphOf[i] = static_cast<uint32_t>(_glyphs.size());
    }
    if (!strokes) return;

    // Strokes come after all letters, so the numbers in _glyphOf stay right. A stroke ends with
    // its line, with its span and with the last character shown, so it grows as more of them
    // appear.
    for (bool TextFormat::* kind : {&TextFormat::underline, &TextFormat::strike})
        for (const TextLine& line : _layout.lines())
            for (size_t i = line.first, end = std::min(line.end, shown); i < end;) {
                size_t first = i;
                uint16_t span = characters[first].span;
                while (i < end && characters[i].span == span) ++i;
                if (_rich.spans[span].format.*kind) addStroke(first, i, kind == &TextFormat::strike ? 0.36f : 0);
            }
}

// A glyph that nobody has drawn before may have to wait for the next frame.
bool Label::ready(const Font* font, const FontGlyph& glyph) {
    if (!font->draws(glyph)) {
        _stale = Stale::Glyphs;
        changed();
    }
    // A glyph without a texture must not reach a run, since drawPass() dereferences the run's
    // field.
    return glyph.field != nullptr;
}

void Label::append(const FontGlyph& source, bool bold, const Glyph& glyph) {
    // The run is opened before the glyph is added, so that its first is that glyph's index. Three
    // plain letters and two bold ones in one texture give the runs 0 to 2 and 3 to 4.
    if (_runs.empty() || _runs.back().field != source.field || _runs.back().bold != bold)
        _runs.push_back({source.field, bold, _glyphs.size(), 0});
    ++_runs.back().count;
    _glyphs.push_back(glyph);
    _glyphs.back().part = source.part;
}

// Lines under and through letters are a stretched "_", so that they have outline and shadow like the letters.
void Label::addStroke(size_t first, size_t end, float rise) {
    // Blanks at the end get no stroke, and a stretch of nothing but blanks gets none at all.
    auto& characters = _layout.characters();
    while (end > first && !characters[end - 1].visible) --end;
    if (first == end) return;
    const TextCharacter& from = characters[first];
    const TextCharacter& last = characters[end - 1];
    const FontGlyph* stroke = from.font->glyph('_');
    if (!stroke || !ready(from.font, *stroke)) return;

    float border = stroke->box.height * from.size / 2;  // round ends with their margin
    float cap = stroke->part.height / 2;
    float left = from.x - border / 2, right = last.x + last.advance + border / 2;
    float low = from.baseline + (stroke->box.y + rise) * from.size, high = low + stroke->box.height * from.size;
    // Keeps the two ends of a short stroke from crossing: with a width of 3 and a border of 2,
    // both become 1.5 wide and the middle has no width.
    border = std::min(border, (right - left) / 2);
    const float xs[4] = {left, left + border, right - border, right};
    // The ends show the ends of the picture in their own proportions; only the middle piece is
    // stretched.
    const float parts[4] = {stroke->part.x, stroke->part.x + cap, stroke->part.endX() - cap, stroke->part.endX()};
    for (int i = 0; i < 3; ++i) {
        Glyph made;
        made.corners[0] = {xs[i], low};
        made.corners[1] = {xs[i + 1], low};
        made.corners[2] = {xs[i + 1], high};
        made.corners[3] = {xs[i], high};
        made.size = from.size;
        colourGlyph(made, from);
        append(*stroke, false, made);
        // Has to follow append(), which puts in the whole picture's part.
        _glyphs.back().part = {parts[i], stroke->part.y, parts[i + 1] - parts[i], stroke->part.height};
    }
}

// The fill runs from the height of capitals down to the baseline; corners beyond get what continues it.
void Label::colourGlyph(Glyph& glyph, const TextCharacter& character) const {
    const TextFormat& format = _rich.spans[character.span].format;
    if (_fill.empty() || format.coloured) {
        std::fill_n(glyph.colours, 4, colourAt({}, format).packed());
        return;
    }
    auto& lines = _layout.lines();
    const TextLine& line = lines[character.line];
    float capitals = character.font->capHeight() * character.size;
    float left = character.x, right = character.x + character.advance;
    float high = character.baseline + capitals, low = character.baseline;
    if (_fillAcross == TextMapping::Line) left = line.x, right = line.x + line.width;
    if (_fillAcross == TextMapping::Text) {
        Rect all = _layout.bounds();
        left = all.x, right = all.endX();
    }
    // Downwards, Line does the same as Character: the fill spans the capitals above the
    // character's own baseline.
    if (_fillDown == TextMapping::Text) high = lines.front().baseline + capitals, low = lines.back().baseline;
    for (int i = 0; i < 4; ++i) {
        Vec2 corner = glyph.corners[i];
        // A character without width would divide by zero. With capitals 20 high, a corner 5 below
        // the baseline gets 25 / 20 = 1.25.
        Vec2 at{right > left ? (corner.x - left) / (right - left) : 0,
                high > low ? (high - corner.y) / (high - low) : 0};
        glyph.colours[i] = colourAt(at, format).packed();
    }
}

// `across` counts from the upper left.
Colour Label::colourAt(Vec2 across, const TextFormat& format) const {
    if (format.coloured) return format.colour.withAlpha(format.colour.a * colour().a);
    // Here format.colour holds only what an alpha tag has set: 0.5 on a label of alpha 0.5 gives
    // 0.25.
    Colour fill = colour().withAlpha(colour().a * format.colour.a);
    if (_fill.size() >= 4) {
        Colour top = mix(_fill[0], _fill[1], across.x), bottom = mix(_fill[2], _fill[3], across.x);
        return fill * mix(top, bottom, across.y);
    }
    return _fill.empty() ? fill : fill * mix(_fill.front(), _fill.back(), across.y);
}

Look Label::drawnLook() const {
    Look own = look();
    own.tint = Colour::white;
    return own;
}

void Label::draw(Painter& painter) {
    refresh();
    float reach = 0;
    // Widths are hundredths of the size and add up: outlines of 4 and 6 are drawn with a reach of
    // 0.10 and then 0.04.
    for (const TextOutline& outline : _outlines) reach += outline.width / 100;
    Colour shade = _outlines.empty() ? Colour::hex(0x3a2149) : _outlines.back().colour;
    Ink fill{{}, 0, 0, nullptr, brightness(colour()) > 0.5f};
    Ink inks[2] = {{{0, -_shadow / 100}, reach, 0, &shade}};
    size_t count = _shadow != 0;
    if (_outlines.empty() && count > 0) drawLayer(painter, {inks, count}, fill);
    for (size_t i = _outlines.size(); i-- > 0;) {  // the outermost first, as one with the shadow
        // With a shadow, the outermost outline goes second into the same layer. The count then
        // returns to 0, so each further outline is a layer of its own.
        inks[count++] = {{}, reach, 0, &_outlines[i].colour};
        reach -= _outlines[i].width / 100;
        // The reach is already that of the next outline inwards, which is what will lie above this
        // layer; above the innermost lies the fill.
        drawLayer(painter, {inks, count}, i > 0 ? Ink{{}, reach} : fill);
        count = 0;
    }
    drawPass(painter, fill);
    drawInlays(painter);
}

void Label::drawLayer(Painter& painter, std::span<Ink> inks, Ink above) const {
    constexpr float solid = 0.99f;
    // The label's own alpha is multiplied in here because drawnLook() leaves it out of the tint.
    if (painter.look().tint.a * colour().a >= solid) {
        for (const Ink& ink : inks) drawPass(painter, ink);
        return;
    }
    // In a label that is not solid, a layer would show through what lies on it. So the shape above
    // goes first as the one that hides, then the solid parts of all inks, then their edges.
    above.part = Ink::Part::Hides;
    drawPass(painter, above);
    for (Ink::Part part : {Ink::Part::Solid, Ink::Part::Edges})
        for (Ink& ink : inks) {
            ink.part = part;
            drawPass(painter, ink);
        }
}

void Label::drawPass(Painter& painter, Ink ink) const {
    constexpr float mostGrowth = 0.16f;  // beyond it a glyph's picture ends
    // Kept apart because ink.grow is overwritten for each run; otherwise the boldness would add up
    // from run to run. A bold run with a grow of 0.15 would reach 0.17 and is held at 0.16.
    float grow = ink.grow;
    for (const Run& run : _runs) {
        ink.grow = std::min(grow + (run.bold ? boldness : 0), mostGrowth);
        painter.glyphs(*run.field, &_glyphs[run.first], run.count, ink);
    }
}

void Label::drawInlays(Painter& painter) {
    if (_rich.inlays.empty()) return;
    auto& characters = _layout.characters();
    for (const RichText::Inlay& inlay : _rich.inlays) {
        // Inlays are recorded in the order of the text, so the first one beyond the visible
        // characters ends the loop.
        if (inlay.at >= std::min(_visible, characters.size())) break;
        const TextCharacter& one = characters[inlay.at];
        if (!one.visible || one.inlay < 0 || inlay.sprite->size.y <= 0) continue;
        const TextFormat& format = _rich.spans[one.span].format;
        Colour tint = colourAt({0.5f, 0.5f}, format);
        // Makes each sprite equally high for its letter size: one of 64 units that should take 32
        // is scaled by 0.5. The check above keeps a height of zero out of the division.
        float scale = TextLayout::inlayHeight * one.size / inlay.sprite->size.y;
        float middle = one.baseline + one.font->capHeight() * one.size / 2;
        Vec2 corner{one.x, middle - TextLayout::inlayHeight * one.size / 2};
        painter.sprite(*inlay.sprite, Affine::move(corner) * Affine::scale({scale, scale}),
                       inlay.tinted ? tint : Colour::white.withAlpha(tint.a));
    }
}
