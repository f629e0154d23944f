#pragma once

#include "engine/motion/sequence.hpp"

class Object;

// How the bubbles of the game's characters come and go: they spring open, and draw in again.
namespace SpeechBubble {
Tween open(Object* bubble, double seconds = 0.5);
Tween close(Object* bubble, double seconds = 0.5);
Sequence show(Object& bubble, double stays, double seconds = 0.5);  // opens it from nothing, and puts it away
void awaitSpeaker(double seconds);                                  // so long until he has come, and one may open
bool isOpening();  // one is, or is awaited, and will soon need more room than it does now
}  // namespace SpeechBubble
