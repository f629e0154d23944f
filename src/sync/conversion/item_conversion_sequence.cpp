/*
 * Turns conversion results into a queue of displays and shows them one by one. The constructors
 * fill the queue and raise `sequenceStart`, and `run` takes the first display and hands the rest
 * on to its continuation. When the queue is empty, the caller's action is called and then
 * `sequenceComplete` is raised.
 */
#include "sync/conversion/item_conversion_sequence.hpp"

#include "base/value/convert.hpp"
#include "common/rules/payouts.hpp"
#include "data/types/type_select.hpp"
#include "framework/screens/context.hpp"
#include "net/pipeline/server_request.hpp"
#include "sync/conversion/item_conversion_sync.hpp"

void ItemConversionDisplay::run(Action doNext) const {
    // On a screen without an ItemConversionSync nothing is shown, but the sequence still goes on.
    if (!Context::Get<ItemConversionSync>()) return doNext();
    ItemConversionSync::displayConversionResult(*this, std::move(doNext));
}

ItemConversionSequence::ItemConversionSequence(const Map& results, CanvasManager::Layer layer,
                                               const OnConvert& actionOnConvert) {
    (*sequenceStart)();
    for (auto& [group, result] : results) add(group, result, layer, actionOnConvert);
}

// A reply holds its results by group, or is the one result itself.
ItemConversionSequence::ItemConversionSequence(const ServerRequest& reply, CanvasManager::Layer layer,
                                               const OnConvert& actionOnConvert)
    : ItemConversionSequence(RequestContainsConversions(reply) ? *reply["item_conversions"].ifMap() : Map(), layer,
                             actionOnConvert) {
    // The single result is the reply's own body, with its group id beside the items.
    if (reply["item_conversions"].none() && !reply["items_acquired"].none())
        add(reply["conversionGroupId"], reply.parsed(), layer, actionOnConvert);
}

bool ItemConversionSequence::RequestContainsConversions(const ServerRequest& reply) {
    const Map* results = reply["item_conversions"].ifMap();
    return results && !results->empty();
}

void ItemConversionSequence::add(const Value& groupId, const Value& result, CanvasManager::Layer layer,
                                 const OnConvert& actionOnConvert) {
    if (!result.ifMap()) return;
    auto things = [&](std::string_view key) {
        TabulonMLPtr read = Helpers::GetZML(result[key]);
        // Things that cannot be read become an empty list, because `displayConversionResult`
        // dereferences the pointer without a test.
        return read ? read : TabulonML::Make(List());
    };
    _displays.push_back({Convert::integer32(result["items_converted"]).value_or(0), things("items_charged"),
                         things("items_acquired"),
                         TypeSelect::Select("item_conversion_groups", Convert::integer32(groupId).value_or(0)), layer});
    // Called while the sequence is being built, so before any dialog is shown.
    if (actionOnConvert) actionOnConvert(*result.ifMap());
}

void ItemConversionSequence::setOrigin(Object* origin) {
    for (ItemConversionDisplay& display : _displays) display.setOrigin(origin);
}

void ItemConversionSequence::run(Action conversionsComplete) {
    if (_displays.empty()) {
        if (conversionsComplete) conversionsComplete();
        return (*sequenceComplete)();
    }
    ItemConversionDisplay first = std::move(_displays.front());
    _displays.pop_front();
    // The rest of the queue moves into the continuation, which is why the sequence may be a
    // temporary and is not to be used after `run`. With A and B queued, A is shown while the
    // closure holds B; its closing runs B with an empty rest, and the next call finishes.
    first.run([rest = std::move(*this), conversionsComplete]() mutable { rest.run(conversionsComplete); });
}
