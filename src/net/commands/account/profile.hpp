#pragma once

#include "net/commands/server_command.hpp"

// What the player says about himself, his settings, and what he writes to those who help him. A "method" is 1 for what
// came from a linked social account, 2 for what he typed.
namespace ServerBase {
inline const Command<Text, Text> SettingPersonal("SettingPersonal", {"flag", "value"}, Way::InPassing);
// The same for what he switches himself, and may switch back at once.
inline const Command<Text, Text> SwitchPersonal("SwitchPersonal", {"flag", "value"}, Way::Sync, "SettingPersonal");
inline const Command<int32_t> ToastsSet("ToastsSet", {"auto"});

inline const Command<Text, int32_t> SetName("SetName", {"name", "method"});
inline const Command<Text, int32_t> SetImage("SetImage", {"url", "method"});
void AvatarUpload(std::string data, Callback callback = {});
void SetContactInfo(const Text& email, const Text& first_name, const Text& last_name, int32_t method,
                    Callback callback = {});

inline const Command<int32_t, int32_t> RatingStateUpdate("RatingStateUpdate", {"state", "rating"});
void SupportDeskTicketCreate(const Text& issueId, const Text& subject, const Text& message, const Text& replyEmail,
                             int32_t reportedId, Callback callback = {});

// Today's game never sends these.
inline const Command<Text, Text> SettingUser("SettingUser", {"flag", "value"});
inline const Command<Text> CheckNameValidity("CheckNameValidity", {"name"});
void SupportSendEmail(const Text& title, const Text& type, const Text& message, const Text& replyEmail,
                      Callback callback = {});
}  // namespace ServerBase

namespace Server {
inline const Command<Text> UserSetPreferredLobby("UserSetPreferredLobby", {"preferredLobby"});

// Today's game never sends these.
inline const Command<Text> SetEmail("SetEmail", {"email"});
}  // namespace Server
