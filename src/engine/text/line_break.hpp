#pragma once

// Which characters hold a text together and where a line may end.
namespace LineBreak {
// Breaks a line after it, and hangs over its end.
constexpr bool blank(char32_t c) {
    return c == ' ' || c == '\t' || c == 0x3000 || (c >= 0x2000 && c <= 0x200a && c != 0x2007);
}
constexpr bool softHyphen(char32_t c) {
    return c == 0xad;
}
// Joiners, selectors, fillers and marks of direction take no space and have no picture.
constexpr bool invisible(char32_t c) {
    return (c < ' ' && c != '\t') || softHyphen(c) || (c >= 0x200b && c <= 0x200f) || (c >= 0x2028 && c <= 0x202e) ||
           (c >= 0x2060 && c <= 0x206f) || (c >= 0xfe00 && c <= 0xfe0f) || c == 0xfeff || c >= 0xe0000 ||
           (c >= 0x7f && c < 0xa0) || c == 0x115f || c == 0x1160 || c == 0x3164 || c == 0xffa0;
}
// Letters, digits and the apostrophe: what belongs to a word.
bool wordPart(char32_t c);
// Whether a line may end between the two.
bool between(char32_t before, char32_t left, char32_t right);
}  // namespace LineBreak
