#pragma once

#include <array>

#include "base/geometry/colour.hpp"
#include "base/geometry/vec2.hpp"
#include "engine/motion/kinds/motion.hpp"

// Up to four numbers: whatever a tween moves is taken apart into them.
using Numbers = std::array<double, 4>;

// How a type is taken apart.
template <class T>
struct NumbersOf {  // whole and broken numbers
    static Numbers split(T value) { return {static_cast<double>(value)}; }
    static T join(const Numbers& n) {
        return std::is_integral_v<T> ? static_cast<T>(std::llround(n[0])) : static_cast<T>(n[0]);
    }
};
template <>
struct NumbersOf<Vec2> {
    static Numbers split(Vec2 value) { return {value.x, value.y}; }
    static Vec2 join(const Numbers& n) { return {static_cast<float>(n[0]), static_cast<float>(n[1])}; }
};
template <>
struct NumbersOf<Colour> {
    static Numbers split(const Colour& c) { return {c.r, c.g, c.b, c.a}; }
    static Colour join(const Numbers& n) {
        return {static_cast<float>(n[0]), static_cast<float>(n[1]), static_cast<float>(n[2]), static_cast<float>(n[3])};
    }
};
template <>
struct NumbersOf<Rect> {
    static Numbers split(const Rect& r) { return {r.x, r.y, r.width, r.height}; }
    static Rect join(const Numbers& n) {
        return {static_cast<float>(n[0]), static_cast<float>(n[1]), static_cast<float>(n[2]), static_cast<float>(n[3])};
    }
};

// Moves a value from where it is when the tween begins to an end, straight or in a way of its own.
class ValueMotion final : public Motion {
public:
    using Read = std::function<Numbers()>;
    using Write = std::function<void(const Numbers&)>;
    // What lies on the way after this share of it.
    using Way = std::function<Numbers(const Numbers& from, const Numbers& to, double share)>;

    ValueMotion(Read read, Write write, const Numbers& end, double seconds)
        : _read(std::move(read)), _write(std::move(write)), _to(end), _seconds(seconds) {}

    void setWay(Way way) { _way = std::move(way); }
    void setRelative() { _relative = true; }
    void setShortWay() { _shortWay = true; }  // degrees
    void setSnap() { _snap = true; }
    void setSpeedBased() { _speedBased = true; }
    void setStart(const Numbers& start);  // and shows it
    void turnRound();                     // from the end given to what is there now; shows it

    double cycle() override { return _seconds; }
    void release() override;

protected:
    void begin() override;
    void show(double time, Pass pass) override;
    void showStart() override { write(_from); }
    void shift() override;

private:
    void write(const Numbers& value);

    Read _read;
    Write _write;
    Way _way;
    Numbers _from{}, _to;
    double _seconds;
    bool _started = false;  // its start was given
    bool _relative = false, _shortWay = false, _snap = false, _speedBased = false;
};
