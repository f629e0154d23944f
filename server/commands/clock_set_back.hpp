#pragma once

struct CommandCall;

// When the server's clock has followed a computer's that was set back, moments are stored that are still to come, and
// whoever waits for them waits long. This goes through the rows of the player and his club: whatever is said to have
// happened, or to come again, does so now. What is paid for keeps its end, and no row is taken away.
void comeBackFromTheFuture(CommandCall& call);
