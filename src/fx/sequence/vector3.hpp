#pragma once

#include "base/geometry/vec2.hpp"
#include "base/registry/convert_type.hpp"

// Three numbers in a template, for what may be a place, a scale or a turn: [x, y] or [x, y, z]. As a turn the first two
// tilt an object and z turns it in its plane.
struct Vector3 {
    float x = 0, y = 0, z = 0;

    Vec2 flat() const { return {x, y}; }
    friend bool operator==(const Vector3&, const Vector3&) = default;
};

template <>
struct ConvertType<Vector3> {
    static constexpr const char* name = "vector";
    static Vector3 read(const Value& value, Resolver*);
    static Value write(const Vector3& vector);
};
