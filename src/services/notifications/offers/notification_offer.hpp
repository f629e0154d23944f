#pragma once

#include <functional>

#include "base/life/event.hpp"

// What the game itself offers for letting notifications through, before the device asks: a bonus, which the server pays
// once. The dialog, the widget and the settings all offer the same.
namespace NotificationOffer {
bool answered();   // by this player on this device: then he is left alone
bool paid();       // he has had the bonus, on whichever device
int32_t amount();  // of the bonus

// He wants it. The device asks him, `answered` hears what he says there, and `done` comes when he has the bonus in his
// hands, or gets none.
void accept(std::function<void(bool allowed)> answered, Action done = {});
void claimBonus(Action done = {});
// By a lobby as it opens: he had agreed, but the game ended before it could ask for the bonus, or his device has only
// let them through since.
void claimLeftOver(Action next);
}  // namespace NotificationOffer
