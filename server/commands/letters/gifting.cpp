// What players give each other: it leaves the one's stock at once, and waits for the other in a letter.
#include "base/value/convert.hpp"
#include "common/rules/gift_rules.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/clubs/club_week.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/letters/letters.hpp"
#include "server/commands/missions/deeds.hpp"
#include "server/definitions/short_rule.hpp"

namespace {
// Both commands below come here once for each kind. The rules are asked and the cost is charged
// before any stock moves. The recipient's own stock is not touched: he gets a letter with a payout
// in it.
void give(CommandCall& call, User& recipient, const TypeRow& type, int32_t amount) {
    ClubWeek week = ClubWeek::now(call);
    call.need(amount > 0);
    int32_t answer = GiftRules::ask(type.id(), recipient, amount, week.id);
    call.need(answer == GiftRules::Allowed, answer);
    bool byUnit = type.getString("send_cost_mode") == "Unit";
    // With "Unit", giving 3 charges "send_cost" three times; otherwise it is charged once,
    // whatever the amount.
    for (int32_t i = 0; i < (byUnit ? amount : 1); ++i) call.need(call.charge(type.getRaw("send_cost")));

    Text column = type.getString("amount_col");
    TabulonRowPtr stock = GiftRules::stockOf(type, week.id);
    stock->set(column, stock->getInt(column) - amount);
    TabulonRowSet& given = *call.me()["gifting"];
    for (int32_t i = 0; i < amount; ++i) {
        // Each single thing has its own row: after a "last_gift" of 7, three gifts become 8, 9 and
        // 10. The counter stands apart from the rows because forgetGifts deletes old ones, and a
        // number taken from those left could come twice.
        int64_t id = call.me().personal()->getLong("last_gift") + 1;
        call.me().personal()->set("last_gift", id);
        TabulonRowPtr gift = given.getOrCreate(id);
        gift->set("type", type.id());
        gift->set("group", type.getInt("group"));
        gift->set("send_time", call.now);
        gift->set("recipient", Convert::needInteger(recipient.id()));
    }
    Letter letter{.sender = call.player(), .text = Letter::aroundGift};
    // For a row set "power_ups", key 1, column "amount" and 2 gifts this reads "power_ups/1.amount
    // += 2".
    letter.gift = *ShortRule::read(type.getString("row_set").string() + "/" + stock->rowKey().string() + "." +
                                   column.string() + " += " + std::to_string(amount));
    if (type.getInt("group") == GiftRules::keepsakes) letter.until = week.end;  // nobody collects them any longer
    sendLetter(call, recipient, letter);
    announce(call, GiftsGiven{amount});
    countDeed(call, "send_gifts", amount);
    countDeed(call, type.getInt("group") == GiftRules::keepsakes ? "give_keepsakes" : "gift_supplies", amount);
}

void giveOneKind(CommandCall& call) {
    User& recipient = call.needPlayer("recipient");
    TypeRowPtr type = call.needRow("gifting", "giftingType");
    // Clamped before the cast, so that a huge number cannot wrap round. A negative one becomes 0,
    // which give refuses.
    give(call, recipient, *type, static_cast<int32_t>(std::clamp<int64_t>(call.number("amount"), 0, INT32_MAX)));
}

void giveSeveralKinds(CommandCall& call) {
    User& recipient = call.needPlayer("recipient");
    Value wanted = call.json("giftingData");
    call.need(wanted.ifMap() && !wanted.ifMap()->empty() && call.number("group") == GiftRules::keepsakes);
    // Each item is a gift of its own, with its own cost and letter. An amount that is no number
    // counts as 0 and is refused in give.
    for (auto& [item, amount] : *wanted.ifMap()) {
        TypeRowPtr type = GiftRules::typeOf("club_collection_items", Convert::integer32(Value(item)).value_or(0),
                                            GiftRules::keepsakes);
        call.need(type != nullptr);
        give(call, recipient, *type, Convert::integer32(amount).value_or(0));
    }
}

const Command giftingCommands[] = {{"GiftingSendAmount", giveOneKind}, {"GiftingMultiSendAmount", giveSeveralKinds}};
}  // namespace
