/*
 * Reads an offer out of an event, with its payload as JSON text, and describes it in one line.
 */
#include "services/ads/places/tamberlane_offer_request.hpp"

#include "base/value/convert.hpp"
#include "base/value/json.hpp"

TamberlaneOfferRequest::TamberlaneOfferRequest(const Map& event, OfferReturnType returnType)
    : _offerId(Convert::text(event["offer_id"])), _offerReturnType(returnType) {
    Value payload = Json::read(Convert::text(event["offer_payload"]));
    // A payload that is no map leaves `_payload` empty.
    if (payload.ifMap()) _payload = *payload.ifMap();
}

std::string TamberlaneOfferRequest::ToString() const {
    constexpr const char* names[] = {"Error", "Invalid", "Unknown", "Good"};
    // The names follow the enum's order from Error: Good gives 1 - (-2) = 3, the last.
    return "Tamberlane Offer Request: offer_id: " + _offerId.string() +
           ", return type: " + names[static_cast<int>(_offerReturnType) - static_cast<int>(OfferReturnType::Error)];
}
