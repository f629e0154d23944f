#pragma once

#include <string>

#include "server/store/database.hpp"
#include "server/store/database_file.hpp"

// A new database, made of all rows that can be read in a damaged one. What it has lost comes from its copies. The log
// tells how much that was.
std::string rebuildDatabase(DatabaseFile& file, const Database::Tables& tables);
