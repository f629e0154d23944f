#pragma once

#include <vector>

#include "base/geometry/vec2.hpp"

// A way across the screen, travelled at even speed. It begins wherever the traveller is when he sets off; the points
// along it are fixed.
class Path {
public:
    static Path straight(std::vector<Vec2> points);
    // A smooth line through all the points.
    static Path through(std::vector<Vec2> points);
    // One bow to the end; the first handle pulls at the start, the second at the end.
    static Path bezier(Vec2 firstHandle, Vec2 secondHandle, Vec2 end);

    void setOff(Vec2 from);
    Vec2 at(double share) const;       // of the length; only after setOff
    Vec2 heading(double share) const;  // of length 1
    Vec2 end() const { return _points.empty() ? _start : _points.back(); }
    double length() const { return _lengths.empty() ? 0 : _lengths.back(); }

private:
    enum class Kind { Straight, Through, Bezier };
    Path(Kind kind, std::vector<Vec2> points) : _kind(kind), _points(std::move(points)) {}
    size_t sections() const { return _kind == Kind::Bezier ? _points.size() / 3 : _points.size(); }
    Vec2 point(size_t section, float t) const;
    Vec2 corner(int index) const;

    Kind _kind;
    std::vector<Vec2> _points;
    Vec2 _start;
    std::vector<double> _lengths;  // from the start to each sample
};
