/*
 * Evaluates curves as cubic pieces between keys, and converts them from and to registry values.
 * The constructor sorts the keys, and at relies on that order for its binary search, after wrapped
 * has folded a time outside the keys back among them. NAN marks a missing tangent; read replaces
 * it with one worked out from the neighbouring keys, and smooth gets the same by writing a curve
 * and reading it back.
 */
#include "engine/motion/curve.hpp"

#include <cmath>

namespace {
const EnumNames<Curve::Wrap> wrapNames("Curve.Wrap", {{"Clamp", Curve::Wrap::Clamp},
                                                      {"Repeat", Curve::Wrap::Repeat},
                                                      {"PingPong", Curve::Wrap::PingPong}});

// Stable, so two keys at the same time keep their given order and form a jump: at that time the
// later one counts.
void sortByTime(std::vector<Curve::Key>& keys) {
    std::stable_sort(keys.begin(), keys.end(), [](auto& a, auto& b) { return a.time < b.time; });
}

double slope(const Curve::Key& a, const Curve::Key& b) {
    return b.time > a.time ? (b.value - a.value) / (b.time - a.time) : 0;
}

// The harmonic mean of the slopes on both sides, none at a peak: the line stays between its keys.
double smoothTangent(double before, double after) {
    // Slopes 1 and 3 give 6 / 4 = 1.5. Opposite signs or a flat side fail the test, so the sum is
    // not zero here.
    return before * after > 0 ? 2 * before * after / (before + after) : 0;
}

Curve::Key readKey(const Value& value) {
    const List* parts = value.ifList();
    if (!parts || parts->size() < 2) registry::wrongKind("a key [time, value, in, out]", value);
    Curve::Key key;
    key.time = registry::readNumber((*parts)[0]);
    key.value = registry::readNumber((*parts)[1]);
    key.in = parts->size() > 2 ? registry::readNumber((*parts)[2]) : NAN;
    // A single tangent serves both sides; with none, both stay NAN for read to fill.
    key.out = parts->size() > 3 ? registry::readNumber((*parts)[3]) : key.in;
    return key;
}
}  // namespace

Curve::Curve(std::vector<Key> keys, Wrap before, Wrap after) : _keys(std::move(keys)), _before(before), _after(after) {
    sortByTime(_keys);
}

Curve Curve::smooth(std::vector<Key> keys, Wrap before, Wrap after) {
    // write leaves NAN tangents out, so read finds them missing and computes them.
    for (Key& key : keys) key.in = key.out = NAN;
    return read(Curve(std::move(keys), before, after).write());
}

Curve Curve::straight(double from, double to) {
    return Curve({{0, from, to - from, to - from}, {1, to, to - from, to - from}});
}

// Needs at least one key, which at has checked.
double Curve::wrapped(double time) const {
    double first = _keys.front().time, length = _keys.back().time - first;
    Wrap wrap = time < first ? _before : time > first + length ? _after : Wrap::Clamp;
    if (wrap == Wrap::Clamp || length <= 0) return std::clamp(time, first, first + length);
    // With keys from 0 to 2, time 2.5 gives whole 1 and part 0.25: Repeat lands on 0.5, PingPong
    // on 1.5. floor keeps part within 0..1 before the first key too.
    double turns = (time - first) / length, whole = std::floor(turns), part = turns - whole;
    bool back = wrap == Wrap::PingPong && std::fmod(whole, 2) != 0;
    return first + length * (back ? 1 - part : part);
}

double Curve::at(double time) const {
    if (_keys.empty()) return 0;
    time = wrapped(time);
    auto next =
        std::upper_bound(_keys.begin(), _keys.end(), time, [](double t, const Key& key) { return t < key.time; });
    if (next == _keys.begin()) return _keys.front().value;
    // The last key's own time ends up here, as no key lies after it.
    if (next == _keys.end()) return _keys.back().value;

    const Key &a = next[-1], &b = *next;
    // Infinity must not reach the formula, where times 0 it would give NAN.
    if (std::isinf(a.out) || std::isinf(b.in)) return a.value;
    double span = b.time - a.time, t = (time - a.time) / span, t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * span * a.out + (3 * t2 - 2 * t3) * b.value +
           (t3 - t2) * span * b.in;
}

Curve Curve::read(const Value& value) {
    const List* list = value.ifList() ? value.ifList() : value["keys"].ifList();
    if (!list) registry::wrongKind("a curve", value);

    std::vector<Key> keys;
    for (const Value& item : *list) keys.push_back(readKey(item));
    // The slopes below need true neighbours, so the constructor's own sorting would come too late.
    sortByTime(keys);
    for (size_t i = 0; i < keys.size(); ++i) {
        double before = i > 0 ? slope(keys[i - 1], keys[i]) : NAN;
        double after = i + 1 < keys.size() ? slope(keys[i], keys[i + 1]) : NAN;
        // An end key has a slope on one side only and takes that one; a lone key gets 0.
        double tangent = std::isnan(before)  ? std::isnan(after) ? 0 : after
                         : std::isnan(after) ? before
                                             : smoothTangent(before, after);
        if (std::isnan(keys[i].in)) keys[i].in = tangent;
        if (std::isnan(keys[i].out)) keys[i].out = tangent;
    }
    auto wrap = [&](const char* side) {
        const Value& name = value[side];
        return name.none() ? Wrap::Clamp : ConvertType<Wrap>::read(name, nullptr);
    };
    return Curve(std::move(keys), wrap("before"), wrap("after"));
}

Value Curve::write() const {
    List keys;
    for (const Key& key : _keys) {
        List parts{key.time, key.value};
        if (!std::isnan(key.in)) parts.add(key.in);
        if (!std::isnan(key.out)) parts.add(key.out);
        keys.add(parts);
    }
    Map map{{"keys", keys}};
    // Clamp is left out because read assumes it when the name is absent.
    if (_before != Wrap::Clamp) map.set("before", std::string(wrapNames.nameOf(static_cast<int64_t>(_before))));
    if (_after != Wrap::Clamp) map.set("after", std::string(wrapNames.nameOf(static_cast<int64_t>(_after))));
    return map;
}
