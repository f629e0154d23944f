#include "base/life/world.hpp"

#include <cassert>
#include <utility>

namespace {
thread_local World* entered = nullptr;
}

World::~World() {
    Enter here(*this);  // what ends may still look at its neighbours
    _ending = true;
    while (!_order.empty()) {
        size_t index = _order.back();
        _order.pop_back();
        Slot slot = _slots[index];
        if (slot.end) slot.end(slot.state);
        _slots[index] = {};
    }
}

World& World::current() {
    assert(entered && "enter a World first");
    return *entered;
}

World* World::currentIfAny() {
    return entered;
}

size_t World::newSlot() {
    static size_t count = 0;
    return count++;
}

void World::keep(size_t slot, void* state, void (*end)(void*)) {
    if (slot >= _slots.size()) _slots.resize(slot + 1);
    _slots[slot] = {state, end};
    _order.push_back(slot);
}

World::Enter::Enter(World& world) : _before(std::exchange(entered, &world)) {}
World::Enter::~Enter() {
    entered = _before;
}
