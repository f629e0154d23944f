#pragma once

#include <cstdint>
#include <string_view>

class Object;
class SharedCurrencyCounter;

// What the views on a card ask of the round and the room around them. They are shown outside a round as well, so each
// question has an answer there too.
namespace inRound {

int32_t boostLevel();              // the room's light, from 1
bool additionalDaubs();            // they are on offer
Object* cardHolder();              // or none
SharedCurrencyCounter* counter();  // of what the player collects, or none
Object* counterTarget();           // where that lands, or none

// What a column of the room's row pays at this level, times the room's multiplier.
double payout(std::string_view column, int32_t level);

// Lays a banner over a card, and then above all cards.
void coverCard(Object& banner, Object* card, float rise = 0);

}  // namespace inRound
