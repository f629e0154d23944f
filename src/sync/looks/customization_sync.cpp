/*
 * Notices when the player's looks are unlocked and collects them by the slots that they fit.
 * Listeners on the locked rows lead to a request to show the unlock, which waits until the
 * screen's queue of popups is through. Then the unseen looks are entered in a list per slot, and
 * an event tells that there is something to show. The lists are kept per player outside the
 * component, so they outlast a single lobby. Clearing a slot takes its list away, and a second
 * event follows when nothing is pending.
 */
#include "sync/looks/customization_sync.hpp"

#include <algorithm>

#include "base/value/convert.hpp"
#include "common/game/per_player.hpp"
#include "data/types/type_select.hpp"
#include "data/user/my_rows.hpp"
#include "data/user/user.hpp"
#include "engine/scene/object.hpp"
#include "features/collections/looks/customizations.hpp"
#include "framework/screens/context_queue.hpp"
#include "net/commands/progress/things.hpp"

const ClassInfo CustomizationSync::info("CustomizationSync", &Component::info, makes<CustomizationSync>());

namespace {
// Whoever leaves before they were shown is shown them in the next lobby.
const PerPlayer<std::map<int32_t, std::vector<int32_t>>> slots;

TabulonRowSet* ownLooks() {
    return Game::MyRows("customizations");
}

std::vector<TabulonRowPtr> unseenLooks() {
    std::vector<TabulonRowPtr> looks = ownLooks() ? ownLooks()->toList() : std::vector<TabulonRowPtr>();
    // Works on a list of its own, so the player's set is not changed. What stays is unlocked and
    // not yet marked as seen.
    std::erase_if(looks, [](auto& look) { return look->getInt("unlocked") < 1 || look->getBool("seen_unlocked"); });
    return looks;
}

bool accepts(const TypeRow& slot, int32_t group) {
    // A slot without "groups" gets an empty list and accepts no look.
    List groups = slot.getJsonList("groups").value_or(List());
    return std::any_of(groups.begin(), groups.end(),
                       [=](const Value& one) { return Convert::integer32(one) == group; });
}
}  // namespace

// Each lobby listens for itself, and anew when the player's record has brought other rows.
void CustomizationSync::onStarted() {
    listen();
    ServerBase::OnAfterGetMe->add(this, &CustomizationSync::listen);
}

void CustomizationSync::listen() {
    // Comes before the check for own looks, so listeners on rows of an earlier record go even when
    // there are no new ones.
    _listeners.clear();
    if (!ownLooks()) return;
    for (auto& [group, looks] : *Customizations::CustomizationInfoBlocks)
        for (Customizations::CustomizationInfo& look : looks) {
            look.setupAfterBootstrap(Game::Me());
            TabulonRowPtr row = ownLooks()->getOrCreate(look.tRow()->id());
            // A look that is unlocked already needs no listener; if it is still unseen, gather()
            // finds it by its row.
            if (row->getBool("unlocked")) continue;
            // The listener refers to the look itself, so the info blocks must stay in place as
            // long as it is connected.
            _listeners[look.tRow()->id()] = row->onUpdate.add(this, [this, &look](TabulonRow* changed) {
                if (changed->getInt("unlocked") != 1) return;
                _listeners.erase(look.tRow()->id());
                look.customizationUpdate();
                showCustomizationUnlockAnimation();
            });
        }
}

const std::map<int32_t, std::vector<int32_t>>& CustomizationSync::slotsDict() const {
    return *slots;
}

void CustomizationSync::showCustomizationUnlockAnimation() {
    auto* queue = object().get<ContextQueue>();
    // Without a queue, or after its end, there is nothing to wait for and the looks are gathered
    // at once.
    if (!queue || queue->completed()) return gather();
    // Several unlocks may come while the queue runs. The flag lets the first subscribe and the
    // rest rely on it, as gather() takes all unseen looks together.
    if (!std::exchange(_mainQueueListener, true))
        queue->onQueueComplete.add(this, &CustomizationSync::onPopupsComplete);
}

void CustomizationSync::gather() {
    for (const TabulonRowPtr& look : unseenLooks())
        for (const TypeRow& slot : TypeSelect::Select("customization_slots")) {
            // A look can wait in more than one slot: one of group 2 enters both a slot for 2 and 3
            // and a slot for 2 alone.
            if (!accepts(slot, look->getInt("group"))) continue;
            std::vector<int32_t>& waiting = (*slots)[slot.id()];
            // An unseen look turns up again at each gathering, so its type is entered once per
            // slot.
            if (std::ranges::count(waiting, look->getInt("type")) == 0) waiting.push_back(look->getInt("type"));
        }
    if (conversionPending()) onUnlockableCustomizationsAvailable();
}

void CustomizationSync::clearGroup(int32_t slotId) {
    // This empties the waiting list but marks nothing as seen. Looks without "seen_unlocked" come
    // back with the next gather().
    slots->erase(slotId);
    if (!conversionPending()) onUnlockableCustomizationsComplete();
}

void CustomizationSync::clearOldPendingUnlocks() {
    for (const TabulonRowPtr& look : unseenLooks())
        ServerBase::CustomizationSetValue(look->getInt("type"), "seen_unlocked", "1");
}

void CustomizationSync::customizationUnlock(int32_t customizationId, ServerRequest::Callback callback) {
    // The callback gets the server's answer. Showing the unlock does not depend on it but on the
    // row's update, for which listen() waits.
    ServerBase::CustomizationUnlock(customizationId, std::move(callback));
}
