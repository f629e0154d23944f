#include "net/commands/social/messages.hpp"

#include "base/text/strings.hpp"

void ServerBase::MessagesSync(Callback callback, int32_t afterTime, bool sendProfiles) {
    send(Way::InPassing, "MessagesSync", parameters({{"afterTime", afterTime}, {"sendProfiles", sendProfiles}}),
         std::move(callback));
}
void ServerBase::MessagesRead(int32_t folderId, Callback callback, const Text& senderId) {
    send(Way::InPassing, "MessagesRead", parameters({{"folderId", folderId}, {"senderId", senderId}}),
         std::move(callback));
}

void ServerBase::MessagesOpenAttachment(int32_t messageId, Callback onBeforeProcess, Callback onAfterProcess,
                                        const Map& additionalParameters) {
    Map data = messageId == -1 ? additionalParameters : parameters({{"messageId", messageId}}, additionalParameters);
    syncRequest("MessagesOpenAttachment", data, std::move(onAfterProcess), std::move(onBeforeProcess));
}
void ServerBase::MessagesOpenAttachment(int32_t messageId, Callback onAfterProcess, const Map& additionalParameters) {
    MessagesOpenAttachment(messageId, {}, std::move(onAfterProcess), additionalParameters);
}
void ServerBase::MessagesOpenAttachment(Callback onBeforeProcess, Callback onAfterProcess,
                                        const Map& additionalParameters) {
    MessagesOpenAttachment(-1, std::move(onBeforeProcess), std::move(onAfterProcess), additionalParameters);
}
void ServerBase::MessagesOpenAttachment(Callback onAfterProcess, const Map& additionalParameters) {
    MessagesOpenAttachment(-1, {}, std::move(onAfterProcess), additionalParameters);
}

void ServerBase::FacebookGiftsSent(const std::vector<Text>& who, Callback callback) {
    syncRequest("FacebookGiftsSent", parameters({{"who", Strings::join(who, ",")}}), std::move(callback));
}

void ServerBase::GiftingSendAmount(int32_t giftingType, int32_t recipient, int32_t amount, Callback callback,
                                   const Text& rowKey) {
    Map data = parameters({{"giftingType", giftingType}, {"recipient", recipient}, {"amount", amount}});
    if (!rowKey.empty()) data.set("rowKey", rowKey);
    syncRequest("GiftingSendAmount", data, std::move(callback));
}

void ServerBase::TelegramSend(int32_t telegramType, int32_t telegramCardType, const std::vector<User*>& who,
                              const Text& message, Callback callback) {
    List ids;
    for (const User* player : who) ids.add(toParameter(*player));
    syncRequest("TelegramSend",
                parameters({{"telegramType", telegramType},
                            {"telegramCardType", telegramCardType},
                            {"who", ids},
                            {"message", message}}),
                std::move(callback));
}

void Server::GiftingMultiSendAmount(int32_t recipientId, const Map& giftInfo, int32_t group, Callback callback) {
    syncRequest("GiftingMultiSendAmount",
                parameters({{"recipient", recipientId}, {"group", group}, {"giftingData", giftInfo}}),
                std::move(callback));
}
