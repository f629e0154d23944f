#pragma once

#include "base/value/value.hpp"

// What every active machine of the scene is doing, for error reports: its object, class and place, and the class of its
// current state or "none".
Map machineStates();
