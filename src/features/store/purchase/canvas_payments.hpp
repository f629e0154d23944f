#pragma once

#include <functional>

#include "base/value/value.hpp"

// Payments on the social network's own pages. The network does not offer one again, so the device keeps each until the
// server has judged it, and also one that is still going on when the game ends. They look like those of a store: "id",
// "transaction", "receipt", "player".
namespace CanvasPayments {
// What the network has answered about a payment for this product. The receipt comes when it is completed.
Value keep(std::string_view product, const Value& result);
void forget(const Value& payment);

// Hands over what an earlier start has left, and asks the network for what was still going on then.
void resume(const std::function<void(const Value& payment)>& paid);
}  // namespace CanvasPayments
