// Templates may name any command without arguments, also one that no code sends: its table must be in the program. All
// others are there by the functions beside them.
#include "net/commands/account/editor.hpp"
#include "net/commands/live/schedule.hpp"
#include "net/commands/progress/tutorials.hpp"
