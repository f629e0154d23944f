#pragma once

#include "base/life/event.hpp"
#include "base/life/world.hpp"

// The server has answered a posting, whatever it said: it can be reached.
inline const PerWorld<Event<>> OnServerAnswered;
