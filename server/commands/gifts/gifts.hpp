#pragma once

#include <cstdint>

struct CommandCall;

// Lets a group of "login_reward_groups" that is sold by the day run for so many days more. The gift of the day on
// which it begins is not in it: that is the purchase's own payout.
void extendGifts(CommandCall& call, int32_t group, int64_t days);

// What was bought while the clock ran ahead begins today.
void beginBoughtGifts(CommandCall& call);

// The group's next gift comes at midnight, also when one was due.
void putOffGift(CommandCall& call, int32_t group);
