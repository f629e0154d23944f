#include "server/commands/inventory/conversions.hpp"

#include "base/value/contents.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/postgame/supplies.hpp"

namespace {
bool inForce(const TypeRow& row) {
    return row.getInt("active") >= 1 && row.getZML("req_ml")->canAfford();
}

void runGroup(CommandCall& call) {
    TypeRowPtr group = call.needRow("item_conversion_groups", "conversionGroupId");
    call.need(group->getInt("client_trigger") == 1 && convertItems(call, group->id()));
}

const Command runGroupCommand("ItemConversionsRunGroup", runGroup);

const Hearing<Paid> convertWhatWasPaid([](CommandCall& call, const Paid&) {
    if (call.number("item_conversions_auto") != 1) return;
    for (TypeRow& group : TypeSelect::Select("item_conversion_groups"))
        if (group.getBool("automatic")) convertItems(call, group.id());
});
}  // namespace

bool convertItems(CommandCall& call, int32_t groupId) {
    constexpr int32_t mostAtOnce = 100'000;
    TypeRowPtr group = TypeSelect::Select("item_conversion_groups", groupId);
    Map results = mapIn(call.reply["item_conversions"]);
    if (!group || results.has(group->idText()) || !inForce(*group)) return false;

    TabulonMLPtr charged = TabulonML::Make(List()), acquired = TabulonML::Make(List());
    int32_t converted = 0;
    for (TypeRow& conversion : TypeSelect::Select("item_conversions")) {
        if (conversion.getInt("group") != groupId || !inForce(conversion)) continue;
        TabulonMLPtr cost = conversion.getZML("cost"), payout = conversion.getZML("payout");
        const int32_t before = converted;
        for (; converted < mostAtOnce && cost->target() > 0 && cost->canAfford(); ++converted) {
            cost->charge();
            charged->merge(cost);
            acquired->merge(payout);
        }
        if (int32_t supplies = conversion.getInt("supplies"))
            acquired->merge(TabulonML::Make(drawSupplies(call, supplies, converted - before)));
    }
    if (converted == 0) return false;
    announce(call, Converted{groupId, converted});
    results.set(group->idText(), Map{{"items_converted", converted},
                                     {"items_charged", charged->asArray()},
                                     {"items_acquired", acquired->asArray()}});
    call.reply.set("item_conversions", results);
    call.pay(acquired->asArray());
    return true;
}
