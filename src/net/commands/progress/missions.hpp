#pragma once

#include "net/commands/server_command.hpp"

// Missions, achievements and everything that is paid out for coming back and going on.
namespace ServerBase {
inline const Command<> MissionsSync("MissionsSync", Way::InPassing);
inline const Command<> MissionCleanUp("MissionCleanUp", Way::Sync, "MissionsCleanUp");
void MissionsClaim(int32_t missionType, Callback callback = {}, const Map& additionalParameters = {});
void MissionsDevSetProgressFull(int32_t missionType, Callback callback = {});  // only for developers

inline const Command<int32_t> AchievementsToasted("AchievementsToasted", {"typeId"}, Way::InPassing);
void AchievementsClaim(int32_t achievementId, Callback callback = {});  // the device's game network hears of it, too

void LoginRewardsGroupClaim2(int32_t rowId, Callback afterProcess = {}, Callback beforeProcess = {},
                             const Map& additionalParameters = {});
inline const Command<> LoginRewardsGroupSync("LoginRewardsGroupSync", Way::InPassing);

inline const Command<> PlayerMilestone("PlayerMilestone", Way::InPassing);
void RewardMilestonesClaim(const std::vector<int32_t>& rewardMilestoneTypes, int32_t target, Callback callback = {},
                           const Map& additionalParameters = {});
void SeasonRewardsClaim(Callback callback);  // all that was left unclaimed as a season ended
inline const Command<int32_t, int32_t> PayoutsMilestonesClaim("PayoutsMilestonesClaim",
                                                              {"payoutMilestonesId", "claimTarget"});
inline const Command<int32_t> PayoutsTimedClaim("PayoutsTimedClaim", {"payoutTimedId"});

// Today's game never sends these.
inline const Command<int32_t, int32_t> MissionsUnlock("MissionsUnlock", {"missionId", "startTime"});
void MissionExchange(int32_t missionId, Callback callback = {}, const Map& additionalParameters = {});
inline const Command<> DailyLoginBonusClaim("DailyLoginBonusClaim");
}  // namespace ServerBase

namespace Server {
inline const Command<int32_t, int32_t> ToastsSeen("ToastsSeen", {"toastType", "toastId"}, Way::InPassing);

inline const Command<int32_t> ProgressionFlagIntroSeen("ProgressionFlagIntroSeen", {"recipeId"});
inline const Command<int32_t> ProgressionFlagCleanseSeen("ProgressionFlagCleanseSeen", {"recipeId"});
inline const Command<> ProgressionLaunchRewards("ProgressionLaunchRewards");

// Today's game never sends these.
void MissionToastSeen(int32_t missionType, Callback callback = {}, const Map& additionalParameters = {});
}  // namespace Server
