#pragma once

#include "base/value/value.hpp"

// Sorts keys of "prefabs" as events are shown: those without an operation, those that are announced, those that are
// further ahead, and then those that have started, the latest first.
std::vector<Text> InEventOrder(std::vector<Text> prefabKeys);
