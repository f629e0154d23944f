#pragma once

#include "base/value/text.hpp"

class Puppet;

// How a character moves while it says one of the game's texts: in the "mood" that stands beside the text.
namespace QuipMotion {
Text clipOf(const Text& key);  // "talk" for texts without one
// Once, and back to what the puppet does all the time. One that has no such clip only talks, if it can.
void play(Puppet* puppet, const Text& key);
}  // namespace QuipMotion
