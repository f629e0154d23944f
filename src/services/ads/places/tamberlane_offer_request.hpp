#pragma once

#include "base/value/value.hpp"

// An offer that the player has opened by an address of the platform of accounts and offers.
class TamberlaneOfferRequest {
public:
    enum class OfferReturnType { Error = -2, Invalid = -1, Unknown = 0, Good = 1 };

    TamberlaneOfferRequest() = default;
    TamberlaneOfferRequest(Text offerId, Map payload) : _offerId(std::move(offerId)), _payload(std::move(payload)) {}
    TamberlaneOfferRequest(const Map& event, OfferReturnType returnType);

    const Text& offerId() const { return _offerId; }
    const Map& payload() const { return _payload; }
    OfferReturnType offerReturnType() const { return _offerReturnType; }
    void setReturnType(OfferReturnType returnType) { _offerReturnType = returnType; }
    std::string ToString() const;

private:
    Text _offerId;
    Map _payload;
    OfferReturnType _offerReturnType = OfferReturnType::Unknown;
};
