#pragma once

#include "base/life/callback.hpp"

// The one place that knows whether a round may go on. Its balls, its end, its offers and what follows them ask here, so
// that nothing happens behind the player's back.
namespace bingo {
// Not while he has something open over his cards, be it a shop or a question, nor while he has no picture.
bool roundMayGoOn();
// Calls at once, or as soon as it may.
void whenRoundMayGoOn(Action call);
// He has left the shop before what he has bought was there. The balls go on, but the time to use it does not run out.
bool awaitsPurchase();
}  // namespace bingo
