/*
 * Checks a weight's share of a total as a percentage with one decimal.
 */
#include <gtest/gtest.h>

#include "features/wheel/dialog/modal_drop_rates.hpp"

TEST(DropRatesTest, SharesAreRoundedToTheEvenTenth) {
    struct {
        // 1 of 16 is 6.25 and goes to the even 6.2; 15 of 16 is 93.75 and goes to 93.8. No total
        // gives 0.
        float weight, total, percent;
    } cases[] = {{1, 4, 25}, {1, 3, 33.3f}, {1, 16, 6.2f}, {15, 16, 93.8f}, {0, 0, 0}};
    for (auto [weight, total, percent] : cases) EXPECT_FLOAT_EQ(ModalDropRates::Rate(weight, total), percent);
}
