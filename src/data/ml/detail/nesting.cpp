#include "data/ml/detail/nesting.hpp"

#include "base/life/world.hpp"

namespace {
constexpr int deepest = 32, most = 10'000;

struct State {
    int depth = 0, count = 0;
};
const PerWorld<State> states;
}  // namespace

Nesting::Nesting() {
    State& state = *states;
    if (state.depth == 0) state.count = 0;
    if (state.depth == deepest || ++state.count > most) throw Endless("the game's data refers to itself");
    ++state.depth;
}
Nesting::~Nesting() {
    --states->depth;
}
bool Nesting::outermost() const {
    return states->depth == 1;
}
