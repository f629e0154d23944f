/*
 * Reads a text into characters, spans of equal format, inlays and links. Markup::read() clears the
 * result and sends a Reader through the text, which tries a tag at each "<" and hands everything
 * else to take(). Tags that are open wait in a list; whenever one opens or closes, apply() works
 * out the format from the whole list and starts a span if it differs. What is not a valid tag is
 * shown as it was written.
 */
#include "engine/text/rich_text.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/text/elements.hpp"
#include "base/text/utf8.hpp"
#include "base/value/convert.hpp"
#include "engine/text/device/device_text.hpp"
#include "engine/text/font.hpp"

void RichText::clear() {
    characters.clear();
    spans.clear();
    inlays.clear();
    links.clear();
    typed = false;
}

namespace {
constexpr std::string_view wordJoiner = "\u2060";  // after a "<" it says: no tag; it does not show
// In bytes. Bounds the search for a ">", so that a text full of "<" does not get searched to its
// end each time.
constexpr size_t longestTag = 200;
// apply() goes through all open tags at each change, so their number is kept small; a tag beyond
// it shows as text.
constexpr size_t deepest = 64;

// Pictures of characters that no face has are called by their code.
std::string emojiName(char32_t code) {
    // Hexadecimal in small letters without leading zeros: U+2764 becomes "emoji/2764".
    constexpr char digits[] = "0123456789abcdef";
    std::string name;
    for (; code; code >>= 4) name.insert(name.begin(), digits[code & 15]);
    return "emoji/" + name;
}

// Arrows, signs and all that players send each other: as the game draws it, or else the device.
SpritePtr pictureOf(std::string_view character) {
    constexpr std::string_view coloured = "\ufe0f";  // after a sign that may also be a letter
    std::string_view rest = character;
    char32_t code = Utf8::next(rest);
    bool isSign = (code >= 0x2190 && code < 0x2c00) || (code >= 0x1f000 && code < 0x20000);
    // Characters outside these ranges, such as digits, become pictures only when the selector asks
    // for it.
    if (!isSign && character.find(coloured) == std::string_view::npos) return nullptr;
    std::string own = emojiName(code);
    bool has = Sprite::exists(own);
    // The game's picture is found by the first code alone, so it comes first only if nothing but
    // the selector follows. For a longer sequence the device is asked first, and the game's
    // picture of the first code stands in if the device has none.
    if (has && (rest.empty() || rest == coloured)) return Sprite::find(own);
    SpritePtr drawn = DeviceText::picture(character);
    return drawn || !has ? drawn : Sprite::find(own);
}

// Changes ASCII letters only, so the bytes of longer UTF-8 characters stay whole.
std::string lower(std::string_view text) {
    std::string made(text);
    for (char& c : made)
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c + 32);
    return made;
}

std::string_view trim(std::string_view text) {
    while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
    while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
    return text;
}

std::string_view unquoted(std::string_view text) {
    text = trim(text);
    // Both ends must carry the same quote, and a single quote character by itself stays as it is.
    if (text.size() >= 2 && (text.front() == '"' || text.front() == '\'') && text.back() == text.front())
        return text.substr(1, text.size() - 2);
    return text;
}

// Appends to a RichText that has been cleared. _open holds the tags in the order they were opened,
// and _literal is set between noparse and its end.
class Reader {
public:
    // The first span starts at 0, so every character belongs to one and apply() can look at the
    // last span without asking.
    explicit Reader(RichText& into) : _into(into) { _into.spans.push_back({0, {}}); }

    void read(std::string_view text) {
        while (!text.empty()) {
            if (text.front() == '<')
                if (size_t taken = tag(text)) {
                    text.remove_prefix(taken);
                    continue;
                }
            take(text);
        }
    }

    // What is drawn as one is a single character here, and others that do not show keep the places of the rest: input
    // fields count on it.
    void take(std::string_view& text) {
        constexpr char32_t placeholder = 0x2060;
        std::string_view before = text;
        char32_t code = Utf8::next(text);
        // 0xcc is the first UTF-8 lead byte for U+0300 and above. A smaller next byte therefore
        // rules out accents and selectors, and most western text skips the costly search below.
        if (code < 0x300 && (text.empty() || static_cast<unsigned char>(text.front()) < 0xcc))
            return _into.characters.push_back(code);  // a plain letter, and no accent or selector follows
        std::string_view rest = before;
        if (SpritePtr picture = pictureOf(Elements::next(rest))) {
            inlay(std::move(picture), false);
        } else {
            // Looking for the picture has moved rest past the whole element, so the word starts
            // again from the same place.
            rest = before;
            char32_t word = DeviceText::takeWord(rest);
            _into.characters.push_back(word ? word : code);
            if (!word) return;
        }
        // One entry for each code point that was read: a sign with its selector gives the picture
        // and one placeholder. text has already passed the first code, which the picture or word
        // stands for.
        for (; text.size() > rest.size(); Utf8::next(text)) _into.characters.push_back(placeholder);
    }

private:
    // Each kind of tag counts by itself, so that they may end in any order.
    enum class Kind { Bold, Italic, Underline, Strike, Together, Colour, Alpha, Size, Font, Link };
    // Of value, only the fields that belong to the kind are filled in and read.
    struct Open {
        Kind kind;
        TextFormat value;
        bool step = false;  // the size changes from the one around it
    };

    // Says how many bytes it took; none when this is not a tag.
    size_t tag(std::string_view text) {
        // Starts behind the "<". Another "<" or a line's end before the ">" means no tag, so in "a
        // < b <b>c" the first one is shown and the second is read.
        size_t end = text.substr(0, longestTag).find_first_of("<>\n", 1);
        if (end == std::string_view::npos || text[end] != '>') return 0;
        std::string_view inside = text.substr(1, end - 1);
        bool closes = !inside.empty() && inside.front() == '/';
        if (closes) inside.remove_prefix(1);
        // The slash ends the name as well, so "<br/>" is read like "<br>".
        size_t nameEnd = std::min(inside.find_first_of("= /"), inside.size());
        std::string name = lower(inside.substr(0, nameEnd));
        std::string_view rest = inside.substr(nameEnd);

        // Within noparse only its own closing tag counts; all others are returned as text.
        if (_literal) {
            if (!closes || name != "noparse") return 0;
            _literal = false;
            return end + 1;
        }
        bool known = closes ? close(name) : open(name, rest);
        return known ? end + 1 : 0;
    }

    struct Name {
        std::string_view name;
        Kind kind;
    };
    static const Kind* kindOf(std::string_view name) {
        static constexpr std::array<Name, 11> names{{{"b", Kind::Bold},
                                                     {"i", Kind::Italic},
                                                     {"u", Kind::Underline},
                                                     {"s", Kind::Strike},
                                                     {"nobr", Kind::Together},
                                                     {"color", Kind::Colour},
                                                     {"colour", Kind::Colour},
                                                     {"alpha", Kind::Alpha},
                                                     {"size", Kind::Size},
                                                     {"font", Kind::Font},
                                                     {"link", Kind::Link}}};
        for (const Name& one : names)
            if (one.name == name) return &one.kind;
        return nullptr;
    }

    bool close(std::string_view name) {
        const Kind* kind = kindOf(name);
        // A closing noparse or sprite has nothing to end here, but is still swallowed and not
        // shown.
        if (!kind) return name == "noparse" || name == "sprite";
        // Takes the latest of its kind, wherever it stands: after "<b><i></b>" italic is still
        // open. Without a match nothing is removed, and the tag does not show either.
        auto last = std::find_if(_open.rbegin(), _open.rend(), [&](const Open& open) { return open.kind == *kind; });
        // base() points one past the element of a reverse iterator, so stepping on first gives the
        // element itself.
        if (last != _open.rend()) _open.erase(std::next(last).base());
        apply();
        return true;
    }

    bool open(std::string_view name, std::string_view rest) {
        if (name == "br") return _into.characters.push_back('\n'), true;
        if (name == "noparse") return _literal = true;
        if (name == "sprite") return sprite(rest);
        const Kind* kind = kindOf(name);
        if (!kind || _open.size() >= deepest) return false;
        bool hasValue = !rest.empty() && rest.front() == '=';
        std::string_view value = hasValue ? unquoted(rest.substr(1)) : std::string_view();
        // Relies on the order of Kind: from Colour on each needs a value, those before it must
        // have none.
        if (hasValue != (*kind >= Kind::Colour)) return false;

        Open made{*kind, {}};
        // A value that cannot be read leaves the list untouched, and the whole tag shows as text.
        if (!read(value, made)) return false;
        _open.push_back(made);
        apply();
        return true;
    }

    bool read(std::string_view value, Open& made) {
        TextFormat& format = made.value;
        switch (made.kind) {
            case Kind::Colour:
                return readColour(value, format);
            case Kind::Alpha:
                return readAlpha(value, format);
            case Kind::Size:
                return readSize(value, made);
            case Kind::Font:
                return format.font = &Font::find(value), true;
            case Kind::Link:
                // The index is taken before the id is added. Ids stay in links after the tag
                // closes, since spans refer to them by number.
                format.link = static_cast<int>(_into.links.size());
                _into.links.emplace_back(value);
                return true;
            default:
                return true;
        }
    }

    static bool readColour(std::string_view value, TextFormat& format) {
        auto colour = Colour::parse(value);
        if (colour) format.colour = *colour;
        return colour.has_value();
    }

    static bool readAlpha(std::string_view value, TextFormat& format) {
        if (value.size() != 3 || value[0] != '#') return false;
        // "#80" is read as "#00000080", whose alpha is 128 / 255, about 0.5.
        auto colour = Colour::parse("#000000" + std::string(value.substr(1)));
        if (colour) format.colour.a = colour->a;
        return colour.has_value();
    }

    static bool readSize(std::string_view value, Open& made) {
        constexpr float largest = 1000;
        bool percent = value.ends_with('%'), ems = value.ends_with("em");
        made.step = value.starts_with('+') || value.starts_with('-');
        if (percent) value.remove_suffix(1);
        if (ems) value.remove_suffix(2);
        auto number = Convert::parseNumber(value);
        // Checked before percent is divided, so 1000% is the most that passes, and "nan" or "inf"
        // do not.
        if (!number || !std::isfinite(*number) || std::abs(*number) > largest) return false;
        auto size = static_cast<float>(*number);
        if (percent) size /= 100;
        bool units = !percent && !ems;
        // "150%" gives scale 1.5 and extra 0; "24" gives scale 0 and extra 24, so that nothing
        // remains of the size around it.
        made.value.scale = units ? 0 : size;
        made.value.extra = units ? size : 0;
        // Zero and less make sense only as a step in units, such as "-4".
        return size > 0 || (made.step && units);
    }

    bool sprite(std::string_view rest) {
        bool tinted = rest.find("tint=1") != std::string_view::npos;
        size_t name = rest.find("name=");
        std::string_view value = name != std::string_view::npos ? rest.substr(name + 5)
                                 : rest.starts_with('=')        ? rest.substr(1)
                                                                : std::string_view();
        if (value.empty()) return false;
        char quote = value.front();
        size_t end = quote == '"' || quote == '\'' ? value.find(quote, 1) : value.find(' ');
        // For "leaf" in quotes the closing one is found at 5, and 6 characters are kept so that
        // unquoted() sees both quotes. Without quotes the name ends at the first space, and one
        // more character only brings in that space, which is trimmed.
        value = unquoted(value.substr(0, end == std::string_view::npos || quote == ' ' ? end : end + 1));
        // A name is tried among the emoji first, in small letters, so a code may be written either
        // way.
        std::string emoji = "emoji/" + lower(value);
        inlay(Sprite::find(Sprite::exists(emoji) ? std::string_view(emoji) : value), tinted);
        return true;
    }

    void inlay(SpritePtr sprite, bool tinted) {
        if (!sprite) return;
        // The place is noted before the character is added, so that it is the index of that very
        // character. drawInlays() finds it by this and relies on the places rising.
        _into.inlays.push_back({_into.characters.size(), std::move(sprite), tinted});
        _into.characters.push_back(RichText::picture);
    }

    // Everything that is open now, in the order it was opened.
    void apply() {
        // Starts from the plain format each time, so that a closed tag leaves no trace and what it
        // had covered comes back.
        TextFormat now;
        for (const Open& open : _open) apply(open, now);
        auto& spans = _into.spans;
        // A span that begins right here has no characters yet and is replaced, so "<b><i>x" makes
        // one span for x. Because it goes before the comparison, "a<b></b>b" stays a single span.
        if (spans.back().from == _into.characters.size()) spans.pop_back();
        if (spans.empty() || spans.back().format != now) spans.push_back({_into.characters.size(), now});
    }
    static void apply(const Open& open, TextFormat& now) {
        const TextFormat& value = open.value;
        switch (open.kind) {
            case Kind::Bold:
                now.bold = true;
                break;
            case Kind::Italic:
                now.italic = true;
                break;
            case Kind::Underline:
                now.underline = true;
                break;
            case Kind::Strike:
                now.strike = true;
                break;
            case Kind::Together:
                now.together = true;
                break;
            case Kind::Colour:
                now.coloured = true;
                // Brings its own alpha along, so an alpha tag has effect on a colour only when it
                // is opened inside it.
                now.colour = value.colour;
                break;
            case Kind::Alpha:
                // Does not set coloured, so the label's own colour and fill stay and only become
                // fainter.
                now.colour.a = value.colour.a;
                break;
            case Kind::Size:
                // A step adds to what is around it: "+4" inside "24" keeps scale 0 and makes extra
                // 28. Any other size replaces both.
                now.scale = open.step ? now.scale : value.scale;
                now.extra = open.step ? now.extra + value.extra : value.extra;
                break;
            case Kind::Font:
                now.font = value.font;
                break;
            case Kind::Link:
                now.link = value.link;
                break;
        }
    }

    RichText& _into;
    std::vector<Open> _open;
    bool _literal = false;
};
}  // namespace

void Markup::read(std::string_view text, Reading reading, RichText& into) {
    into.clear();
    Reader reader(into);
    if (reading == Reading::Tags) return reader.read(text);
    // Has to come after clear(), which resets it.
    into.typed = true;
    while (!text.empty()) reader.take(text);
}

std::string Markup::literal(std::string_view text) {
    std::string made;
    made.reserve(text.size());
    for (char c : text) {
        made += c;
        // "<b>" then has the joiner as the start of its name, which no tag has, so it shows as
        // written.
        if (c == '<') made += wordJoiner;
    }
    return made;
}
