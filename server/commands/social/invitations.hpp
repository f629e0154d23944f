#pragma once

#include <string_view>

struct CommandCall;

// Keeps by whose invitation the game was opened, until the player is asked for his host. `openedWith` is a map, as
// JSON.
void rememberInvitation(CommandCall& call, std::string_view openedWith);
// The player's account goes. The prizes that his host has not taken yet reach him by letter.
void leavePrizesToHost(CommandCall& call);
