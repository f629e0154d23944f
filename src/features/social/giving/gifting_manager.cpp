#include "features/social/giving/gifting_manager.hpp"

#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "common/localization/string_localized.hpp"
#include "common/rules/reply_codes.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/social/peer/p2p_listener.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "net/commands/social/messages.hpp"

int64_t GiftingManager::Week() {
    constexpr int32_t clubCollections = 5;
    LiveOperation* running = LiveOps::FindItemByThread(clubCollections);
    return running ? running->id() : 0;
}

void GiftingManager::GiftingSendAmount(int32_t giftingTypeId, User& recipient, int32_t amount, Refused refused,
                                       ServerRequest::Callback callback) {
    GiftRules::Answer answer = GiftRules::ask(giftingTypeId, recipient, amount, Week());
    if (answer == GiftRules::TooFew) {
        TypeRowPtr type = TypeSelect::Select("gifting", giftingTypeId);
        TabulonRowPtr stock = GiftRules::stockOf(*type, Week());
        Log::error("You have " + std::to_string(stock ? stock->getInt(type->getString("amount_col")) : 0) + " items");
    }
    if (answer != GiftRules::Allowed) return refused ? refused(answer) : void();
    auto answered = [to = recipient.id(), tell = std::move(callback)](const ServerRequest& reply) {
        if (reply.wasSuccessful()) P2PListener::Tell(to, P2PListener::Gift);
        tell(reply);
    };
    ServerBase::GiftingSendAmount(giftingTypeId, Convert::needInteger32(recipient.id()), amount, answered);
}

bool GiftingManager::MayGive(const TypeRow& giftingType, User& recipient) {
    GiftRules::Answer answer = GiftRules::ask(giftingType.id(), recipient, 1, Week());
    if (answer == GiftRules::Allowed) return true;
    Explain(answer, *TypeSelect::Select("gifting_groups", giftingType.getInt("group")));
    return false;
}

void GiftingManager::Explain(int32_t code, const TypeRow& group) {
    Log::message("Gift Error: " + std::to_string(code));
    if (code == GiftRules::GroupLimit) {
        int32_t max = group.getInt("max"), left = max - static_cast<int32_t>(GiftRules::sentLately(group).size());
        return ModalMessage::Make(left > 0 ? StringLocalized("gift_few_left", {left})
                                           : StringLocalized("modal_collection_quick_send_limit_reached", {max}));
    }
    bool notClose = code == GiftRules::NotForThem || code == GiftRules::Blocked;
    const char* why = code == ReplyCode::playerGone       ? "player_gone"
                      : code == GiftRules::RecipientLimit ? "modal_collection_quick_send_max_recipient"
                      : notClose                          ? "gift_friends_only"
                                                          : "modal_collection_quick_send_gifting_error_message";
    ModalMessage::Make(StringLocalized(why));
}
