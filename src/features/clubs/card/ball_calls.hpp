#pragma once

#include "bingo/caller/ball.hpp"

class Object;

// What all ways of showing a called ball have in common.
namespace ClubBalls {
void say(const CalledBall& ball);  // the letter, then the number, in the player's language
// Stars fly from an object, above all else, while nothing covers it.
void starsExplode(Object& from, int stars);
}  // namespace ClubBalls
