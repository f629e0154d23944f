#include "net/commands/social/friends.hpp"

#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "engine/platform/profile.hpp"
#include "net/commands/command_link.hpp"

void ServerBase::GetPlayerCard(const Text& userId, int32_t isFacebook, Callback callback, bool preloadImage) {
    auto received = [preloadImage, callback = std::move(callback)](const ServerRequest& reply) {
        if (preloadImage && !reply["userid"].none()) {
            auto* player = TabulonAuthorityServer::Singleton().get<User>(Convert::text(reply["userid"]));
            if (player) CommandLink::current().preloadPicture(*player);
        }
        if (callback) callback(reply);
    };
    send(Way::InPassing, "GetPlayerCard", parameters({{"userId", userId}, {"isFacebook", isFacebook}}), received);
}

void ServerBase::ReferralsAttribution(const std::optional<Text>& referredUserId, Callback callback) {
    const PlatformProfile& device = PlatformProfile::current();
    Map data;
    if (referredUserId) data.set("userid", *referredUserId);
    syncRequest("ReferralsAttribution",
                parameters({{"model", device.model},
                            {"name", device.deviceName},
                            {"type", device.deviceType},
                            {"os", device.systemText}},
                           data),
                std::move(callback));
}
