/*
 * Moves along a line of points at even speed. setOff fixes the start and samples each section,
 * storing the running length at each sample. at looks up a share of the whole length among these
 * and turns it into a section and a parameter for point. Before setOff there are no lengths, and
 * at gives just the end.
 */
#include "engine/motion/kinds/path.hpp"

namespace {
constexpr int samplesPerSection = 16;
}

Path Path::straight(std::vector<Vec2> points) {
    return Path(Kind::Straight, std::move(points));
}
Path Path::through(std::vector<Vec2> points) {
    return Path(Kind::Through, std::move(points));
}
Path Path::bezier(Vec2 firstHandle, Vec2 secondHandle, Vec2 end) {
    return Path(Kind::Bezier, {firstHandle, secondHandle, end});
}

void Path::setOff(Vec2 from) {
    _start = from;
    // Starts afresh, so a path can set off again from elsewhere.
    _lengths.assign(1, 0);
    Vec2 before = from;
    for (size_t section = 0; section < sections(); ++section)
        for (int i = 1; i <= samplesPerSection; ++i) {
            Vec2 here = point(section, static_cast<float>(i) / samplesPerSection);
            _lengths.push_back(_lengths.back() + distance(before, here));
            before = here;
        }
}

// The start is corner 0; the line goes on evenly beyond both ends.
Vec2 Path::corner(int index) const {
    int last = static_cast<int>(_points.size());
    // The corner before the start mirrors the next one: 0 and 10 give -10. It needs at least one
    // point, or both ends would call each other forever.
    if (index < 0) return corner(0) * 2 - corner(1);
    if (index > last) return corner(last) * 2 - corner(last - 1);
    return index == 0 ? _start : _points[static_cast<size_t>(index - 1)];
}

Vec2 Path::point(size_t section, float t) const {
    int i = static_cast<int>(section);
    if (_kind == Kind::Straight) return mix(corner(i), corner(i + 1), t);
    float u = 1 - t;
    if (_kind == Kind::Bezier) {
        // Neighbouring sections share a corner: section 1 uses 3 to 6.
        Vec2 a = corner(3 * i), b = corner(3 * i + 1), c = corner(3 * i + 2), d = corner(3 * i + 3);
        return a * (u * u * u) + b * (3 * u * u * t) + c * (3 * u * t * t) + d * (t * t * t);
    }
    Vec2 a = corner(i - 1), b = corner(i), c = corner(i + 1), d = corner(i + 2);
    // Gives b at t = 0 and c at t = 1; a and d only bend the line.
    return (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) * 0.5f;
}

Vec2 Path::at(double share) const {
    if (_lengths.size() < 2 || length() <= 0) return end();
    // Eases may overshoot: then it goes straight on.
    if (share < 0) return _start + heading(0) * static_cast<float>(share * length());
    if (share > 1) return end() + heading(1) * static_cast<float>((share - 1) * length());

    double wanted = share * length();
    // Leaving out the first and last length keeps next and next[-1] valid, even for a share of 0
    // or 1.
    auto next = std::upper_bound(_lengths.begin() + 1, _lengths.end() - 1, wanted);
    double piece = *next - next[-1];
    double sample = static_cast<double>(next - _lengths.begin() - 1) + (piece > 0 ? (wanted - next[-1]) / piece : 0);
    // At the end of two sections sample is 32, which would be section 2; the cap makes it section
    // 1 at t = 1.
    size_t section = std::min(static_cast<size_t>(sample) / samplesPerSection, sections() - 1);
    return point(section, static_cast<float>(sample / samplesPerSection - static_cast<double>(section)));
}

Vec2 Path::heading(double share) const {
    double step = 0.5 / static_cast<double>(std::max<size_t>(1, _lengths.size()));
    // Near an end both probes shift inwards, as beyond 0..1 at would ask for a heading in turn.
    double low = std::clamp(share - step, 0.0, 1 - 2 * step);
    return (at(low + 2 * step) - at(low)).unit();
}
