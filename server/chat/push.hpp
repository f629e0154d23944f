#pragma once

#include "base/value/value.hpp"

// A frame for the sockets of one player. Whoever is not here does not get it, so it only ever points at what is stored.
struct Push {
    int64_t player;
    Text kind;  // "p2p" or "system"
    Map message;
};
