#pragma once

#include <map>
#include <string>

#include "base/value/value.hpp"

// Looks for what people get wrong when they edit a table, and writes an error into the log for each: a cell that is
// missing where somebody would be stranded, weights by which nothing can be drawn, goods that don't exist. What a table
// file cannot even be read for, `TableFile` tells. `tables` are those that rules may name.
void findMistakes(const Text& table, const Map& rows, const std::map<std::string, Map>& tables, const Map& rowSets);
