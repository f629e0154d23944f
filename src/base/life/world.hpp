#pragma once

#include <cstddef>
#include <vector>

// Everything that belongs to the process rather than to a screen. The client has one world; each test makes its own and
// leaves nothing behind; the practice server enters one per player for the length of a command. What it holds is
// declared where it is used, as a PerWorld, made when first asked for, and ended in the opposite order.
class World {
public:
    World() = default;
    ~World();
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    // The world that has been entered last. There must be one.
    static World& current();
    static World* currentIfAny();

    bool ending() const { return _ending; }  // for what goes on when something else has gone: now it does not

    // Makes a world the current one for as long as this lives.
    class Enter {
    public:
        explicit Enter(World& world);
        ~Enter();
        Enter(const Enter&) = delete;
        Enter& operator=(const Enter&) = delete;

    private:
        World* _before;
    };

private:
    template <class T>
    friend class PerWorld;
    struct Slot {
        void* state = nullptr;
        void (*end)(void*) = nullptr;  // none when another world owns the state
    };
    static size_t newSlot();
    void* find(size_t slot) const { return slot < _slots.size() ? _slots[slot].state : nullptr; }
    void keep(size_t slot, void* state, void (*end)(void*));

    std::vector<Slot> _slots;
    std::vector<size_t> _order;
    bool _ending = false;
};

// State that outlives screens, one for each world. Declare it as a static member or in a source file.
template <class T>
class PerWorld {
public:
    T& operator*() const { return in(World::current()); }
    T* operator->() const { return &in(World::current()); }

    T& in(World& world) const {
        if (void* found = world.find(_slot)) return *static_cast<T*>(found);
        T* made = new T();
        world.keep(_slot, made, [](void* state) { delete static_cast<T*>(state); });
        return *made;
    }

    // Lets one world read this state from another one, which must live longer.
    void share(World& from, World& to) const { to.keep(_slot, &in(from), nullptr); }

private:
    size_t _slot = World::newSlot();
};
