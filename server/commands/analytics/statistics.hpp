#pragma once

struct CommandCall;

// What a game has counted since its last post, and what it has noted for the makers. It comes along with any command,
// and is kept whatever becomes of that: a row of the player's "_statistics" for each name says how often, when last,
// and what the last one was about. Of whoever has switched usage statistics off, nothing is kept.
void keepStatistics(CommandCall& call);
