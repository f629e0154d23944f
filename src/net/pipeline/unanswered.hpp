#pragma once

#include <string>

#include "base/life/event.hpp"
#include "base/value/value.hpp"

// What only this device can tell the server, such as how a round has ended. It is kept here until it was answered. If
// the game is killed before that, it goes again at the next start, in its order, with the same key, so that it counts
// once.
namespace Unanswered {
void keep(const std::string& key, const Text& credential, const Text& method, const Map& data);
// The same for what may still change before it is sent: as if it had been asked now. Gives its key.
std::string keep(const Text& method, const Map& data);
void forget(const std::string& key);
// Once in each start. Before the sign-in, whose reply names what was paid and not seen.
void sendAgain(Action next);
bool isSendingAgain();  // what is asked now may overtake that
}  // namespace Unanswered
