/*
 * Keeps one random source per world, seeded alike, so that its sequence repeats in each new world.
 */
#include "engine/motion/whim.hpp"

#include "base/life/world.hpp"

namespace {
struct Whim {
    Random random;
    Whim() { random.seed(1); }
};
PerWorld<Whim> whims;
}  // namespace

Random& whim() {
    return whims->random;
}
