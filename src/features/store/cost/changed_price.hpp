#pragma once

#include <string_view>

#include "data/types/type_row.hpp"

// Nobody pays a price that he has not seen. The tables can change while an offer is open; who sells from a row that he
// has held since then asks this first, with the column of the price. When it has changed, the player is told the new
// one and the row comes back as it is now, to be shown and sold from the next tap on. Otherwise there is none.
TypeRowPtr tellChangedPrice(const TypeRow& shown, std::string_view column, int32_t level = 1);
