#pragma once

#include "net/commands/server_command.hpp"

// Other players: friends, those to be found or kept away, and those who came by a recommendation.
namespace ServerBase {
inline const Command<> FriendsListSync("FriendsListSync", Way::InPassing);
inline const Command<Text> FriendsListAsk("FriendsListAsk", {"userId"});
inline const Command<Text, int32_t> FriendsListReply("FriendsListReply", {"userId", "acceptValue"});
inline const Command<Text> FriendsListCancelRequest("FriendsListCancelRequest", {"userId"});
inline const Command<Text> FriendsListUnfriend("FriendsListUnfriend", {"userId"});
inline const Command<Text> FriendsListBlock("FriendsListBlock", {"userId"}, Way::Sync, "FriendsListBlock2");
inline const Command<Text> FriendsListUnblock("FriendsListUnblock", {"userId"}, Way::Sync, "FriendsListUnblock2");

inline const Command<Text, int32_t> UserSearch("UserSearch", {"query", "results"});
inline const Command<Text, Text, Text> UserReport("UserReport", {"otherUser", "gameName", "messageReason"});
void GetPlayerCard(const Text& userId, int32_t isFacebook, Callback callback, bool preloadImage);

inline const Command<> ReferralsCreateLink("ReferralsCreateLink");
inline const Command<> ReferralsNames("ReferralsNames");
void ReferralsAttribution(const std::optional<Text>& referredUserId, Callback callback = {});
inline const Command<int32_t> ReferralsRewardReached("ReferralsRewardReached", {"referralRewardType"});
inline const Command<int32_t, int32_t> ReferralsRewardClaim("ReferralsRewardClaim",
                                                            {"referredUserId", "referralRewardType"});
inline const Command<> AttributionReferralCheck("AttributionReferralCheck");

// Today's game never sends these.
inline const Command<> ReferralScan("ReferralScan");
inline const Command<int32_t> ReferralSet("ReferralSet", {"who"});
}  // namespace ServerBase
