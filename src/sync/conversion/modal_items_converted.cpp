/*
 * Opens a conversion dialog from the prefab that the caller names, and brings both ways of filling
 * it together. The `init` that takes a reply reads the count and the charged items from it and
 * passes them to the other, virtual `init`.
 */
#include "sync/conversion/modal_items_converted.hpp"

#include "base/value/convert.hpp"
#include "common/rules/payouts.hpp"
#include "net/pipeline/keep_reply.hpp"

const ClassInfo ModalItemsConverted::info("ModalItemsConverted", &MonoModal::info, makes<ModalItemsConverted>());

void ModalItemsConverted::Make(Step<ModalItemsConverted> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalItemsConverted>(std::move(initialization), prefabKey);
}

void ModalItemsConverted::init(const TabulonMLPtr& payout, const TypeRowPtr& typeRow, Action callback,
                               const ServerRequest* req) {
    // Without a reply, one conversion is assumed and nothing counts as taken.
    if (!req) return init(typeRow, 1, TabulonML::Make(List()), payout, std::move(callback));
    _req = keepReply(*req);
    init(typeRow, Convert::integer32((*req)["items_converted"]).value_or(1),
         Helpers::ServerRequestPayout(*req, "items_charged"), payout, std::move(callback));
}

void ModalItemsConverted::init(const TypeRowPtr&, int32_t itemsConverted, const TabulonMLPtr&, const TabulonMLPtr&,
                               Action) {
    // The base keeps only the count; an override receives the group and the items as well.
    _itemsConverted = itemsConverted;
}
