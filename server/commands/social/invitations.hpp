#pragma once

#include <string_view>

struct CommandCall;

// Keeps by whose invitation the game was opened, until the player is asked for his host. `openedWith` is a map, as
// JSON.
void rememberInvitation(CommandCall& call, std::string_view openedWith);
