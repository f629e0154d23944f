#include "framework/dialogs/refusal.hpp"

#include <algorithm>

#include "common/rules/feature_unlocks.hpp"
#include "common/rules/reply_codes.hpp"
#include "data/types/type_select.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "net/pipeline/server_request.hpp"

void explainRefusal(const ServerRequest& reply, std::initializer_list<Refusal> reasons, const char* otherwise,
                    const List& values) {
    const Refusal* known = std::ranges::find(reasons, reply.code(), &Refusal::code);
    if (reply.code() == ReplyCode::playerGone) otherwise = "player_gone";
    if (reply.code() == ReplyCode::settled) otherwise = "friend_settled";
    ModalMessage::Make(StringLocalized(known == reasons.end() ? otherwise : known->text, values));
}

bool opensLater(int32_t feature) {
    TypeRowPtr row = TypeSelect::Select("feature_unlocks", feature);
    if (!row || Helpers::IsFeatureUnlocked(feature)) return false;
    ModalMessage::Make(
        StringLocalized("feature_opens_at_level", {row->getString("name"), Helpers::getFeatureLevelReq(feature)}));
    return true;
}

const List* foundBy(const ServerRequest& reply) {
    if (!reply.wasSuccessful()) explainRefusal(reply);
    return reply.wasSuccessful() ? reply["results"].ifList() : nullptr;
}

void apologize() {
    ModalMessage::Make(StringLocalized("game_error"));
}

void apologizeForReward(const Action& then) {
    ModalMessage::Make(StringLocalized("mission_claim_fail"), [then](ModalMessage& message) {
        if (then) message.onClose.add(then);
    });
}
