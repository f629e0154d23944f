#pragma once

#include "data/ml/tabulon_ml.hpp"

// What rooms and decorations pay, made short enough for a tag or a header.
namespace PayoutView {
bool isPowerUp(TabulonML& token);
bool isLook(TabulonML& token);
int32_t firstLook(TabulonML& payout);  // its id, or 0
TabulonMLPtr withoutLooks(TabulonML& payout);

// So many power-ups of any kind as one token, which counts as that currency.
Map powerUps(int32_t sum, int32_t rowKey);
// All power-ups as one such token, after the others; looks come last.
TabulonMLPtr condensed(TabulonML& payout, int32_t powerUpKey);
}  // namespace PayoutView
