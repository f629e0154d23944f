#pragma once

#include "common/rules/gift_rules.hpp"
#include "net/pipeline/server_request.hpp"

// Gives another player something, when the rules allow it:
//     auto refused = [group](int32_t code) { GiftingManager::Explain(code, *group); };
//     GiftingManager::GiftingSendAmount(type, user, 1, refused, [](const ServerRequest& reply) { … });
namespace GiftingManager {
using Refused = std::function<void(int32_t code)>;
// Either `refused` hears why nothing was sent (a GiftRules::Answer), or the callback gets the server's reply.
void GiftingSendAmount(int32_t giftingTypeId, User& recipient, int32_t amount, Refused refused,
                       ServerRequest::Callback callback);

// Whether he may give one of these now. If not, he reads why, and need not be asked whether he is sure.
bool MayGive(const TypeRow& giftingType, User& recipient);

// Tells the player why a gift was not sent, by the same codes; the server's replies have them, too.
void Explain(int32_t code, const TypeRow& group);
// The running club collection, whose keepsakes can be given; 0 without one.
int64_t Week();
}  // namespace GiftingManager
