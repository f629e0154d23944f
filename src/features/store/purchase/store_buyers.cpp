#include "features/store/purchase/store_buyers.hpp"

#include "base/value/json.hpp"
#include "data/live/authority_server.hpp"
#include "engine/files/settings.hpp"

namespace {
std::string buyerOf(int32_t product) {
    return "store_buyer_" + std::to_string(product);
}
}  // namespace

void StoreBuyers::begin(int32_t product) {
    const TabulonAuthorityServer& server = TabulonAuthorityServer::Singleton();
    Settings::current().set(buyerOf(product),
                            Json::write(Map{{"player", server.userId()}, {"auth", server.credential().auth}}));
    Settings::current().flush();
}

void StoreBuyers::forget(int32_t product) {
    Settings::current().remove(buyerOf(product));
}

Text StoreBuyers::otherThanWhoPlays(int32_t product) {
    Value buyer = Json::read(Settings::current().text(buyerOf(product)));
    bool plays = buyer["player"] == Value(TabulonAuthorityServer::Singleton().userId());
    return plays ? Text() : Text(buyer["auth"].text());
}
