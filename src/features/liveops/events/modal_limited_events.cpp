#include "features/liveops/events/modal_limited_events.hpp"

#include "base/value/convert.hpp"
#include "engine/layout/layout_element.hpp"
#include "features/liveops/events/chicklet_event_room_card_base.hpp"
#include "features/liveops/events/event_order.hpp"
#include "framework/lists/mono_tray2.hpp"

const ClassInfo ModalLimitedEvents::info("ModalLimitedEvents", &MonoModalAnimated::info, makes<ModalLimitedEvents>(),
                                         {field("_eventRoomTray", &ModalLimitedEvents::_eventRoomTray),
                                          field("_showAdditionalEventChicklet",
                                                &ModalLimitedEvents::_showAdditionalEventChicklet),
                                          field("_maskLayoutElement", &ModalLimitedEvents::_maskLayoutElement)},
                                         {method("tapShowHiddenEvents", &ModalLimitedEvents::tapShowHiddenEvents)});

namespace {
PerWorld<Ref<ModalLimitedEvents>> openList;
}

void ModalLimitedEvents::Make(Step<ModalLimitedEvents> initialization, const Text& prefabkey) {
    MonoModal::Make<ModalLimitedEvents>(std::move(initialization), prefabkey);
}

ModalLimitedEvents* ModalLimitedEvents::Open() {
    ModalLimitedEvents* list = openList->get();
    return list && !list->closing() ? list : nullptr;
}

void ModalLimitedEvents::make() {
    MonoModalAnimated::make();
    *openList = this;
    std::vector<Text> shown;
    for (const Text& key : keysOf("premium_milestone_prefab_keys")) {
        Value written = Helpers::GetPrefabData(key).value_or(Map())["active_ml"];
        if (written.none()) continue;
        TabulonMLPtr condition = TabulonML::Make(written);
        if (condition->canAfford()) {
            shown.push_back(key);
            continue;
        }
        condition->activateEvents();
        condition->onProgress.add(this, &ModalLimitedEvents::handleActiveProgress);
        _inactivePrefabKeys.push_back({condition, key});
    }
    _hiddenLeaderBoardPrefabKeys = InEventOrder(keysOf("room_leaderboard_prefab_keys"));
    _showAdditionalEventChicklet->setActive(!_hiddenLeaderBoardPrefabKeys.empty());

    _chicklets = initializeChicklets(InEventOrder(shown));
    auto newest = std::ranges::find_if(_chicklets, [](auto& card) { return card && !card->isPreview(); });
    if (newest != _chicklets.end()) (*newest)->checkForNewBanner();
    checkChickletCountLayout();
}

// The row's place gets its size with the first layout, and another one with the screen.
void ModalLimitedEvents::onFrame() {
    MonoModalAnimated::onFrame();
    _maskLayoutElement->setLeast({_eventRoomTray->object().parent()->width(), -1});
}

std::vector<Text> ModalLimitedEvents::keysOf(std::string_view list) const {
    std::vector<Text> keys;
    if (const List* written = data() ? (*data())[list].ifList() : nullptr)
        for (const Value& key : *written) keys.push_back(Convert::text(key));
    return keys;
}

ModalLimitedEvents::Cards ModalLimitedEvents::initializeChicklets(const std::vector<Text>& keys) {
    Cards cards;
    _eventRoomTray->fillWithPrefabs<ChickletEventRoomCardBase>(keys, [&](auto& card, const TypeRowPtr&) {
        cards.emplace_back(&card);
        card.object().setName("ChickletEventRoomCard" + std::to_string(++chickletCounter));
        card.onEventPressed.add(this, [this] { _unfreeze = interactabilityPause(0); });
        card.onEventModalClosed.add(this, [this] {
            if (_unfreeze) std::exchange(_unfreeze, {})();
        });
        card.init();
    });
    return cards;
}

void ModalLimitedEvents::handleActiveProgress(TabulonML& condition) {
    auto waiting = std::ranges::find_if(_inactivePrefabKeys, [&](auto& one) { return &*one.condition == &condition; });
    if (waiting == _inactivePrefabKeys.end() || waiting->key.empty() || !condition.canAfford()) return;
    for (auto& card : initializeChicklets({std::exchange(waiting->key, {})})) _chicklets.push_back(card);
    checkChickletCountLayout();
}

void ModalLimitedEvents::tapShowHiddenEvents() {
    _showAdditionalEventChicklet->setActive(false);
    initializeChicklets(std::exchange(_hiddenLeaderBoardPrefabKeys, {}));
    checkChickletCountLayout();
}

// Beside a few cards the tile stands outside the row, so that the cards keep the middle.
void ModalLimitedEvents::checkChickletCountLayout() {
    _showAdditionalEventChicklet->get<LayoutElement>()->setIgnoresLayout(_chicklets.size() < 4);
    _showAdditionalEventChicklet->toFront();
}

void ModalLimitedEvents::onDestroyed() {
    for (Waiting& waiting : _inactivePrefabKeys) waiting.condition->dispose();
    MonoModalAnimated::onDestroyed();
}
