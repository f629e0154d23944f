#include "data/ml/features/operations.hpp"

#include "net/pipeline/server_time.hpp"

ScheduledOperation* ScheduledOperation::Named(int32_t id, const std::vector<ScheduledOperation*>& among) {
    auto rank = [](ScheduledOperation* one) {
        return std::pair(one->ended(), one->ended() ? -one->startTime() : one->startTime());
    };
    ScheduledOperation* best = nullptr;
    for (ScheduledOperation* one : among) {
        if (one->id() == id) return one;
        if (id != 0 && one->series() == id && (!best || rank(one) < rank(best))) best = one;
    }
    return best;
}

void MLTokenOperation::chooseWhenCreated() {
    if (OperationLink::current().operationsCreated())
        choose();
    else
        OperationLink::OnOperationsCreated->add(this, [this] { choose(); });
}

void MLTokenOperation::choose() {
    ScheduledOperation *running = nullptr, *next = nullptr;
    for (ScheduledOperation* operation : candidates()) {
        if (_typeId != 0 && operation->firstTypeId() != _typeId) continue;
        if (operation->active()) {
            if (!running || operation->endTime() > running->endTime()) running = operation;
        } else if (!operation->ended()) {
            if (!next || operation->startTime() < next->startTime()) next = operation;
        }
    }
    _operation = running ? running : next;
}

void MLTokenOperation::addEventListeners(Action callback) {
    if (!_operation) return;
    Event<>& change = _operation->active() ? _operation->onEnded : _operation->onStarted;
    _listening = change.add(this, [this, callback = std::move(callback)] {
        operationChanged();
        callback();
    });
}

MLTokenSchedulerLookup::MLTokenSchedulerLookup(int32_t thread, int32_t typeId)
    : MLTokenOperation(typeId), _thread(thread) {
    chooseWhenCreated();
}
bool MLTokenSchedulerLookup::canAfford() {
    if (!_operation) choose();
    return MLTokenOperation::canAfford();
}
OperationLink::Operations MLTokenSchedulerLookup::candidates() const {
    return OperationLink::current().operationsOfThread(_thread);
}

MLTokenSchedulerCategoryLookup::MLTokenSchedulerCategoryLookup(Text category, int32_t typeId)
    : MLTokenOperation(typeId), _category(std::move(category)) {
    chooseWhenCreated();
}
OperationLink::Operations MLTokenSchedulerCategoryLookup::candidates() const {
    return OperationLink::current().operationsOfCategory(_category);
}

// One event's time

MLTokenSchedulerIdLookup::MLTokenSchedulerIdLookup(int32_t schedulerId, When when, int32_t bufferHindsight)
    : _when(when) {
    ScheduledOperation* operation = OperationLink::current().operation(schedulerId);
    if (!operation) return;
    _known = true;
    _timeStart = int64_t{operation->startTime()} - operation->promoTime();
    _timeEnd = int64_t{operation->endTime()} + bufferHindsight;
}

bool MLTokenSchedulerIdLookup::canAfford() {
    int32_t now = ServerTime::Now();
    bool inside = _timeStart < now && now < _timeEnd;
    return _known && inside == (_when == When::Inside);
}

void MLTokenSchedulerIdLookup::addEventListeners(Action callback) {
    if (!_known) return;
    _due.begin(std::move(callback));
    int32_t now = ServerTime::Now();
    for (int64_t change : {_timeStart + 1, _timeEnd})
        if (now < change) _due.at(static_cast<double>(change));
}
