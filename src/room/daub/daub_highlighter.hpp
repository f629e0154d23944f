#pragma once

#include "data/live/row.hpp"

// The reading glasses, which make called numbers glow on the cards. The player has them for a time, or for a number of
// rounds. Without a player there are none.
namespace daubHighlighter {

TabulonRowPtr chargesRow();
int32_t charges();  // rounds
int32_t endTime();  // by the server's clock
bool worn();

}  // namespace daubHighlighter
