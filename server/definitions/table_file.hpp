#pragma once

#include <map>
#include <string_view>
#include <vector>

#include "base/value/value.hpp"

// One file of server/tables: names of columns, then a line for each row, with tabs between the cells. The first column
// is the row's id. An empty cell leaves its column out; whole numbers are numbers, all else is text, "\n" in it a new
// line. "@power_ups/petal/name" stands for that text of the game's world in all languages, "@texts/button_play" for one
// of the interface, and "=currencies/27 >= 100" for a rule: see short_rule.hpp.
//
// A column's name may say more: "rarity>rarities" holds ids of that other table, and "note" is only for readers.
struct TableFile {
    struct Reference {
        Text column, table;
    };
    std::vector<Text> columns;
    Map rows;
    std::map<Text, int> lines;  // where each row stands
    std::vector<Reference> references;

    static TableFile read(std::string_view place, std::string_view text, const Value& world);
};
