#pragma once

#include "data/ml/detail/due_calls.hpp"
#include "data/ml/features/feature_link.hpp"
#include "data/ml/ml_abstract_interface.hpp"

// Whether an event is running: of those that match, the one that ends last, or else the next to come. Without a type
// all match.
class MLTokenOperation : public MLAbstractInterface {
public:
    bool canAfford() override { return _operation && _operation->active(); }
    void addEventListeners(Action callback) override;
    void removeEventListeners() override { _listening.disconnect(); }

protected:
    explicit MLTokenOperation(int32_t typeId) : _typeId(typeId) {}
    void chooseWhenCreated();
    void choose();
    virtual OperationLink::Operations candidates() const = 0;
    virtual void operationChanged() {}

    Ref<ScheduledOperation> _operation;

private:
    int32_t _typeId;
    ScopedConnection _listening;
};

class MLTokenSchedulerLookup final : public MLTokenOperation {
public:
    MLTokenSchedulerLookup(int32_t thread, int32_t typeId);
    bool canAfford() override;

private:
    OperationLink::Operations candidates() const override;
    int32_t _thread;
};

class MLTokenSchedulerCategoryLookup final : public MLTokenOperation {
public:
    MLTokenSchedulerCategoryLookup(Text category, int32_t typeId);

private:
    OperationLink::Operations candidates() const override;
    void operationChanged() override { choose(); }
    Text _category;
};

// Whether now lies inside the time of one scheduled event, from its promotion to some seconds after its end; or, for
// `Outside`, whether it does not. An event that was unknown when the token was made stays so.
class MLTokenSchedulerIdLookup final : public MLAbstractInterface {
public:
    enum class When { Inside, Outside };
    MLTokenSchedulerIdLookup(int32_t schedulerId, When when, int32_t bufferHindsight);

    bool canAfford() override;
    void addEventListeners(Action callback) override;
    void removeEventListeners() override { _due.end(); }

private:
    bool _known = false;
    When _when;
    int64_t _timeStart = 0, _timeEnd = 0;
    DueCalls _due;
};
