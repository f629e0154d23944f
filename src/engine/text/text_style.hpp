#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "base/geometry/colour.hpp"
#include "base/registry/class_info.hpp"

// A line around letters. Widths are in hundredths of the text's size; a second outline lies around the first.
struct TextOutline {
    float width = 0;
    Colour colour;
    friend bool operator==(const TextOutline&, const TextOutline&) = default;
};
template <>
struct ConvertType<TextOutline> : ConvertStruct<TextOutline> {};

// A role that texts play ("title", "button") or a material that only changes their colours ("leaf": for text on a green
// button). It says some things and leaves the rest as it is. `text/styles.json` is read when one is first needed.
struct TextStyle {
    std::optional<Text> face;
    std::optional<float> size;
    std::optional<float> least;  // a text that does not fit is made smaller, down to this
    std::optional<Colour> colour;
    std::optional<std::vector<Colour>> fill;  // of each letter: top, bottom; or its four corners
    std::optional<std::vector<TextOutline>> outlines;
    std::optional<float> shadow;  // how far it falls, in hundredths of the size

    static void addAll(const Value& file);
    // None, and a log line, when there is no such one.
    static const TextStyle* find(std::string_view name);
    static const TextStyle* findMaterial(std::string_view name);
};
