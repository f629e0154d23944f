#pragma once

#include "base/life/event.hpp"
#include "common/game/per_player.hpp"

// A visit is one stay in the game, through all its screens. It begins with the start, and anew for whoever comes back
// to a game that he had left alone for hours.
namespace Game {
int32_t secondsStill();  // since the player was certainly there
int32_t visitsSoFar();
inline const PerWorld<Event<>> OnNewVisit;  // he has woken the game for it, or touched it again
}  // namespace Game

// State that each visit of each player finds fresh. Declare it like a PerWorld.
template <class T>
class PerVisit {
public:
    T& operator*() const {
        if (_kept->visit != Game::visitsSoFar()) *_kept = {};
        return _kept->value;
    }
    T* operator->() const { return &**this; }

private:
    struct Kept {
        T value{};
        int32_t visit = Game::visitsSoFar();
    };
    PerPlayer<Kept> _kept;
};
