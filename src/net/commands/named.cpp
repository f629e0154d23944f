// The tables beside this file are the protocol's whole vocabulary: nobody has to send each command, but whatever is
// sent has its handler on the server (tools/names/check.py). Templates may name any command without arguments, so all
// tables must be in the program: those below are there by nothing else.
#include "net/commands/account/editor.hpp"
#include "net/commands/live/schedule.hpp"
#include "net/commands/progress/tutorials.hpp"
