#include "features/liveops/rollcalls/roll_call_operation.hpp"

#include "base/value/json.hpp"
#include "common/base/conversions.hpp"
#include "common/game/screens.hpp"
#include "data/types/type_select.hpp"
#include "features/liveops/rollcalls/roll_call_location.hpp"
#include "framework/root/game.hpp"

const ClassInfo RollCallLiveOperation::info("RollCallLiveOperation", &LiveOperationNoReset::info,
                                            makes<RollCallLiveOperation>());

void RollCallLiveOperation::init(ScheduledItem& item, Registry& registry) {
    LiveOperationNoReset::init(item, registry);
    _liveOpTypeRow = typeRow("roll_calls");
    if (!_liveOpTypeRow) return;
    if (data().has("lobby_prefab")) _promoTemplate = Convert::text(data()["lobby_prefab"]);

    Value further = data()["locations"].ifText() ? Json::read(data()["locations"].text()) : data()["locations"];
    if (!further.ifList()) return;
    for (int32_t location : Helpers::ConvertToIntList(*further.ifList())) {
        // At its row's own locations it stands in line anyway.
        if (!TypeSelect::Select("roll_call_locations", location) || RollCall::namesLocation(*_liveOpTypeRow, location))
            continue;
        _locations.push_back(location);
        (*LORollCalls)[location].push_back(this);
    }
}

std::optional<Map> RollCallLiveOperation::getRollCallData() const {
    return _liveOpTypeRow ? _liveOpTypeRow->getJsonDictionary("roll_call_data") : std::nullopt;
}

// Its roll call

RollCallScheduled::RollCallScheduled(RollCallLiveOperation& operation)
    : RollCall(operation.liveOpTypeRow(), -1), _liveOperation(&operation) {
    _callData.set("liveOp", ConvertType<LiveOperation*>::write(&operation));
    for (auto& [key, value] : operation.data()) _callData.set(key, value);
}

Text RollCallScheduled::getKey() const {
    return RollCall::getKey().string() + std::to_string(_liveOperation->id());
}
bool RollCallScheduled::isAvailable() const {
    return RollCall::isAvailable() && _liveOperation && _liveOperation->started() && !_liveOperation->ended();
}

void RollCallScheduled::activateListeners() {
    auto listen = [this](Event<>& event) { return event.add(this, &RollCallScheduled::operationChanged); };
    _startListener = _liveOperation->started() ? Connection() : listen(_liveOperation->onStarted);
    _endListener = _liveOperation->ended() ? Connection() : listen(_liveOperation->onEnded);
}

void RollCallScheduled::operationChanged() {
    activateListeners();
    shared_from_this()->onAvalabilityUpdated();  // the location may let go of this
}

void RollCallScheduled::dispose() {
    _startListener.disconnect();
    _endListener.disconnect();
    RollCall::dispose();
}

// The roll calls among an operation's children

std::vector<std::shared_ptr<RollCall>> LiveOperation::getChildRollCalls(int32_t locationId) {
    std::vector<std::shared_ptr<RollCall>> rollCalls;
    for (RollCallLiveOperation* child : getChildrenOps<RollCallLiveOperation>()) {
        const std::vector<int32_t>& locations = child->locations();
        if (child->active() && std::find(locations.begin(), locations.end(), locationId) != locations.end())
            rollCalls.push_back(std::make_shared<RollCallScheduled>(*child));
    }
    return rollCalls;
}

void LiveOperation::modalOpenRollCall(Action next, Object* anchor) {
    constexpr int32_t openedElsewhere = 9, openedInRoom = 10;
    int32_t location = Game::inRound() ? openedInRoom : openedElsewhere;
    RollCallLocation::Make(location, std::move(next), anchor, getChildRollCalls(location))->fire();
}
