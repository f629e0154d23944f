#pragma once

#include <string>
#include <vector>

// What is left over from something that is done, when all has come to rest: what stays paused, blocked, held or hidden,
// a line each.
std::vector<std::string> faultsOfLeftOvers();
