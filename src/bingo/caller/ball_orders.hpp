#pragma once

#include <vector>

#include "bingo/caller/ball.hpp"

class Value;

// The orders in which a round calls its balls. Each holds every one of the 75 balls once.
namespace BallOrders {
using Balls = std::vector<CalledBall>;

Balls random();
// The first three of these come first, the others early.
Balls guaranteed(const Balls& rigged);
// {"0": 7, "1": 12, "-1": [75]}: numbers by their place, and those that come last. Chance fills the rest.
Balls rigged(const Value& ballsCalled);
}  // namespace BallOrders
