#pragma once

struct CommandCall;

// Whether this week's puzzle still takes pieces. One of an earlier week that waits to be claimed does not stand in the
// way: what is found meanwhile is for the next.
bool wantsPuzzlePieces(CommandCall& call);
