/*
 * Keeps a listener for each group that a device may trigger, and queues those that report
 * themselves ready. The screen hears of this through `onConversionAvailable`, checks with
 * `hasPendingConversion` and then runs the first in the queue. Showing results is separate and
 * static: `displayConversionResult` opens the group's dialog and continues when it closes.
 */
#include "sync/conversion/item_conversion_sync.hpp"

#include "common/analytics/analytics_manager.hpp"
#include "common/base/dictionary_extensions.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "net/commands/progress/things.hpp"
#include "sync/conversion/item_conversion_group_listener.hpp"
#include "sync/conversion/item_conversion_sequence.hpp"
#include "sync/conversion/modal_items_converted.hpp"
#include "sync/detail/reading.hpp"

const ClassInfo ItemConversionSync::info("ItemConversionSync", &Component::info, makes<ItemConversionSync>(),
                                         {field("scanFrequency", &ItemConversionSync::scanFrequency)});

void ItemConversionSync::init() {
    for (TypeRow& group : mirrors::optionalTable("item_conversion_groups")) {
        if (group.getInt("client_trigger") != 1 || group.getInt("active") < 1 || _groupListeners.contains(group.id()))
            continue;
        auto listener = _groupListeners[group.id()] =
            std::make_shared<ItemConversionGroupListener>(group.shared(), scanFrequency);
        listener->onReady.add(this, [this](ItemConversionGroupListener& ready) {
            // A listener reports every change while it is ready, so it may already be in the
            // queue. The observer is told each time all the same.
            if (std::ranges::count(_pendingConversions, &ready) == 0) _pendingConversions.push_back(&ready);
            notifyObserver();
        });
        // A group that is ready from the start may see no change for a long time, so it is asked
        // once now that the handler is attached.
        listener->mlProgress();
    }
}

void ItemConversionSync::onDestroyed() {
    // The queue holds bare pointers to listeners that the map owns, so it is emptied first.
    _pendingConversions.clear();
    _groupListeners.clear();
}

bool ItemConversionSync::hasPendingConversion() {
    // What made a group ready may have been spent since it was queued, so each is asked again.
    std::erase_if(_pendingConversions, [](auto* group) { return !group->ready(); });
    return !_pendingConversions.empty();
}

ItemConversionGroupListener& ItemConversionSync::getPendingConverion(bool removeListener) {
    if (_pendingConversions.empty()) throw GameError("no conversion is pending");
    // The reference outlives the removal below, since `_groupListeners` still owns the listener.
    ItemConversionGroupListener& first = *_pendingConversions.front();
    if (removeListener) _pendingConversions.erase(_pendingConversions.begin());
    return first;
}

void ItemConversionSync::runPendingConversion(std::function<void(const ServerRequest&)> callback) {
    // The group leaves the queue before the request is sent. It comes back when its listener next
    // reports it ready.
    ServerBase::ItemConversionsRunGroup(getPendingConverion(true).row()->id(), std::move(callback), false, false);
}

bool ItemConversionSync::ConversionGroupAvailable(int32_t groupId) {
    // Reads the tables directly, so it also answers for groups that have no listener here.
    TypeRowPtr group = TypeSelect::Select("item_conversion_groups", groupId);
    if (!group || group->getInt("active") < 1 || !group->getZML("req_ml")->canAfford()) return false;
    for (TypeRow& one : TypeSelect::Select("item_conversions"))
        if (one.getInt("group") == groupId && one.getZML("cost")->canAfford() && one.getZML("active_ml")->canAfford())
            return true;
    return false;
}

void ItemConversionSync::displayConversionResult(const ItemConversionDisplay& display, Action onClose) {
    const TypeRowPtr& group = display.itemConversionGroup;
    if (!group || group->getString("payout_mode") != "Modal") return onClose();
    // One after the other. But what lies over an earlier one may itself wait for this one.
    std::vector<Ref<MonoModal>> open = MonoModal::OpenModals();
    // Only the topmost dialog is looked at. If it shows a conversion and is not closing yet, the
    // whole call is repeated after it closes, with copies of the display and the action.
    if (!open.empty() && !open.back()->closing() && dynamic_cast<ModalItemsConverted*>(open.back().get()))
        return afterClosing(open.back().get(), [=] { displayConversionResult(display, onClose); });
    // Logged after the wait above, so a display that was put off is counted once.
    Map event;
    DictionaryExtensions::AnalyticsDeltas(event, *display.itemsAquired);
    AnalyticsManager::LogEvent("itemConversionRunGroup", event);
    ModalItemsConverted::Make(
        [=](ModalItemsConverted& modal) {
            modal.setLayer(display.itemConversionLayer);
            // The closing of the dialog is what carries a sequence on, and `once` keeps a repeated
            // event from doing so twice.
            modal.onClose.add(once(onClose));
            modal.setOrigin(display.originPoint.get());
            modal.init(group, display.itemsConverted, display.itemsCharged, display.itemsAquired, {});
        },
        group->getString("payout_info"));
}
