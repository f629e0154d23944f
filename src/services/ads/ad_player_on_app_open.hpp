#pragma once

#include "base/life/world.hpp"

// Whoever sends the player out of the game for a moment, to his photos say, keeps a film from greeting his return.
class AdPlayerOnAppOpen {
public:
    static void claimDisableInterAdThread() { ++*_holds; }
    static void releaseDisableInterAdThread() { --*_holds; }
    static bool held() { return *_holds > 0; }

private:
    static inline const PerWorld<int> _holds;
};
