#pragma once

#include <vector>

#include "base/registry/convert_type.hpp"

// A drawn line: a value for every time, through keys with tangents. Designers draw eases and paths with it; in files it
// is a list of keys, {"keys": [[0, 0], [0.6, 1.1], [1, 1]], "after": "Repeat"}, each [time, value, tangent in, tangent
// out]. Keys without tangents are joined smoothly and never swing past their neighbours.
class Curve {
public:
    enum class Wrap : uint8_t { Clamp, Repeat, PingPong };
    struct Key {
        double time = 0;
        double value = 0;
        double in = 0;   // rise per second before the key
        double out = 0;  // and behind it; an infinite one holds the value until the next key
    };

    Curve() = default;
    explicit Curve(std::vector<Key> keys, Wrap before = Wrap::Clamp, Wrap after = Wrap::Clamp);
    // Smooth tangents are worked out.
    static Curve smooth(std::vector<Key> keys, Wrap before = Wrap::Clamp, Wrap after = Wrap::Clamp);
    static Curve straight(double from = 0, double to = 1);

    double at(double time) const;  // 0 when there are no keys
    const std::vector<Key>& keys() const { return _keys; }
    bool empty() const { return _keys.empty(); }
    double firstTime() const { return _keys.empty() ? 0 : _keys.front().time; }
    double lastTime() const { return _keys.empty() ? 0 : _keys.back().time; }
    Wrap before() const { return _before; }
    Wrap after() const { return _after; }

    static Curve read(const Value& value);  // throws GameError
    Value write() const;

private:
    double wrapped(double time) const;

    std::vector<Key> _keys;
    Wrap _before = Wrap::Clamp, _after = Wrap::Clamp;
};

template <>
struct ConvertType<Curve> {
    static constexpr const char* name = "curve";
    static Curve read(const Value& value, Resolver*) { return Curve::read(value); }
    static Value write(const Curve& value) { return value.write(); }
};
