#pragma once

#include "engine/services/outside.hpp"

// The platform's shop for real money. Products are known by the game's own ids. A payment that has arrived is offered
// again at each start until it is confirmed, so confirm it only when the player has what was bought.
namespace StoreService {
inline constexpr OutsideService service{"store"};

// `products`: a list of maps with "id" and the ids of the stores: "apple", "google", "amazon". The answer has "ready",
// and the "reason" when it is false.
inline void start(const List& products, Outside::Answer answer) {
    service.ask("start", {{"products", products}}, std::move(answer));
}

// It only pretends: no money moves.
inline bool isPractice() {
    return service.fact("practice").flag();
}
// What the store says of a product, or none: "available", "price", "priceText", "currency", "storeId".
inline Value product(std::string_view id) {
    return service.fact("products")[id];
}

// Followed by one of the two events. The store brings `player` and `order` back with the payment, which it may take
// days later, when somebody else plays here or something else is on offer.
inline void buy(std::string_view id, std::string_view player, std::string_view order) {
    service.ask("buy", {{"id", id}, {"player", player}, {"order", order}});
}
// "id", "transaction", "receipt", "player", "order". It also comes unasked, for payments of an earlier start, and
// without the last two for those that were made outside the game.
inline Event<const Value&>& onPaid() {
    return service.event("paid");
}
// "id", "reason", "cancelled", and perhaps a "message". The reason is "Deferred" when somebody else has to allow it
// first: then it may be paid for days later.
inline Event<const Value&>& onNotPaid() {
    return service.event("notPaid");
}
inline void confirm(std::string_view transaction) {
    service.ask("confirm", {{"transaction", transaction}});
}

// Asks for payments made on the player's other devices. The answer has "done" and perhaps a "message".
inline void restore(Outside::Answer answer) {
    service.ask("restore", {}, std::move(answer));
}
}  // namespace StoreService
