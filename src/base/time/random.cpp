#include "base/time/random.hpp"

#include <random>

#include "base/life/world.hpp"

namespace {
PerWorld<Random> randoms;
}

Random& Random::current() {
    return *randoms;
}

void Random::share(World& from, World& to) {
    randoms.share(from, to);
}

void Random::seed(uint64_t seed) {
    _state = seed;
    _seeded = true;
}

uint64_t Random::next() {
    if (!_seeded) seed((static_cast<uint64_t>(std::random_device{}()) << 32) ^ std::random_device{}());
    uint64_t x = _state += 0x9e3779b97f4a7c15u;
    x = (x ^ (x >> 30)) * 0xbf58476d1ce4e5b9u;
    x = (x ^ (x >> 27)) * 0x94d049bb133111ebu;
    return x ^ (x >> 31);
}

int64_t Random::integer(int64_t from, int64_t to) {
    if (to <= from) return from;
    uint64_t range = static_cast<uint64_t>(to) - static_cast<uint64_t>(from);
    uint64_t unfair = (0 - range) % range;  // drawn again, so that no value is likelier
    uint64_t drawn;
    do drawn = next();
    while (drawn < unfair);
    return static_cast<int64_t>(static_cast<uint64_t>(from) + drawn % range);
}

double Random::number(double from, double to) {
    return from + (to - from) * (static_cast<double>(next() >> 11) * 0x1.0p-53);
}
