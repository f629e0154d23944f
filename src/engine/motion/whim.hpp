#pragma once

#include "base/time/random.hpp"

// Chance for what only has to look random: shakes, blinks, petals. It leaves the game's own source alone, so that the
// same seed gives the same game whatever moves on the screen.
Random& whim();
