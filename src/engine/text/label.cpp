/*
 * Holds a text with its looks and works out its layout as late as possible. Setters note in
 * `_stale` how much is out of date, from the glyphs alone through the places to the whole text.
 * prepare then reads the text and finds the face, and arrange places the characters in the
 * object's rectangle. Whatever hands out results calls arrange first, while preferredSize needs
 * prepare alone and remembers its answers.
 */
#include "engine/text/label.hpp"

#include <algorithm>

#include "base/life/world.hpp"
#include "base/registry/convert_geometry.hpp"
#include "engine/scene/object.hpp"

namespace {
// Options lie in a struct, but files name them like any other member.
template <class T>
Field option(const char* name, TextOptions Label::* options, T TextOptions::* member) {
    // Relies on a pointer to a data member being stored as a plain offset of this size, as in the
    // Itanium C++ ABI. If the options lie at 200 and a member at 8 within them, the field gets
    // 208.
    ptrdiff_t outer;
    std::memcpy(&outer, &options, sizeof outer);
    Field made = field(name, member);
    made.offset += outer;
    return made;
}

const EnumNames<TextAlign> alignNames("TextAlign", {{"TopLeft", TextAlign::TopLeft},
                                                    {"Top", TextAlign::Top},
                                                    {"TopRight", TextAlign::TopRight},
                                                    {"TopJustified", TextAlign::TopJustified},
                                                    {"Left", TextAlign::Left},
                                                    {"Centre", TextAlign::Centre},
                                                    {"Right", TextAlign::Right},
                                                    {"Justified", TextAlign::Justified},
                                                    {"BottomLeft", TextAlign::BottomLeft},
                                                    {"Bottom", TextAlign::Bottom},
                                                    {"BottomRight", TextAlign::BottomRight},
                                                    {"BottomJustified", TextAlign::BottomJustified}});
const EnumNames<TextOverflow> overflowNames("TextOverflow", {{"Show", TextOverflow::Show},
                                                             {"Ellipsis", TextOverflow::Ellipsis},
                                                             {"Clip", TextOverflow::Clip}});
const EnumNames<TextMapping> mappingNames("TextMapping", {{"Character", TextMapping::Character},
                                                          {"Line", TextMapping::Line},
                                                          {"Text", TextMapping::Text}});

// Texts from tables may hold a backslash and a letter where a line ends or a tab stands.
std::string withoutEscapes(std::string_view text) {
    std::string made;
    for (size_t i = 0; i < text.size(); ++i) {
        // A backslash at the very end has no partner and stays.
        char next = text[i] == '\\' && i + 1 < text.size() ? text[i + 1] : 0;
        // An unknown letter gives 0, and the backslash is kept with it. A double backslash is used
        // up as a pair, so an n after it remains a letter.
        char means = next == 'n' ? '\n' : next == 't' ? '\t' : next == '\\' ? '\\' : 0;
        made += means ? means : text[i];
        i += means != 0;
    }
    return made;
}
}  // namespace

// The options' font is not listed, since prepare finds it from `_face`.
const ClassInfo Label::info("Label", &Graphic::info, makes<Label>(),
                            {field("_text", &Label::_text),
                             field("_style", &Label::_style),
                             field("_fontMaterial", &Label::_fontMaterial),
                             field("_face", &Label::_face),
                             option("_size", &Label::_options, &TextOptions::size),
                             option("_autoSize", &Label::_options, &TextOptions::autoSize),
                             option("_leastSize", &Label::_options, &TextOptions::leastSize),
                             option("_greatestSize", &Label::_options, &TextOptions::greatestSize),
                             option("_align", &Label::_options, &TextOptions::align),
                             option("_wrap", &Label::_options, &TextOptions::wrap),
                             option("_overflow", &Label::_options, &TextOptions::overflow),
                             option("_mostLines", &Label::_options, &TextOptions::mostLines),
                             option("_kerning", &Label::_options, &TextOptions::kerning),
                             option("_characterSpacing", &Label::_options, &TextOptions::characterSpacing),
                             option("_wordSpacing", &Label::_options, &TextOptions::wordSpacing),
                             option("_lineSpacing", &Label::_options, &TextOptions::lineSpacing),
                             option("_paragraphSpacing", &Label::_options, &TextOptions::paragraphSpacing),
                             option("_marginLeft", &Label::_options, &TextOptions::marginLeft),
                             option("_marginTop", &Label::_options, &TextOptions::marginTop),
                             option("_marginRight", &Label::_options, &TextOptions::marginRight),
                             option("_marginBottom", &Label::_options, &TextOptions::marginBottom),
                             field("_fill", &Label::_fill),
                             field("_fillAcross", &Label::_fillAcross),
                             field("_fillDown", &Label::_fillDown),
                             field("_outlines", &Label::_outlines),
                             field("_shadow", &Label::_shadow),
                             field("_markup", &Label::_markup),
                             field("_typed", &Label::_typed),
                             field("_escapes", &Label::_escapes),
                             field("_visible", &Label::_visible)},
                            {method("setText", &Label::setText), method("setTypedText", &Label::setTypedText),
                             method("setStyle", &Label::setStyle), method("setFontMaterial", &Label::setFontMaterial)});

// What it says

template <class T>
void Label::set(T& member, const T& value, Stale what) {
    // Setting the same value again costs no new layout, so callers may do it in each frame.
    if (member == value) return;
    member = value;
    stale(what);
}

void Label::assign(const Text& text, bool typed) {
    // How the text came is compared too: the same characters are read without tags once they count
    // as typed.
    if (_text == text && _typed == typed) return;
    _text = text;
    _typed = typed;
    stale(Stale::Text);
}

void Label::setMarkup(bool reads) {
    set(_markup, reads, Stale::Text);
}

void Label::setFace(const Text& name) {
    set(_face, name, Stale::Text);
}

void Label::setOptions(const TextOptions& options) {
    TextOptions wanted = options;
    // The caller's font is not taken over, because prepare chooses it by `_face`. It would also
    // make otherwise equal options look different.
    wanted.font = _options.font;
    set(_options, wanted, Stale::Text);
}

void Label::setSize(float size) {
    set(_options.size, size, Stale::Text);
}

void Label::setAlign(TextAlign align) {
    set(_options.align, align, Stale::Text);
}

void Label::setFill(std::vector<Colour> colours) {
    set(_fill, colours, Stale::Glyphs);
}

void Label::setOutlines(std::vector<TextOutline> outlines) {
    set(_outlines, outlines, Stale::Glyphs);
}

void Label::setShadow(float drop) {
    set(_shadow, drop, Stale::Glyphs);
}

void Label::setVisibleCharacters(size_t count) {
    set(_visible, count, Stale::Glyphs);
}

void Label::setStyle(const Text& name) {
    _style = name;
    // Without a template, whatever the style mentions replaces the label's own values. An empty or
    // unknown name changes no looks, though it is remembered.
    if (const TextStyle* style = name.empty() ? nullptr : TextStyle::find(name)) apply(*style, nullptr);
}

void Label::setFontMaterial(const Text& name) {
    _fontMaterial = name;
    if (const TextStyle* material = name.empty() ? nullptr : TextStyle::findMaterial(name)) apply(*material, nullptr);
}

// What the template says itself stays.
void Label::apply(const TextStyle& style, const Map* authored) {
    auto open = [&](const char* field) { return !authored || !authored->has(field); };
    if (style.face && open("_face")) _face = *style.face;
    if (style.size && open("_size")) _options.size = *style.size;
    // One number of the style settles two options: a least size of 12 turns automatic sizing on, 0
    // turns it off.
    if (style.least && open("_autoSize")) _options.autoSize = *style.least > 0;
    if (style.least && open("_leastSize")) _options.leastSize = *style.least;
    if (style.colour && open("_colour")) setColour(*style.colour);
    if (style.fill && open("_fill")) _fill = *style.fill;
    if (style.outlines && open("_outlines")) _outlines = *style.outlines;
    if (style.shadow && open("_shadow")) _shadow = *style.shadow;
    // The face or the size may have changed, so the text is set anew even if it was just a colour.
    stale(Stale::Text);
}

void Label::onAuthored(const Map& node) {
    const Map* own = node[classInfo()->name()].ifMap();
    if (!own) return;
    // The style comes first and the material second, so the material wins where both mention the
    // same thing.
    if (own->has("_style"))
        if (const TextStyle* style = TextStyle::find(_style)) apply(*style, own);
    if (own->has("_fontMaterial"))
        if (const TextStyle* material = TextStyle::findMaterial(_fontMaterial)) apply(*material, own);
}

// What is worked out from it

void Label::stale(Stale what) {
    // Keeps the greater need: a new colour after a new text must not make the label forget the
    // text.
    _stale = std::max(_stale, what);
    changed();
    if (what < Stale::Text) return;
    // Whoever lays this label out by its wishes hears of new ones, and of nothing else: numbers change all the time.
    bool differs = false;
    for (Wish& wish : _wishes) {
        // A wish that nobody has asked for since the last change is passed over. Clearing the mark
        // makes preferredSize measure again instead of giving the old answer.
        if (!std::exchange(wish.known, false)) continue;
        // Copied, because the next call overwrites the wish.
        Vec2 before = wish.size;
        // Both wishes are measured even if the first one differs already. This brings the text up
        // to date at once, through prepare.
        differs |= preferredSize(wish.width) != before;
    }
    if (differs) object().layoutChanged();
}

Vec2 Label::preferredSize(float width) {
    // One place is for unlimited width and one for a given width, so asking for the natural width
    // and then for the height at some width does not push either out.
    Wish& wish = _wishes[width < TextLayout::unlimited];
    if (wish.known && wish.width == width) return wish.size;
    prepare();
    wish = {true, width, _layout.preferredSize(width)};
    return wish.size;
}

void Label::prepare() {
    if (_stale == Stale::Text) {
        // Declared out here because `text` may become a view of it, and it must live until the
        // markup has been read.
        std::string replaced;
        std::string_view text = _text;
        if (_escapes && text.find('\\') != std::string_view::npos) text = replaced = withoutEscapes(text);
        Markup::read(text, _markup && !_typed ? Markup::Reading::Tags : Markup::Reading::Plain, _rich);
        // Looks for the face again when its name has changed, or when the last search found no
        // faces at all and gave the nameless one.
        if (!_options.font || _options.font->name().empty() || _foundFace != _face) _options.font = &Font::find(_face);
        _foundFace = _face;
        _layout.setText(_rich, _options);
    }
    // Set even if the text was not stale: after measuring for a wish, the next arrange places the
    // characters anew although the box is the same.
    _stale = Stale::Places;
}

void Label::arrange() {
    Rect box = object().rect();
    // The object's rectangle can change without a word to the label, so it is compared each time.
    if (_stale < Stale::Places && box == _box) return;
    prepare();
    _box = box;
    _layout.arrange(box);
    // The places are right now, but what is made from them still has to follow.
    _stale = Stale::Glyphs;
}

TextLayout& Label::layout() {
    arrange();
    return _layout;
}

const std::vector<Text>& Label::links() {
    // The links are gathered while the text is read, so a new text has to be prepared before they
    // are handed out.
    arrange();
    return _rich.links;
}

const Text* Label::linkAt(Vec2 worldPoint) {
    arrange();
    size_t at = _layout.characterUnder(object().toLocal(worldPoint));
    if (at == TextLayout::none) return nullptr;
    // The way goes from the character to its span and from there to the link's number, which is
    // negative where there is none. The result points into `_rich`, so it should not be kept
    // beyond the next change of the text.
    int link = _rich.spans[_layout.characters()[at].span].format.link;
    return link < 0 ? nullptr : &_rich.links[static_cast<size_t>(link)];
}
