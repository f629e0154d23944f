#include "net/commands/shop/ads.hpp"

#include "common/settings/config.hpp"

void ServerBase::VideoAdsViewLog(const Text& provider, Callback callback) {
    send(Way::Batched, "VideoAdsViewLog",
         parameters({{"provider", provider}, {"distro", Config::DistributionPlatform()}}), std::move(callback));
}
void ServerBase::VideoAdsRevenuePaid(const Map& data, Callback callback) {
    send(Way::Batched, "VideoAdsRevenuePaid", data, std::move(callback));
}
