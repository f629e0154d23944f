#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/geometry/colour.hpp"
#include "base/value/text.hpp"
#include "engine/draw/sprite.hpp"

class Font;

// How a stretch of a text differs from the rest.
struct TextFormat {
    const Font* font = nullptr;  // none: the text's own
    float scale = 1, extra = 0;  // its size: the text's, times the one, plus the other
    bool coloured = false;       // has a colour of its own; else only the opacity counts
    Colour colour;
    bool bold = false, italic = false, underline = false, strike = false;
    bool together = false;  // no line ends inside
    int link = -1;

    friend bool operator==(const TextFormat&, const TextFormat&) = default;
};

// A text as characters with their formats, pictures and links: what a layout takes.
struct RichText {
    struct Span {
        size_t from;
        TextFormat format;
    };
    struct Inlay {
        size_t at;  // the place of its character, `picture`
        SpritePtr sprite;
        bool tinted;  // takes the text's colour
    };
    static constexpr char32_t picture = 0xfffc;

    std::u32string characters;
    std::vector<Span> spans;  // the first from 0
    std::vector<Inlay> inlays;
    std::vector<Text> links;
    bool typed = false;  // by a player, in whatever script he writes

    void clear();
};

// Markup in texts that the game and its server wrote: <b> <i> <u> <s> <br> <nobr>, <color=#RRGGBBAA>, <alpha=#80>,
// <size=40> (also +4, -4, 120%, 1.5em), <font="name">, <link="id">, <sprite name="ui/coin"> and <noparse>. Tags may end
// in any order or not at all. What is no tag, or has a value that cannot be, is shown as it stands.
namespace Markup {
enum class Reading : uint8_t { Plain, Tags };

void read(std::string_view text, Reading reading, RichText& into);

// The same text for use inside markup, where all of it will be shown literally: for whatever players typed.
std::string literal(std::string_view text);
}  // namespace Markup
