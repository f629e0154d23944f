#pragma once

#include "data/types/type_row.hpp"

// Otto's wheel. The free one turns once a day, and once more for a film; the golden one costs a golden spin. Which
// prize comes next is drawn when the wheel is shown, and stays drawn until it has been paid.
namespace Wheel {
enum Kind : int32_t { Free = 1, Golden = 2 };

// One of the rows of "daily_spins" that stand on it, by their weights; none when there is no such wheel.
TypeRowPtr drawPrize(int32_t kind);
}  // namespace Wheel
