#pragma once

#include <string_view>

#include "data/types/type_row.hpp"

class TabulonML;

// Nobody pays a price that he has not seen. The tables can change while an offer is open, so whoever sells asks this
// first. When the price has changed, the player is told the new one, which is to be shown and asked for from the next
// tap on.
bool tellChangedPrice(TabulonML& shown, TabulonML& now);
// The same for what he gets at that price.
bool tellChangedGoods(TabulonML& shown, TabulonML& now, const Text& price);
// For who sells from a row that he has held since then, with the column of the price: gives the row as it is now if the
// price has changed, otherwise none.
TypeRowPtr tellChangedPrice(const TypeRow& shown, std::string_view column, int32_t level = 1);
