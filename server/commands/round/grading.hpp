#pragma once

struct CommandCall;
struct RoundPlace;

// Gives the round that begins its grade, which says how well the player will do in it. Grades are planned: a sequence
// lists patterns, a pattern blocks, a block the grades of one round after another. A round for the streak has its grade
// from the streak's own timeline.
void gradeRound(CommandCall& call, const RoundPlace& place);
