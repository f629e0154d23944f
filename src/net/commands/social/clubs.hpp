#pragma once

#include "net/commands/server_command.hpp"

// Clubs, which the server calls alliances: joining and leading one, and the card on which its members play together.
namespace ServerBase {
// Sent when the player can pay for it, or could get what he lacks. If he declines, only `fail` is called.
void AlliancesCreate(const Text& name, int32_t joinRules, const Text& news, const Text& description, int32_t avatarId,
                     int32_t minLevel, Callback callback, bool checkAfford, Action fail = {});
inline const Command<Text> AlliancesSearch("AlliancesSearch", {"query"});
inline const Command<int32_t, Text> AlliancesJoin("AlliancesJoin", {"allianceId", "passcode"});
void AlliancesLeave(Callback onAfterProcess = {}, Callback onBeforeProcess = {});
inline const Command<> AlliancesSync("AlliancesSync", Way::InPassing);
inline const Command<> AlliancesSeenNews("AlliancesSeenNews", Way::InPassing);

// Invitations.
inline const Command<User> AlliancesInvite("AlliancesInvite", {"whoId"});
inline const Command<int32_t> AlliancesInviteAccept("AlliancesInviteAccept", {"messageId"});
inline const Command<int32_t> AlliancesInviteCancel("AlliancesInviteCancel", {"userid"});
inline const Command<> AlliancesGlobalInvite("AlliancesGlobalInvite");
inline const Command<int32_t> AlliancesGlobalInviteAccept("AlliancesGlobalInviteAccept", {"allianceId"});
inline const Command<int32_t> AlliancesInviteToggle("AlliancesInviteToggle", {"toggle"});
inline const Command<Text, int32_t> AlliancesRecruitUserSearch("AlliancesRecruitUserSearch", {"query", "results"});

// For those who lead it.
void AlliancesUpdateInfo(const std::optional<Text>& name, const std::optional<Text>& description,
                         const std::optional<Text>& descriptionPrivate, const std::optional<int32_t>& joinRules,
                         Callback callback = {});  // of which what is none stays
inline const Command<int32_t> AlliancesUpdateMinLevel("AlliancesUpdateMinLevel", {"minLevel"});
inline const Command<> AlliancesPasscodeReset("AlliancesPasscodeReset");
inline const Command<int32_t> AlliancesKick("AlliancesKick", {"userid"});
inline const Command<int32_t, int32_t> AlliancesSetRank("AlliancesSetRank", {"userid", "allianceRank"});

// What happens by itself.
inline const Command<std::vector<Text>> AlliancesKickAuto("AlliancesKickAuto", {"userIds"}, Way::InPassing);
inline const Command<> AlliancesFillMinRanks("AlliancesFillMinRanks", Way::InPassing);
inline const Command<> AlliancesTimedAutoPromote("AlliancesTimedAutoPromote", Way::InPassing);
inline const Command<> AlliancesIdleDemote("AlliancesIdleDemote", Way::InPassing);

// Today's game never sends these.
inline const Command<Text> AlliancesQuickView("AlliancesQuickView", {"allianceId"});
inline const Command<> AlliancesCheckUpdate("AlliancesCheckUpdate");
void AlliancesAvatarUpload(std::string data, Callback callback = {});
inline const Command<int32_t> AlliancesAvatarSet("AlliancesAvatarSet", {"allianceAvatarType"});
}  // namespace ServerBase

namespace Server {
inline const Command<> ClubUnlocked("ClubUnlocked");
inline const Command<> ClubLeaders("ClubLeaders", Way::InPassing);
inline const Command<Text> ClubQuickView("ClubQuickView", {"clubId"}, Way::InPassing);
inline const Command<bool> ClubCollection("ClubCollection", {"lobby"}, Way::AloneInPassing);
inline const Command<> ClubTradeIn("ClubTradeIn");
inline const Command<> ClubClearItems("ClubClearItems");
inline const Command<> ClubScrapItems("ClubScrapItems");
inline const Command<int32_t> ClubItemAsk("ClubItemAsk", {"itemId"});            // the regulars hear of it
inline const Command<int32_t> ClubPrizeClaim("ClubPrizeClaim", {"scheduleId"});  // of a week that is over

inline const Command<> ClubCardConfirm("ClubCardConfirm", Way::InPassing);
inline const Command<bool> ClubBallCall("ClubBallCall", {"autoCalled"});
inline const Command<int32_t> ClubBallBulkCallWithBet("ClubBallBulkCallWithBet", {"betAmount"});
inline const Command<> ClubCallBingo("ClubCallBingo");

// Today's game never sends these.
inline const Command<> ClubBallBulkCall("ClubBallBulkCall");
// The player may be asked first; and as with AlliancesCreate, he has to be able to pay for it.
void ClubShopBuy(int32_t clubShopType, Callback callback, bool confirm, bool checkAfford);
}  // namespace Server
