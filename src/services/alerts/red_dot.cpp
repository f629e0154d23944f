/*
 * Turns the count of an alert into the text and colour of a badge. `setup` finds the alert by its
 * key, or wraps several in a list, and `setupCustom` replaces whatever was followed before. From
 * then on a change of the count leads through `updateCounter` to `label`, which picks the text,
 * and to `show`, which puts it on the screen.
 */
#include "services/alerts/red_dot.hpp"

#include "common/rules/feature_unlocks.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "services/alerts/alert_manager.hpp"

const ClassInfo RedDot::info("RedDot", &Component::info, makes<RedDot>(),
                             {field("_setUpOnStart", &RedDot::_setUpOnStart),
                              field("_useExclamationForOneAlert", &RedDot::_useExclamationForOneAlert),
                              field("_alertKey", &RedDot::_alertKey), field("_alertKeys", &RedDot::_alertKeys),
                              field("_count", &RedDot::_count), field("_featureUnlockId", &RedDot::_featureUnlockId)},
                             {method("setup", &RedDot::setup), method("updateCounter", &RedDot::updateCounter),
                              method("dispose", &RedDot::dispose)});

void RedDot::onStarted() {
    updateCounter();
    // A screen that fills its badge in the frame in which it makes it has the last word.
    if (_setUpOnStart && !_a) AlertManager::whenInitialized(this, [this] { setup(); });
}

void RedDot::setup() {
    if (_alertKeys.empty()) return setupCustom(AlertManager::GetAlert(_alertKey));
    std::vector<AlertPtr> members;
    for (const Text& key : _alertKeys) members.push_back(AlertManager::GetAlert(key));
    // The AlertManager does not know this sum; the badge alone holds it, so it ends with
    // `dispose`.
    setupCustom(std::make_shared<AlertList>(std::move(members)));
}

void RedDot::setupCustom(AlertPtr alert) {
    dispose();
    _a = alert;
    if (alert) {
        _counts = alert->onUpdate.add(this, &RedDot::updateCounter);
        alert->updateCount();
        alert->refreshAlert();
    }
    // Needed although the event is connected: `updateCount` raises it only for a changed count,
    // and a badge that was given no alert must be cleared too.
    updateCounter();
}

void RedDot::dispose() {
    _counts.disconnect();
    _a.reset();
}

void RedDot::updateCounter() {
    if (!ending()) show(label());
}

Text RedDot::number(int64_t count) {
    return count >= 100 ? "99+" : std::to_string(count);
}

// With a threshold of 99, a count of 1 still gives "!" if that is switched on, 50 gives nothing
// and 100 gives "99+".
Text RedDot::label() const {
    int32_t count = _a ? _a->count() : 0;
    if (count < 1 || (_featureUnlockId > 0 && !Helpers::IsFeatureUnlocked(_featureUnlockId))) return {};
    if (count == 1 && _useExclamationForOneAlert) return "!";
    return count > _a->notificationThreshold() ? number(count) : Text();
}

void RedDot::show(const Text& label) {
    if (auto* image = object().get<Image>()) image->setColour(label.empty() ? Colour{0, 0, 0, 0} : Colour::white);
    if (_count) _count->setText(label);
}
