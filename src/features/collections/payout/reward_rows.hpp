#pragma once

#include <array>

#include "data/ml/tabulon_ml.hpp"

class MLDisplay;

// The things of a reward stand in one to three rows. A single row is the middle one, and two are the upper ones.
namespace RewardRows {
size_t neededFor(size_t things);
void fill(const std::array<MLDisplay*, 3>& rows, size_t needed, const TabulonMLPtr& payout);
}  // namespace RewardRows
