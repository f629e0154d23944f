#pragma once

#include <cstdint>
#include <string_view>

struct CommandCall;

// Counts something that the player has done, by the key of the mission that asks for it: "call_bingos". In "stats",
// "total_" and the deed is the count of his life, for achievements; "mission_" and a mission's key that since he was
// given that mission. It also fulfils one that has ended since `call.began`.
void countDeed(CommandCall& call, std::string_view deed, int64_t times = 1);
// The same for one that is only known when its day is over: it counts for the missions that he had at that moment,
// which pay also when they have ended meanwhile.
void countEarlierDeed(CommandCall& call, std::string_view deed, int64_t moment);
// The same for a deed that counts once for each thing, such as a story, until its mission is given anew.
void countDeedOnceFor(CommandCall& call, std::string_view deed, int32_t thing);
// Whether he has a mission that still lacks it.
bool isAskedFor(CommandCall& call, std::string_view deed);
// In a new day or week, ends the missions of the last, lays by what the fulfilled ones pay, and gives the next.
void renewMissions(CommandCall& call);
