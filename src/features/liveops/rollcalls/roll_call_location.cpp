#include "features/liveops/rollcalls/roll_call_location.hpp"

#include "base/registry/enum_info.hpp"
#include "common/base/conversions.hpp"
#include "common/settings/config.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "data/types/type_select.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/rollcalls/roll_call_operation.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/context_queue.hpp"

namespace {
using Behaviour = RollCallLocationBase::LocationBehaviors;
const EnumNames<Behaviour> behaviours("LocationBehaviors", {{"PopOne", Behaviour::PopOne},
                                                            {"PopAll", Behaviour::PopAll},
                                                            {"None", Behaviour::None}});

bool fitsDevice(const Map& callData) {
    if (Config::HardwarePlatform() == HardwarePlatform::WebGL && callData.has(RollCallLocationBase::WebglCheck))
        return false;
    const List* stores = callData[RollCallLocationBase::StoreCheck].ifList();
    return !stores || std::any_of(stores->begin(), stores->end(), [](const Value& store) {
        return ConvertType<DistributionPlatform>::read(store, nullptr) == Config::DistributionPlatform();
    });
}
}  // namespace

RollCallLocationBase::RollCallLocationBase(int32_t locationId, Action onComplete, Object* anchor, Action onFinish,
                                           Action onStart)
    : _locationId(locationId),
      _onComplete(std::move(onComplete)),
      _rollCallFinish(std::move(onFinish)),
      _rollCallStart(std::move(onStart)),
      _rollCallObject(anchor),
      _typeRow(TypeSelect::Select("roll_call_locations", locationId)) {
    if (!_typeRow) return;
    if (_typeRow->hasColumn("max_pops")) _rollCallFiresMax = _typeRow->getInt("max_pops");
    if (!guard("roll call location", [this] { _behaviour = _typeRow->getEnum<Behaviour>("behavior"); })) _typeRow = {};
}

void RollCallLocationBase::fire(const Filter& filter) {
    _completionDue = true;
    _screen = Game::Context();
    run(filter);
}

void RollCallLocationBase::run(const Filter& filter) {
    if (!_typeRow || _typeRow->getInt("active") != 1) return complete();
    Helpers::Log(
        "Firing roll call location " + std::to_string(_locationId) + ": " + _typeRow->getString("name").string(),
        Constants::HelperLogCategories::RollCalls);
    _rollCalls.clear();
    fillRollCallQueue(filter);
    std::stable_sort(_rollCalls.begin(), _rollCalls.end(),
                     [](auto& a, auto& b) { return a->priority() > b->priority(); });
    doNext();
}

// Who stands in line

bool RollCallLocationBase::passes(const Filter& filter, const TypeRow& rollCall) {
    return !filter || std::find(filter->begin(), filter->end(), rollCall.idText()) != filter->end();
}

std::shared_ptr<RollCall> RollCallLocationBase::createRollCall(TypeRowPtr row, int32_t locationId) {
    return std::make_shared<RollCall>(std::move(row), locationId);
}

void RollCallLocationBase::fillRollCallQueue(const Filter& filter) {
    for (TypeRow& row : TypeSelect::Select("roll_calls")) {
        if (!passes(filter, row) || !RollCall::namesLocation(row, _locationId)) continue;
        std::shared_ptr<RollCall> rollCall = createRollCall(row.shared(), _locationId);
        if (fitsDevice(rollCall->callData())) _rollCalls.push_back(std::move(rollCall));
    }
}

void RollCallLocation::fillRollCallQueue(const Filter& filter) {
    RollCallLocationBase::fillRollCallQueue(filter);
    if (!LiveOps::Unlocked()) return;
    if (_forcedCalls) return (void)_rollCalls.insert(_rollCalls.end(), _forcedCalls->begin(), _forcedCalls->end());
    for (const Ref<RollCallLiveOperation>& operation : (*LORollCalls)[_locationId])
        if (operation && operation->started() && !operation->ended() && passes(filter, *operation->liveOpTypeRow()))
            _rollCalls.push_back(std::make_shared<RollCallScheduled>(*operation));
}

// One after the other

void RollCallLocationBase::doNext() {
    bool screenLeft = _screen.assigned() && !_screen;
    bool silenced = ContextQueue::Running() && ContextQueue::popsDisabled();
    if (_rollCalls.empty() || screenLeft || silenced) return complete();
    std::shared_ptr<RollCall> rollCall = _rollCalls.front();
    _rollCalls.erase(_rollCalls.begin());

    auto self = shared_from_this();
    Action next = once([self] { self->doNext(); });
    bool tried = guard("roll call", [&] {
        if (_behaviour != Behaviour::PopOne)
            return rollCall->rollCallAttempt(
                _rollCallObject.get(), next, [self] { self->handleRollCallFinish(); }, _rollCallStart, _rollCallFinish);
        watch(rollCall);
        rollCall->rollCallAttempt(_rollCallObject.get(), next, [self] { self->finish(); });
    });
    if (!tried) next();
}

void RollCallLocationBase::handleRollCallFinish() {
    if (_rollCallFinish) _rollCallFinish();
    ++_fires;
    _rollCallFiresMax == -1 || _fires < _rollCallFiresMax ? doNext() : finish();
}

void RollCallLocationBase::finish() {
    if (_cachedRollCall) _cachedRollCall->dispose();
    stopWatching();
    complete();
}

void RollCallLocationBase::complete() {
    if (std::exchange(_completionDue, false) && _onComplete) _onComplete();
}

void RollCallLocationBase::watch(std::shared_ptr<RollCall> rollCall) {
    if (_cachedRollCall) _cachedRollCall->dispose();
    stopWatching();
    _cachedRollCall = std::move(rollCall);
    _cachedRollCall->activateListeners();
    _watching = _cachedRollCall->onAvalabilityUpdated.add(this, [this] { shared_from_this()->run({}); });
    _keptForScreen = Game::OnBeforeSceneReload->add([self = shared_from_this()] { self->stopWatching(); });
}

void RollCallLocationBase::stopWatching() {
    _watching.disconnect();
    _keptForScreen.disconnect();
    _cachedRollCall = nullptr;
}

std::shared_ptr<RollCallLocation> RollCallLocation::Make(int32_t locationId, Action onComplete, Object* anchor,
                                                         Action onFinish, Action onStart) {
    return std::make_shared<RollCallLocation>(locationId, std::move(onComplete), anchor, std::move(onFinish),
                                              std::move(onStart));
}

std::shared_ptr<RollCallLocation> RollCallLocation::Make(int32_t locationId, Action onComplete, Object* anchor,
                                                         RollCalls rollCalls) {
    std::shared_ptr<RollCallLocation> location = Make(locationId, std::move(onComplete), anchor);
    location->_forcedCalls = std::move(rollCalls);
    return location;
}

const ClassInfo RollCallComponent::info("RollCallComponent", &Component::info, makes<RollCallComponent>(),
                                        {field("_locationId", &RollCallComponent::_locationId)});

void RollCallComponent::onStarted() {
    RollCallLocation::Make(_locationId, {}, &object())->fire();
}
