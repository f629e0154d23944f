#pragma once

#include <string_view>

#include "engine/draw/sprite.hpp"

// What players type beyond the game's own faces and pictures, as far as the device can draw it: a browser draws
// everything, all others so far what their fonts have letter by letter.
namespace DeviceText {
// A character that the device has in colours, such as an emoji. None when it has not.
SpritePtr picture(std::string_view character);

// Letters that change beside each other, as those of an Arabic word do, are drawn as one. Takes them off the text and
// gives the code by which the device's font knows them; 0 for a text that begins otherwise.
char32_t takeWord(std::string_view& text);

// Hebrew, Arabic and their neighbours, and the codes of their words, which lie on a plane of their own.
constexpr char32_t wordsFromTheLeft = 0x60000, wordsFromTheRight = 0x70000, wordsEnd = 0x80000;
constexpr bool isFromTheRight(char32_t c) {
    return (c >= 0x590 && c < 0x900) || (c >= 0xfb1d && c < 0xfe00) || (c >= 0xfe70 && c < 0xfeff) ||
           (c >= wordsFromTheRight && c < wordsEnd);
}
}  // namespace DeviceText
