#pragma once

#include <memory>
#include <string_view>

#include "engine/draw/sprite.hpp"

class FontFile;

// What players type beyond the game's own faces and pictures, drawn with all the fonts that the device has.
namespace DeviceText {
// The last face to fall back to: letters as the device draws them.
std::unique_ptr<FontFile> font();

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
