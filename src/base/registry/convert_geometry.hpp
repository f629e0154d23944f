#pragma once

#include "base/geometry/colour.hpp"
#include "base/geometry/vec2.hpp"
#include "base/registry/convert_type.hpp"

// Points, rectangles and colours in files: [x, y], [x, y, width, height], "#RRGGBB".

template <>
struct ConvertType<Vec2> {
    static constexpr const char* name = "point";
    static Vec2 read(const Value& value, Resolver*);  // one number stands for both
    static Value write(Vec2 point);
};
template <>
struct ConvertType<Rect> {
    static constexpr const char* name = "rectangle";
    static Rect read(const Value& value, Resolver*);
    static Value write(const Rect& rect);
};
template <>
struct ConvertType<Colour> {
    static constexpr const char* name = "colour";
    static Colour read(const Value& value, Resolver*);
    static Value write(const Colour& colour);
};
