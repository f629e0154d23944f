#pragma once

#include "data/live/row.hpp"

class Alliance;

// An entry of a club's log as rich text. Its sentence is a row of "activity_log", in which "%name%" stands for a value
// of the entry and "{id}" for a member. The values are put in first: "{%who%}" is a member, too. The members' names are
// not read again: they may hold whatever their owners like. A mark that does not end stays as it is.
std::string clubLogLine(const TabulonRow& entry, Alliance& club);
