#pragma once

#include "base/value/convert.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/decorating/tree/crafting_node.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/pipeline/server_request.hpp"

// For a reply whose payout `presenter` flies to the counters. When its dialog has gone by then, or is on its way out,
// another one shows what has come.
inline ServerRequest::Callback payingReply(const Component* presenter, TabulonMLPtr payout,
                                           ServerRequest::Callback present) {
    return [presenter = Ref(presenter), payout, present](const ServerRequest& reply) {
        if (presenter && !presenter->object().getAbove<MonoModal>()->closing()) return present(reply);
        if (!reply.wasSuccessful()) return;
        payout->multiplyBy(static_cast<float>(Convert::integer32(reply["numCrafted"]).value_or(1)));
        ModalItemsReceived::Make(payout, {.autoClaim = true});
    };
}

// What he has ordered just before may have taken the supplies.
inline void explainNothingMade(const ServerRequest& reply, const CraftingNode& recipe) {
    explainRefusal(reply, {}, recipe.cost()->canAfford() ? "game_error" : "decor_missing_supplies");
}
