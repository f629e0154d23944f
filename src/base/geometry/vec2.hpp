#pragma once

#include <algorithm>
#include <cmath>

// Points, rectangles and flat transforms for everything that is placed on a screen. They are plain numbers: which way y
// grows is decided by whoever uses them.

struct Vec2 {
    float x = 0;
    float y = 0;

    constexpr Vec2& operator+=(Vec2 other) { return *this = {x + other.x, y + other.y}; }
    constexpr Vec2& operator-=(Vec2 other) { return *this = {x - other.x, y - other.y}; }
    constexpr Vec2& operator*=(float factor) { return *this = {x * factor, y * factor}; }

    friend constexpr Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
    friend constexpr Vec2 operator-(Vec2 a) { return {-a.x, -a.y}; }
    friend constexpr Vec2 operator*(Vec2 a, Vec2 b) { return {a.x * b.x, a.y * b.y}; }
    friend constexpr Vec2 operator*(Vec2 a, float factor) { return {a.x * factor, a.y * factor}; }
    friend constexpr Vec2 operator*(float factor, Vec2 a) { return a * factor; }
    friend constexpr Vec2 operator/(Vec2 a, float divisor) { return {a.x / divisor, a.y / divisor}; }
    friend constexpr bool operator==(Vec2, Vec2) = default;

    float length() const { return std::sqrt(x * x + y * y); }
    // Of length 1; zero stays zero.
    Vec2 unit() const {
        float size = length();
        return size > 0 ? *this / size : Vec2{};
    }
};

constexpr float dot(Vec2 a, Vec2 b) {
    return a.x * b.x + a.y * b.y;
}
inline float distance(Vec2 a, Vec2 b) {
    return (b - a).length();
}
constexpr Vec2 mix(Vec2 from, Vec2 to, float amount) {
    return from + (to - from) * amount;
}

struct Rect {
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;

    static constexpr Rect at(Vec2 position, Vec2 size) { return {position.x, position.y, size.x, size.y}; }
    // The smallest one around two corners, in any order.
    static constexpr Rect around(Vec2 a, Vec2 b) {
        Vec2 low{std::min(a.x, b.x), std::min(a.y, b.y)};
        return at(low, Vec2{std::max(a.x, b.x), std::max(a.y, b.y)} - low);
    }

    constexpr float endX() const { return x + width; }
    constexpr float endY() const { return y + height; }
    constexpr Vec2 position() const { return {x, y}; }
    constexpr Vec2 size() const { return {width, height}; }
    constexpr Vec2 end() const { return {endX(), endY()}; }
    constexpr Vec2 centre() const { return {x + width / 2, y + height / 2}; }
    constexpr bool empty() const { return !(width > 0 && height > 0); }

    // The far edges are outside, so that neighbours never share a point.
    constexpr bool contains(Vec2 p) const { return p.x >= x && p.y >= y && p.x < endX() && p.y < endY(); }
    constexpr bool overlaps(const Rect& other) const {
        return x < other.endX() && other.x < endX() && y < other.endY() && other.y < endY();
    }
    // What both cover; empty when they do not meet.
    constexpr Rect common(const Rect& other) const {
        Vec2 low{std::max(x, other.x), std::max(y, other.y)};
        return at(low, {std::max(0.f, std::min(endX(), other.endX()) - low.x),
                        std::max(0.f, std::min(endY(), other.endY()) - low.y)});
    }
    // The smallest one around both; an empty one adds nothing.
    constexpr Rect joined(const Rect& other) const {
        if (empty()) return other;
        if (other.empty()) return *this;
        return around({std::min(x, other.x), std::min(y, other.y)},
                      {std::max(endX(), other.endX()), std::max(endY(), other.endY())});
    }
    constexpr Rect grown(float by) const { return {x - by, y - by, width + 2 * by, height + 2 * by}; }
    constexpr Rect moved(Vec2 by) const { return {x + by.x, y + by.y, width, height}; }

    friend constexpr bool operator==(const Rect&, const Rect&) = default;
};

// Scales, turns, slants and moves: x' = xx·x + xy·y + dx, y' = yx·x + yy·y + dy. `parent * child` applies the child
// first.
struct Affine {
    float xx = 1, xy = 0, dx = 0;
    float yx = 0, yy = 1, dy = 0;

    static constexpr Affine move(Vec2 by) { return {1, 0, by.x, 0, 1, by.y}; }
    static constexpr Affine scale(Vec2 by) { return {by.x, 0, 0, 0, by.y, 0}; }
    // From the x axis towards the y axis.
    static Affine turn(float radians) {
        float c = std::cos(radians), s = std::sin(radians);
        return {c, -s, 0, s, c, 0};
    }

    constexpr Vec2 apply(Vec2 p) const { return applyToVector(p) + Vec2{dx, dy}; }
    // For sizes and directions: without the move.
    constexpr Vec2 applyToVector(Vec2 v) const { return {xx * v.x + xy * v.y, yx * v.x + yy * v.y}; }
    // The upright rectangle around the transformed one.
    constexpr Rect apply(const Rect& rect) const {
        Vec2 a = apply(rect.position()), b = apply(rect.end());
        Vec2 c = apply(Vec2{rect.endX(), rect.y}), d = apply(Vec2{rect.x, rect.endY()});
        return Rect::around({std::min({a.x, b.x, c.x, d.x}), std::min({a.y, b.y, c.y, d.y})},
                            {std::max({a.x, b.x, c.x, d.x}), std::max({a.y, b.y, c.y, d.y})});
    }

    constexpr float determinant() const { return xx * yy - xy * yx; }
    constexpr bool invertible() const { return determinant() != 0; }
    // What was flattened cannot be undone: everything then leads to the origin.
    constexpr Affine inverse() const {
        float size = determinant();
        if (size == 0) return {0, 0, 0, 0, 0, 0};
        Affine back{yy / size, -xy / size, 0, -yx / size, xx / size, 0};
        Vec2 moved = back.applyToVector({dx, dy});
        back.dx = -moved.x;
        back.dy = -moved.y;
        return back;
    }

    friend constexpr Affine operator*(const Affine& a, const Affine& b) {
        Vec2 moved = a.apply(Vec2{b.dx, b.dy});
        return {a.xx * b.xx + a.xy * b.yx, a.xx * b.xy + a.xy * b.yy, moved.x,
                a.yx * b.xx + a.yy * b.yx, a.yx * b.xy + a.yy * b.yy, moved.y};
    }
    friend constexpr bool operator==(const Affine&, const Affine&) = default;
};
