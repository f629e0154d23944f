#pragma once

#include "data/live/row.hpp"

class User;

// What players may give each other. Each kind of gift is a row of "gifting"; its group says how many the player may
// send in a while, and to whom. The game asks here before it sends a gift, and so does the server.
namespace GiftRules {
inline constexpr int32_t keepsakes = 1;  // their group

enum Answer : int32_t {
    Allowed = 0,
    UnknownType = -2,
    StoredOtherwise = -3,
    Blocked = -5,
    NotForThem = -6,
    TooFew = -8,
    TooExpensive = -9,
    TypeInactive = -10,
    GroupLimit = -11,      // for now, to anybody
    RecipientLimit = -12,  // for now, to this one
    NotYet = -14,
    UnknownGroup = -15,
    GroupInactive = -16
};
// `week` is the running club collection, in which keepsakes are kept.
Answer ask(int32_t giftingType, User& recipient, int32_t amount, int64_t week);

// Friends or club-mates.
bool areClose(User& other);
// Keepsakes are good for nothing without a club.
bool canUse(User& other, int32_t group);

// What is taken from the player, who may have none.
TabulonRowPtr stockOf(const TypeRow& giftingType, int64_t week);
TypeRowPtr typeOf(std::string_view table, int32_t item, int32_t group);  // the first one, active or not

// The player's gifts that still count against a group's limits, the oldest first.
std::vector<TabulonRowPtr> sentLately(const TypeRow& group);
int32_t countTo(const std::vector<TabulonRowPtr>& sent, User& recipient);
inline bool hasRoom(int32_t max, size_t sent, int32_t more = 1) {
    return max == -1 || static_cast<int64_t>(sent) + more <= max;
}
}  // namespace GiftRules
