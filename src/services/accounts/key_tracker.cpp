/*
 * Gathers whatever is known at the moment of the call into one map and posts it as a single
 * batched command. A source that is not connected, or has no token yet, adds no key at all instead
 * of an empty one.
 */
#include "services/accounts/key_tracker.hpp"

#include "common/base/encodings.hpp"
#include "net/commands/server_command.hpp"
#include "services/accounts/authentications.hpp"
#include "services/ads/mediation_wrapper.hpp"
#include "services/notifications/notification_wrapper.hpp"

void PublishingEngineKeyTracker::send(Action callback) {
    Map keys;
    if (PublishingEngine::AuthenticationFacebook::Connected()) {
        const auto& facebook = PublishingEngine::Authenication::known(AuthenticationPlatform::Facebook);
        keys.set("fb_token", facebook.authKey);
        keys.set("fb_uid", facebook.userId);
    }
    // The token alone decides: without it the id is left out too.
    if (!NotificationWrapper::PushToken().empty()) {
        keys.set("android_notif_token", NotificationWrapper::PushToken());
        keys.set("android_notif_id", NotificationWrapper::PlayerId());
    }
    MediationWrapper* mediation = MediationWrapper::Singleton();
    if (mediation && mediation->State() == MediationWrapper::TamberLaneState::Connected)
        keys.set("tamberlane_id", mediation->TamberLaneUserId());

    ServerBase::send(ServerBase::Way::Batched, "PESaveKeys", {{"payload", Helpers::Base64Encode(Json::write(keys))}},
                     [callback](const ServerRequest&) {
                         // The default callback is empty, and calling an empty std::function would
                         // throw. The reply is not looked at, so the callback says nothing about
                         // success.
                         if (callback) callback();
                     });
}
