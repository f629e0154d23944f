/*
 * Keeps a count up to date and raises an event only when it has changed. A list follows the events
 * of its members and adds up their counts, so one change climbs through nested sums to whoever
 * shows the total.
 */
#include "services/alerts/alert.hpp"

#include <algorithm>

#include "services/alerts/alert_manager.hpp"

void Alert::init(int32_t notificationThreshold) {
    _notificationThreshold = notificationThreshold;
    updateCount();
}

void Alert::updateCount() {
    int32_t now = tabulateCount();
    // The new count is stored before `onUpdate` is raised, so handlers that ask `count()` read the
    // new one.
    if (std::exchange(_count, now) != now) onUpdate();
}

AlertPtr Alert::unboxed(const Value& value) {
    auto* boxed = value.as<Ref<Tracked>>();
    auto* alert = boxed ? dynamic_cast<Alert*>(boxed->get()) : nullptr;
    // Gives none also when no shared pointer holds the alert any more.
    return alert ? alert->weak_from_this().lock() : nullptr;
}

AlertList::AlertList(std::vector<AlertPtr> alerts) : _alerts(std::move(alerts)) {
    std::erase(_alerts, nullptr);
    for (const AlertPtr& member : _alerts) recountOn(member->onUpdate);
    updateCount();
}

void AlertList::refreshAlert() {
    for (const AlertPtr& member : _alerts) member->refreshAlert();
}

// With a threshold of 99, a member at 99 adds nothing and one at 100 adds all 100. The sum is 64
// bits wide, so two members of 2,000,000,000 end as 2,147,483,647 and do not overflow.
int32_t AlertList::tabulateCount() {
    int64_t sum = 0;
    for (const AlertPtr& member : _alerts)
        if (member->count() > member->notificationThreshold()) sum += member->count();
    return static_cast<int32_t>(std::clamp<int64_t>(sum, INT32_MIN, INT32_MAX));
}

namespace {
const AlertKind listKind(Constants::Alerts::AlertList, [](const List& parameters) -> AlertPtr {
    std::vector<AlertPtr> members;
    if (const List* given = parameters[0].ifList())
        for (const Value& member : *given) members.push_back(Alert::unboxed(member));
    return std::make_shared<AlertList>(std::move(members));
});
}  // namespace
