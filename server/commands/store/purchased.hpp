#pragma once

#include "data/types/type_row.hpp"

// Announced when a store's receipt was redeemed.
struct Purchased {
    TypeRowPtr product;  // of "iaps"
};
