#pragma once

#include "base/value/text.hpp"

// A name for somebody who has none, from the setting "default_names".
Text generateDefaultPlayerName();
