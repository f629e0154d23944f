#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/value/value.hpp"

// The tables as people have written them, and where each row stands.
struct WrittenTables {
    struct Reference {  // a column of one file that holds ids of another table
        std::string file, table;
        Text column;
        std::string target;
    };
    std::map<std::string, Map> rows;
    std::map<std::string, std::map<Text, std::string>> places;  // "server/tables/news/prefabs.tsv:7"
    std::vector<Reference> references;
};

// Looks for what people get wrong when they edit the tables, and writes an error into the log for each, with its file
// and line: a cell that is missing where somebody would be stranded, an id that leads nowhere, weights by which nothing
// can be drawn, goods that don't exist, events that overlap. What a file cannot even be read for, `TableFile` tells.
void findMistakes(const WrittenTables& tables, const Map& rowSets);
