#pragma once

#include "net/commands/server_command.hpp"

// What players send each other: messages, gifts and telegrams.
namespace ServerBase {
void MessagesSync(Callback callback, int32_t afterTime, bool sendProfiles);
void MessagesRead(int32_t folderId, Callback callback, const Text& senderId);
inline const Command<int32_t> MessagesDelete("MessagesDelete", {"messageId"});
inline const Command<Text, Text, int32_t> MessagesCompose("MessagesCompose", {"userId", "message", "replyTo"});
inline const Command<int32_t, Text, Text> MessageReport("MessageReport", {"messageId", "gameName", "messageReason"});
inline const Command<int32_t, int32_t> MessageSetSenderRules("MessageSetSenderRules",
                                                             {"messageFolderId", "newSenderRules"}, Way::Sync,
                                                             "MessagesSetSenderRules");
// One message's attachment; without an id, or with -1, all of them.
void MessagesOpenAttachment(int32_t messageId, Callback onBeforeProcess, Callback onAfterProcess,
                            const Map& additionalParameters = {});
void MessagesOpenAttachment(int32_t messageId, Callback onAfterProcess = {}, const Map& additionalParameters = {});
void MessagesOpenAttachment(Callback onBeforeProcess, Callback onAfterProcess, const Map& additionalParameters = {});
void MessagesOpenAttachment(Callback onAfterProcess = {}, const Map& additionalParameters = {});

inline const Command<> FacebookGiftsSync("FacebookGiftsSync", Way::InPassing);
inline const Command<> FacebookGiftsExclude("FacebookGiftsExclude", Way::InPassing, "FacebookGiftsSync");
void FacebookGiftsSent(const std::vector<Text>& who, Callback callback = {});
inline const Command<Text> FacebookGiftsAccept("FacebookGiftsAccept", {"requestId"}, Way::Alone);
void GiftingSendAmount(int32_t giftingType, int32_t recipient, int32_t amount, Callback callback = {},
                       const Text& rowKey = {});

// Today's game never sends these.
inline const Command<int32_t, int32_t, std::vector<Text>> GiftingSendRow("GiftingSendRow",
                                                                         {"giftingType", "recipient", "rowKeys"});
void TelegramSend(int32_t telegramType, int32_t telegramCardType, const std::vector<User*>& who, const Text& message,
                  Callback callback = {});
inline const Command<int32_t> TelegramOpen("TelegramOpen", {"telegramId"});
inline const Command<int32_t> TelegramGiveaway("TelegramGiveaway", {"telegramId"});
inline const Command<int32_t> TelegramFreebie("TelegramFreebie", {"freebieType"});
}  // namespace ServerBase

namespace Server {
void GiftingMultiSendAmount(int32_t recipientId, const Map& giftInfo, int32_t group, Callback callback = {});
}
