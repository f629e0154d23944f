#pragma once

#include <optional>
#include <string>

#include "base/value/value.hpp"

// What every post to the game server begins with, and what all of its answers have in common.
namespace Envelope {
// The command's name, the session's credential, the version of the game and the time. They replace those of an earlier
// attempt.
void write(Map& fields, const Text& method, const Text& credential);

// The rest is about the session whose credential the post had.

// The reply as a map, or a value of none, with a line in the log, when it is no map. Sets the server's clock, unless a
// newer reply has overtaken it. Nothing comes back when the server refuses this version of the game or who plays: then
// the post counts as unanswered, for good or until the ban ends. That somebody else is banned is a refusal like others.
std::optional<Value> open(const std::string& reply, const Text& method, const Map& post);

// Changes the game's data as the reply says. The first thing wrong is logged and ends it. A reply that a newer one has
// overtaken undoes nothing.
void apply(const Value& reply, const Text& method, const Value& credential);
// How far the last reply that was applied said it had brought the game's data; 0 when it said nothing.
int64_t knownChange(const Value& credential);
}  // namespace Envelope
