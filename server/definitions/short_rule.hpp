#pragma once

#include <optional>
#include <string_view>

#include "base/value/value.hpp"

// Costs, payouts and conditions as people like to write them, turned into the tokens of the rules language:
//   currencies/27 >= 100                     costs 100, or asks for them
//   currencies/27 += 50, power_ups/1 += 2    gives both
//   users/.level >= 5                        a column other than "amount", here of a set with a single row
//   currencies/2 >= linear/100/25            a curve over the level that the rule is read at
//   during 3                                 while that row of the calendar is announced or runs
namespace ShortRule {
// None when it is not one.
std::optional<List> read(std::string_view text);
}  // namespace ShortRule
