#pragma once

#include "data/live/row.hpp"

class Alliance;

// An entry of a club's log as rich text. Its sentence is a row of "activity_log", in which "%name%" stands for a value
// of the entry and "{id}" for a member. Each kind of mark is replaced in one pass, and what a pass has put in is not
// read again: a name may hold whatever its owner likes. A mark that does not end stays as it is.
std::string clubLogLine(const TabulonRow& entry, Alliance& club);
