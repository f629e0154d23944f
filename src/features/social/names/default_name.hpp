#pragma once

#include "base/value/text.hpp"

// A name for somebody who has none, one of the texts that the setting "default_names" lists.
Text generateDefaultPlayerName();
