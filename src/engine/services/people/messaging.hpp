#pragma once

#include "engine/services/outside.hpp"

// Messages from the makers to their players: cards, messages inside the game, e-mail and pushed ones.
namespace MessagingService {
inline constexpr OutsideService service{"messaging"};

inline void enable(bool on) {
    service.ask("enable", {{"on", on}});
}
inline void setUser(std::string_view id) {
    service.ask("setUser", {{"id", id}});
}
inline void setEmail(std::string_view address) {
    service.ask("setEmail", {{"address", address}});
}
// Numbers, flags, texts and lists of texts keep their kind.
inline void setAttribute(std::string_view name, Value value) {
    service.ask("setAttribute", {{"name", name}, {"value", std::move(value)}});
}
// `kind`: "push" or "email"; `state`: "optedIn", "subscribed" or "unsubscribed".
inline void subscribe(std::string_view kind, std::string_view state) {
    service.ask("subscribe", {{"kind", kind}, {"state", state}});
}

inline void log(std::string_view event, const Map& properties = {}) {
    service.ask("log", {{"event", event}, {"properties", properties}});
}
// "product", "currency", "price", and perhaps "quantity" and "properties".
inline void logPurchase(const Map& purchase) {
    service.ask("logPurchase", purchase);
}

// Messages inside the game are shown "now", "later" or "never". The events' value is the message with its "extras".
inline void showMessages(std::string_view when) {
    service.ask("showMessages", {{"when", when}});
}
inline void showNextMessage() {
    service.ask("showNextMessage");
}
inline Event<const Value&>& onMessage() {
    return service.event("message");
}
inline Event<const Value&>& onMessageButton() {
    return service.event("messageButton");
}
inline Event<const Value&>& onMessageDismissed() {
    return service.event("messageDismissed");
}

// The player's cards arrive as an event, all of them at once: a map whose "mContentCards" lists them. They come from
// the service itself or from what the device still has.
inline void refreshCards(bool fromService) {
    service.ask("refreshCards", {{"fromService", fromService}});
}
inline Event<const Value&>& onCards() {
    return service.event("cards");
}
// A card as it came; `what`: "seen", "clicked" or "dismissed".
inline void logCard(const Map& card, std::string_view what) {
    service.ask("logCard", {{"card", card}, {"what", what}});
}
}  // namespace MessagingService
