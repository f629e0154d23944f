#pragma once

#include "base/value/value.hpp"

class ServerRequest;

// A buyer: hears every step of his purchase for money. It ends in exactly one of the refusals, or in
// `onTranscationEnd` after `onTransactionFailed`, `onServerSuccess` or `onServerFailed`.
class IIAPDelegate {
public:
    virtual ~IIAPDelegate() = default;

    // Refusals: nothing has begun. Unless a buyer tells the next four apart, they all come here.
    virtual void onRefused() = 0;
    virtual void onFailedToInitialize() { onRefused(); }
    virtual void onInvalidProduct() { onRefused(); }
    virtual void onNotInitialized() { onRefused(); }
    virtual void onProductNotAvailable() { onRefused(); }
    virtual void onTranscationAlreadyInProgress() = 0;

    virtual void onTranscationBegan() {}
    virtual void onTransactionPending() {}  // the social network is still thinking
    virtual void onTransactionFailed(const Text& reason) = 0;
    virtual void onTranscationSuccess() {}  // it is paid
    virtual void onServerProcessingBegan() {}
    // The reply holds the "payout". `args` is what the store has sold, or none: "product", "transaction", "price" and
    // "currency".
    virtual void onServerSuccess(const ServerRequest& reply, const Value& args) = 0;
    virtual void onServerFailed(const ServerRequest& reply) = 0;
    virtual void onTranscationEnd() {}

    // The text to tell him after `onTransactionFailed`: none when he has changed his mind.
    static Text ExplanationOf(const Text& reason) {
        if (reason.view().ends_with("UserCancelled")) return {};
        return reason.view().ends_with("Deferred") ? "purchase_on_its_way" : "purchase_failed";
    }
};
