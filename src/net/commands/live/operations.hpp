#pragma once

#include "data/types/type_row.hpp"
#include "net/commands/server_command.hpp"

// What scheduled operations tell the server: that one begins for this player, how far he is in it, and what he has
// seen. "contentId" and "schedulerId" are both the operation's id.
namespace Server {
// It begins anew.
inline const Command<int32_t, int32_t> LiveOpsSetupShop("LiveOpsSetupShop", {"shopId", "contentId"}, Way::InPassing);
inline const Command<int32_t, int32_t, int32_t> LiveOpsBingoPass("LiveOpsBingoPass",
                                                                 {"bingoPassId", "startTime", "schedulerId"},
                                                                 Way::InPassing);
inline const Command<int32_t, int32_t, int32_t, bool> LiveOpsResetMilestone("LiveOpsResetMilestone",
                                                                            {"rewardMilestoneId", "startTime",
                                                                             "schedulerId", "isEvent"});
inline const Command<int32_t, int32_t, TypeRow> LiveOpsResetProgressCrafting("LiveOpsResetProgressCrafting",
                                                                             {"schedulerId", "loProgCraftingId",
                                                                              "itemConversionGroup"});
inline const Command<int32_t, TypeRow, Map> LiveOpsProgressCraftingEnd("LiveOpsProgressCraftingEnd",
                                                                       {"schedulerId", "itemConversionGroup",
                                                                        "payoutInfo"});
inline const Command<> EventSeasonsPassRollover("EventSeasonsPassRollover");

// He plays it.
inline const Command<bool> LiveOpsVovudiVevovCraftAllToggle("LiveOpsVovudiVevovCraftAllToggle", {"craftAllToggleVV"});
inline const Command<int32_t> LaunchModalRewardClaim("LaunchModalRewardClaim", {"rewardId"});

// He has seen something.
void LiveOpsEducationSeen(int32_t schedulerId, int32_t educationId, Callback callback = {});
inline const Command<int32_t> LiveOpsPremiumEducationSeen("LiveOpsPremiumEducationSeen", {"premiumMilestoneId"});

// What calls him back when he stays away.
inline const Command<Text, Text, Text, Text> LiveOpsUpdateInactiveNotif("LiveOpsUpdateInactiveNotif",
                                                                        {"notifId", "interval", "req", "endTime"},
                                                                        Way::InPassing);

// Today's game never sends these.
inline const Command<int32_t, int32_t> LiveOpsResetCrafting("LiveOpsResetCrafting", {"loCraftingId", "schedulerId"});
inline const Command<int32_t, int32_t> LiveOpsLoginRewardsReset("LiveOpsLoginRewardsReset",
                                                                {"loLoginRewardId", "schedulerId"});
void LiveOpsResetBingoPassSpecialMission(int32_t contentId, int32_t missionId, Callback callback = {});
inline const Command<int32_t, int32_t> LiveOpsPunchBoardSlot("LiveOpsPunchBoardSlot", {"punchSlotId", "schedulerId"});
inline const Command<int32_t> LiveOpsBulkPunchBoard("LiveOpsBulkPunchBoard", {"schedulerId"});
inline const Command<int32_t> LiveOpsResetPunches("LiveOpsResetPunches", {"schedulerId"});
inline const Command<int32_t, int32_t, int32_t> LiveOpsUpdateChampionRecord("LiveOpsUpdateChampionRecord",
                                                                            {"contentId", "playerScore",
                                                                             "championScore"});
inline const Command<int32_t, int32_t> LiveOpsPlatinumPresent("LiveOpsPlatinumPresent", {"contentId", "appointmentId"});
inline const Command<Text> RewardServiceActivate("RewardServiceActivate", {"rewardId"});
inline const Command<> RewardServiceExpire("RewardServiceExpire");
inline const Command<> LiveOpsUnlocked("LiveOpsUnlocked");
inline const Command<int32_t> LiveOpsTutorialSeen("LiveOpsTutorialSeen", {"schedulerId"});
inline const Command<int32_t, int32_t> EventSeen("EventSeen", {"eventJoinId", "educationId"});
void LiveOpsUpdateTabSeen(int32_t contentId, int32_t championId, int32_t tabId, Callback callback = {});
inline const Command<int32_t, int32_t> LiveOpsPromptPremiumGame("LiveOpsPromptPremiumGame",
                                                                {"contentId", "promptCooldown"});
inline const Command<int32_t, int32_t> LiveOpsPrompt("LiveOpsPrompt", {"contentId", "reset"});
inline const Command<int32_t> LiveOpsInactiveNotif("LiveOpsInactiveNotif", {"contentId"});
}  // namespace Server
