#pragma once

struct CommandCall;

// Until a player chooses a name, the one that he was given follows his language.
void translateGivenName(CommandCall& call);
