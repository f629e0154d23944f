/*
 * Decides whether a gift may be sent by a fixed row of checks, where the first that fails gives
 * the answer: the kind of gift, its group, the cost, the recipient, the stock and last the limits.
 * The limits are worked out afresh from the player's own "gifting" rows, so there is no counter to
 * reset. Nearly all of it reads Game::Me(), which must be there.
 */
#include "common/rules/gift_rules.hpp"
#include "base/text/strings.hpp"
#include "common/base/conversions.hpp"

#include "common/game/session.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "net/pipeline/server_time.hpp"

namespace {
// A missing row gives an empty text, so callers can compare without a test of their own.
Text relationWith(User& other, const char* rowSet) {
    TabulonRowPtr row = (*Game::Me())[rowSet]->get(other.id());
    return row ? row->getString("state") : Text();
}

bool isApart(User& other) {
    Text state = relationWith(other, "friends");
    return state == "Blocked" || state == "Blockee" || !relationWith(other, "blocked").empty();
}

int32_t clubOf(User& user) {
    // A negative id becomes 0, so callers need to test only 0 for "no club".
    return std::max(0, user.getInt("alliance"));
}

bool mayHave(User& recipient, const Text& typesRule, const Text& groupsRule) {
    User& me = *Game::Me();
    int32_t mine = clubOf(me), theirs = clubOf(recipient);
    // "GroupDefault" hands the decision to the group's rule. Members of clubs 5 and 7 are refused,
    // while 5 and 0 pass, for only two different clubs clash.
    if (typesRule == "Alliance" || (typesRule == "GroupDefault" && groupsRule == "Alliance"))
        if (mine != 0 && theirs != 0 && mine != theirs) return false;
    // Either rule is enough here, so a kind with "Alliance" in a group with "AllianceFriends" has
    // to pass both tests.
    if (typesRule == "AllianceFriends" || groupsRule == "AllianceFriends")
        if (!GiftRules::areClose(recipient)) return false;
    return &me != &recipient && recipient.getInt("account_deleted") != 1;
}
}  // namespace

bool GiftRules::areClose(User& other) {
    int32_t mine = clubOf(*Game::Me());
    // Two players without a club both have 0, which must not make them club-mates.
    return (mine != 0 && mine == clubOf(other)) || relationWith(other, "friends") == "Friend";
}

bool GiftRules::canUse(User& other, int32_t group) {
    return group != keepsakes || clubOf(other) != 0;
}

GiftRules::Answer GiftRules::ask(int32_t giftingType, User& recipient, int32_t amount, int64_t week) {
    TypeRowPtr type = TypeSelect::Select("gifting", giftingType);
    if (!type) return UnknownType;
    if (type->getInt("active") != 1) return TypeInactive;
    if (type->getString("storage_method") != "Amount") return StoredOtherwise;
    if (!type->getZML("req_ml")->canAfford()) return NotYet;
    TabulonMLPtr cost = type->getZML("send_cost");
    // In "Unit" mode the cost is for one piece: 3 for each of 4 pieces is checked as 12. It has to
    // be multiplied before `canAfford` is asked below.
    if (type->getString("send_cost_mode") == "Unit") cost->multiplyBy(static_cast<float>(amount));
    TypeRowPtr group = TypeSelect::Select("gifting_groups", type->getInt("group"));
    if (!group) return UnknownGroup;
    if (group->getInt("active") != 1) return GroupInactive;
    if (!cost->canAfford()) return TooExpensive;
    if (isApart(recipient)) return Blocked;
    if (!mayHave(recipient, type->getString("recipient_rules"), group->getString("recipient_rules"))) return NotForThem;
    if (!canUse(recipient, group->id())) return NotForThem;

    TabulonRowPtr stock = stockOf(*type, week);
    // No row counts as a stock of 0. The kind's own row names the column that holds the amount.
    if ((stock ? stock->getInt(type->getString("amount_col")) : 0) < amount) return TooFew;
    std::vector<TabulonRowPtr> sent = sentLately(*group);
    // With a maximum of 5 and 3 rows sent, 2 more fit and 3 do not. This limit is checked before
    // the recipient's, so when both are full the answer is GroupLimit.
    if (!hasRoom(group->getInt("max"), sent.size(), amount)) return GroupLimit;
    auto toThem = static_cast<size_t>(countTo(sent, recipient));
    return hasRoom(group->getInt("max_per_user"), toThem, amount) ? Allowed : RecipientLimit;
}

TabulonRowPtr GiftRules::stockOf(const TypeRow& giftingType, int64_t week) {
    Text rowSet = giftingType.getString("row_set");
    TabulonRowSet* held = Game::Me()->getRowSet(rowSet);
    if (!held) return nullptr;
    // The key begins with the item; a keepsake's goes on with its week.
    int32_t item = Helpers::ToInt32(Value(Strings::split(giftingType.getString("row_key").view(), "|")[0]));
    // Of a key such as "12|7" only the 12 is used; the week comes from the caller and matters for
    // this one row set.
    return rowSet == "club_collection_items" ? held->get(item, week) : held->get(item);
}

TypeRowPtr GiftRules::typeOf(std::string_view table, int32_t item, int32_t group) {
    for (TypeRow& type : TypeSelect::Select("gifting"))
        if (type.getInt("type_id") == item && type.getInt("group") == group && type.getString("type_table") == table)
            return type.shared();
    return nullptr;
}

std::vector<TabulonRowPtr> GiftRules::sentLately(const TypeRow& group) {
    std::vector<TabulonRowPtr> sent;
    // With a cooldown of 100 at time 1000, a gift sent at 901 still counts and one sent at 900 no
    // longer does.
    for (TabulonRow& gift : (*Game::Me())["gifting"])
        if (gift.getInt("group") == group.id() &&
            gift.getLong("send_time") > ServerTime::Now() - group.getInt("cooldown"))
            sent.push_back(gift.shared_from_this());
    // The first in the list is thus the next to stop counting; gifts with equal times keep the
    // order of their rows.
    std::ranges::stable_sort(sent, {}, [](const TabulonRowPtr& gift) { return gift->getLong("send_time"); });
    return sent;
}

// Applies no cooldown or group itself, so the list should come from `sentLately`.
int32_t GiftRules::countTo(const std::vector<TabulonRowPtr>& sent, User& recipient) {
    return static_cast<int32_t>(std::ranges::count(
        sent, recipient.id(), [](const TabulonRowPtr& gift) { return gift->getString("recipient"); }));
}
