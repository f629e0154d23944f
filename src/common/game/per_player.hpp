#pragma once

#include "common/game/session.hpp"

// State that outlives screens, but is about whoever plays: another player finds it fresh. Declare it like a PerWorld.
template <class T>
class PerPlayer {
public:
    T& operator*() const {
        Kept& kept = *_kept;
        if (kept.player != Game::playersSoFar()) {
            kept.value = T();
            kept.player = Game::playersSoFar();
        }
        return kept.value;
    }
    T* operator->() const { return &**this; }

private:
    struct Kept {
        T value{};
        int32_t player = Game::playersSoFar();
    };
    PerWorld<Kept> _kept;
};
