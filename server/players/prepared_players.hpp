#pragma once

#include <string_view>

#include "base/value/value.hpp"

class Definitions;

// Players who are further along than a new one, for journeys and for trying things out. Each feature says in
// server/players/<feature>/<name>.json what such a player has of it, beyond what a new player has:
//
//   {"extends": "settled", "rows": {"currencies": {"27": {"type": 27, "amount": 0}}}}
namespace PreparedPlayers {
// The files of this name, over those of the player whom they extend, and `changes` over them all. Throws GameError when
// there is no such player.
Map read(const Definitions& definitions, std::string_view name, const Map& changes = {});

// A copy of `below` in which all that `above` says holds, column by column. A null takes a column or a row away.
Map overlay(const Map& below, const Map& above);
}  // namespace PreparedPlayers
