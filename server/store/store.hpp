#pragma once

#include "server/store/accounts.hpp"
#include "server/store/scores.hpp"
#include "server/store/server_clock.hpp"
#include "server/store/stored_objects.hpp"

// Everything that the practice server keeps, in one file.
struct Store {
    explicit Store(const std::string& path);  // "" keeps it in memory

    Database database;
    Accounts accounts{database};
    StoredObjects objects;
    ServerClock clock{objects};
    Scores scores{database};
};
