#pragma once

#include "base/value/text.hpp"

struct CommandCall;

// What those who found or lead a club may write about it. The functions refuse all else.
namespace ClubWords {
struct Refusals {
    int taken, rude;
};
Text needName(CommandCall& call, Refusals refusals);  // in "name"; other than that of any other club
Text needText(CommandCall& call, std::string_view parameter, std::string_view longest, int rude);
bool isRule(int64_t joinRules);
bool isLevel(int64_t level);
}  // namespace ClubWords
