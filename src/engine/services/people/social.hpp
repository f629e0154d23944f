#pragma once

#include "engine/services/outside.hpp"

// The social network that players can connect, find friends in and, on its own web pages, pay in.
namespace SocialService {
inline constexpr OutsideService service{"social"};

inline void start(Outside::Answer answer) {
    service.ask("start", {}, std::move(answer));
}

// Whom the player is there, or none: "user", "token", "permissions", perhaps the "name" that he knows.
inline Value login() {
    return service.fact("login");
}
// `toWrite` asks for leave to write in the player's name. The answer is as login(), or has "cancelled" or "error".
inline void logIn(const List& permissions, bool toWrite, Outside::Answer answer) {
    service.ask("logIn", {{"permissions", permissions}, {"toWrite", toWrite}}, std::move(answer));
}
inline void setShareDialogMode(std::string_view mode) {
    service.ask("setShareDialogMode", {{"mode", mode}});
}
inline void logOut() {
    service.ask("logOut");
}

// The network's data by path. The answer is its reply, or has "error".
inline void get(std::string_view path, Outside::Answer answer) {
    service.ask("get", {{"path", path}}, std::move(answer));
}
inline void remove(std::string_view path, Outside::Answer answer) {
    service.ask("remove", {{"path", path}}, std::move(answer));
}

// Where somebody's picture is; none: where the network's own address says.
inline Value pictureOf(std::string_view id) {
    return service.fact("picture of " + std::string(id));
}

// `request`: "message", "title", "to", "data". The answer has "to", or "cancelled".
inline void invite(const Map& request, Outside::Answer answer) {
    service.ask("invite", request, std::move(answer));
}
// `payment`: "product", "action", "quantity". The answer has "status" or "error_code", perhaps "cancelled", and the
// "payment_id" by which `get` tells the same later.
inline void pay(const Map& payment, Outside::Answer answer) {
    service.ask("pay", payment, std::move(answer));
}

// The same again, for a payment whose status was "initiated".
inline Event<const Value&>& onPayment() {
    return service.event("payment");
}
// The network adds the values of equal events up.
inline void log(std::string_view event, const Map& parameters = {}, double value = 1) {
    service.ask("log", {{"event", event}, {"parameters", parameters}, {"value", value}});
}
inline void logPurchase(double price, std::string_view currency, const Map& parameters) {
    service.ask("logPurchase", {{"price", price}, {"currency", currency}, {"parameters", parameters}});
}
}  // namespace SocialService
