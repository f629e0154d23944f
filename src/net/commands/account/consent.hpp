#pragma once

#include "net/commands/server_command.hpp"

// What the player allows: terms, analytics and advertisements, notifications and mails.
namespace ServerBase {
inline const Command<> TermsAccept("TermsAccept");
inline const Command<> TermsOptOut("TermsOptOut");
inline const Command<> DeleteAccount("DeleteAccount");
inline const Command<bool> AnalyticsPermission("AnalyticsPermission", {"optedOut"});
inline const Command<bool> VideoAdsPermission("VideoAdsPermission", {"optedOut"});

inline const Command<int32_t> NotifOptStatus("NotifOptStatus", {"optStatus"});
// True is on, although the server's name for it says the contrary.
inline const Command<bool> NotifToggle("NotifToggle", {"disable"}, Way::Batched);
void IOSNotifBonus(Callback onAfterProcess = {}, Callback onBeforeProcess = {});
inline const Command<> IOSNotifViewed("IOSNotifViewed", Way::InPassing);

inline const Command<> OptInEmail("OptInEmail");

// Today's game never sends these.
inline const Command<> TermsPrompted("TermsPrompted");
void NotifSchedule(int32_t notifTypeId, int32_t sendTime, const std::optional<Map>& notifParams,
                   Callback callback = {});
inline const Command<Text> NotifUnschedule("NotifUnschedule", {"notifId"}, Way::AtOnce);
inline const Command<Text> OptInConfirmation("OptInConfirmation", {"email"});
inline const Command<> OptInReward("OptInReward");
inline const Command<Text> EmailGameLink("EmailGameLink", {"email"});
}  // namespace ServerBase
