#pragma once

#include "net/commands/server_command.hpp"

// Advertisements that the player has watched, and what he gets for it.
namespace ServerBase {
void VideoAdsRevenuePaid(const Map& data, Callback callback = {});  // texts, as the network reports them
inline const Command<int32_t> VideoAdsWatched("VideoAdsWatched", {"placementId"}, Way::Lasting);

// Today's game never sends these.
void VideoAdsViewLog(const Text& provider, Callback callback = {});
inline const Command<int32_t> VideoAdsReward("VideoAdsReward", {"placementId"});
inline const Command<int32_t> VideoAdsPlayed("VideoAdsPlayed", {"placementId"});
}  // namespace ServerBase
