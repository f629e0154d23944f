#include "engine/motion/kinds/value_motion.hpp"

namespace {
Numbers add(const Numbers& a, const Numbers& b) {
    return {a[0] + b[0], a[1] + b[1], a[2] + b[2], a[3] + b[3]};
}
Numbers between(const Numbers& a, const Numbers& b) {
    return {b[0] - a[0], b[1] - a[1], b[2] - a[2], b[3] - a[3]};
}
double distance(const Numbers& a, const Numbers& b) {
    Numbers way = between(a, b);
    return std::sqrt(way[0] * way[0] + way[1] * way[1] + way[2] * way[2] + way[3] * way[3]);
}
}  // namespace

void ValueMotion::begin() {
    if (!_started) {
        if (_read && !guard("tween", [&] { _from = _read(); })) return kill();
        if (_relative) _to = add(_from, _to);
    }
    if (_shortWay) _to[0] = _from[0] + std::remainder(_to[0] - _from[0], 360);
    if (_speedBased) _seconds = _seconds > 0 ? distance(_from, _to) / _seconds : 0;
}

void ValueMotion::setStart(const Numbers& start) {
    _from = start;
    if (_relative) _to = add(_from, _to);
    _relative = false;
    _started = true;
    if (!targetGone()) write(_from);
}

void ValueMotion::turnRound() {
    if (targetGone() || !_read) return;
    Numbers now = _read();
    Numbers start = _relative ? add(now, _to) : _to;
    _relative = false;
    _to = now;
    setStart(start);
}

void ValueMotion::show(double time, Pass pass) {
    double share = pass.back ? 0 : 1;
    int64_t round = 0;
    if (_seconds > 0) {
        double turns = time / _seconds;
        round = static_cast<int64_t>(turns);
        if (loops >= 0 && round >= std::max(1, loops)) round = std::max(1, loops) - 1;
        share = turns - static_cast<double>(round);
    }
    if (loop == Loop::Yoyo && round % 2 != 0) share = 1 - share;
    share = easing(share);

    Numbers value;
    if (_way)
        value = _way(_from, _to, share);
    else
        for (size_t i = 0; i < 4; ++i) value[i] = _from[i] + (_to[i] - _from[i]) * share;
    if (loop == Loop::Incremental && round > 0)
        for (size_t i = 0; i < 4; ++i) value[i] += (_to[i] - _from[i]) * static_cast<double>(round);
    write(value);
}

void ValueMotion::write(const Numbers& value) {
    Numbers shown = value;
    if (_snap)
        for (double& part : shown) part = std::round(part);
    if (_write && !guard("tween", [&] { _write(shown); })) kill();
}

void ValueMotion::shift() {
    Numbers way = between(_from, _to);
    double rounds = loop == Loop::Incremental ? std::max(1, loops) : 1;
    for (double& part : way) part *= rounds;
    _from = add(_from, way);
    _to = add(_to, way);
}

void ValueMotion::release() {
    Motion::release();
    _read = nullptr;
    _write = nullptr;
    _way = nullptr;
}
