#pragma once

struct CommandCall;

// Whether rounds bring pieces: until he has finished this week's puzzle. One of an earlier week that waits to be
// claimed does not stand in the way: what is found meanwhile is for the next.
bool wantsPuzzlePieces(CommandCall& call);
