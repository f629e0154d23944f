#pragma once

#include <set>

#include "data/live/row.hpp"
#include "data/types/type_row.hpp"

// Somebody whom the player has invited: a row of "referred_users", read. The rewards are rows of "referral_rewards".
struct ReferredUser {
    explicit ReferredUser(const TabulonRow& row)
        : reached(listIn(row, "rewards")), collected(listIn(row, "collected")) {}

    std::set<int32_t> reached, collected;

    static int32_t waitingPrizes();  // of all whom the player has invited

    // What is no list counts as an empty one.
    static std::set<int32_t> listIn(const TabulonRow& row, std::string_view column);
};
