/*
 * Subscribes to the group's own condition and to the cost and condition of each of its active
 * conversions. Any progress on one of them leads to `mlProgress`, which raises `onReady` if the
 * group can be run at that moment.
 */
#include "sync/conversion/item_conversion_group_listener.hpp"

#include <algorithm>

#include "data/types/type_select.hpp"

ItemConversionGroupListener::ItemConversionGroupListener(TypeRowPtr row, float scanFrequency) : _row(std::move(row)) {
    auto watch = [&](const TypeRow& of, std::string_view column) {
        TabulonMLPtr rule = of.getZML(column);
        rule->onProgress.add(this, [this](TabulonML&) { mlProgress(); });
        rule->activateEvents(scanFrequency);
        return rule;
    };
    for (TypeRow& conversion : TypeSelect::Select("item_conversions"))
        if (conversion.getInt("group") == _row->id() && conversion.getInt("active") >= 1)
            _listeners.push_back({watch(conversion, "cost"), watch(conversion, "req_ml")});
    _reqML = watch(*_row, "req_ml");
}

bool ItemConversionGroupListener::ready() const {
    // Cost and condition must hold for the same conversion: one that is affordable and another
    // that is allowed do not add up. A group without active conversions is never ready.
    return available() && std::ranges::any_of(_listeners, &ItemConversionListener::available);
}

void ItemConversionGroupListener::mlProgress() {
    // Raised at every change while ready, not just at the first, so listeners must cope with
    // repeats.
    if (ready()) onReady(*this);
}
