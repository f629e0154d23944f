/*
 * Keeps canvas payments as a JSON list under one settings key. Each change reads the list, builds
 * a new one and writes it whole. An unfinished payment has no receipt; resume asks the network
 * about it, and keep replaces it once it is completed.
 */
#include "features/store/purchase/canvas_payments.hpp"

#include "base/codec/bytes.hpp"
#include "base/value/contents.hpp"
#include "base/value/json.hpp"
#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"
#include "engine/services/people/social.hpp"

namespace {
constexpr const char* keptKey = "canvas_payment";

List kept() {
    Value stored = Json::read(Settings::current().text(keptKey, "[]"));
    if (stored.ifMap()) return {stored};  // earlier games kept only one
    return listIn(stored);
}

bool isSame(const Value& one, const Value& other) {
    const char* name = one["transaction"].none() ? "receipt" : "transaction";
    // Two payments that both lack the compared field are not the same; otherwise forgetting one
    // would drop the others too.
    return !one[name].none() && one[name] == other[name];
}

// Earlier games did not write down whose it was.
bool isMine(const Value& payment) {
    return payment["player"].none() || payment["player"] == Value(Game::Me()->id());
}

void keepAll(const List& payments) {
    Settings::current().set(keptKey, Json::write(payments));
    // Written out at once, so the payment is still known if the game is killed next.
    Settings::current().flush();
}
}  // namespace

Value CanvasPayments::keep(std::string_view product, const Value& result) {
    Map payment{{"id", product}, {"transaction", result["payment_id"]}, {"player", Game::Me()->id()}};
    if (result["status"].text() == "completed") payment.set("receipt", Bytes::toBase64(Json::write(result)));
    // Removes the entry from when the payment was initiated, so that completing it does not list
    // it twice.
    forget(payment);
    List all = kept().copy();
    all.add(payment);
    keepAll(all);
    return payment;
}

void CanvasPayments::forget(const Value& payment) {
    List left;
    for (const Value& other : kept())
        if (!isSame(payment, other)) left.add(other);
    keepAll(left);
}

void CanvasPayments::resume(const std::function<void(const Value& payment)>& paid) {
    for (const Value& payment : kept()) {
        if (!payment["receipt"].none()) {
            paid(payment);
            continue;
        }
        if (!isMine(payment)) continue;  // the network answers nobody else
        SocialService::get("/" + std::string(payment["transaction"].text()), [=](const Value& result) {
            if (!result["error_code"].none()) forget(payment);
            // With neither an error nor completion the entry stays, and the next start asks again.
            if (result["status"].text() == "completed") paid(keep(payment["id"].text(), result));
        });
    }
}
