#include "sync/conversion/item_conversion_sync.hpp"

#include "common/analytics/analytics_manager.hpp"
#include "common/base/dictionary_extensions.hpp"
#include "sync/conversion/item_conversion_sequence.hpp"
#include "sync/conversion/modal_items_converted.hpp"

const ClassInfo ItemConversionSync::info("ItemConversionSync", &Component::info, makes<ItemConversionSync>());

void ItemConversionSync::displayConversionResult(const ItemConversionDisplay& display, Action onClose) {
    const TypeRowPtr& group = display.itemConversionGroup;
    if (!group || group->getString("payout_mode") != "Modal") return onClose();
    Map event;
    DictionaryExtensions::AnalyticsDeltas(event, *display.itemsAquired);
    AnalyticsManager::LogEvent("itemConversionRunGroup", event);
    ModalItemsConverted::Make(
        [=](ModalItemsConverted& modal) {
            modal.setLayer(display.itemConversionLayer);
            modal.onClose.add(once(onClose));
            modal.setOrigin(display.originPoint.get());
            modal.init(group, display.itemsConverted, display.itemsCharged, display.itemsAquired, {});
        },
        group->getString("payout_info"));
}
