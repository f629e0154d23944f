#pragma once

#include "features/liveops/kinds/no_reset_operation.hpp"
#include "features/liveops/rollcalls/roll_call.hpp"

// For as long as it runs, brings a roll call to further locations than its row names. What else its data holds is for
// the roll call's dialog.
class RollCallLiveOperation : public LiveOperationNoReset {
    REGISTERED_CLASS
public:
    void init(ScheduledItem& item, Registry& registry) override;

    const std::vector<int32_t>& locations() const { return _locations; }
    std::optional<Map> getRollCallData() const;

private:
    std::vector<int32_t> _locations;
};

// These operations by location, whether they run or not.
inline const PerWorld<std::unordered_map<int32_t, std::vector<Ref<RollCallLiveOperation>>>> LORollCalls;

// The roll call of such an operation. Its shows in a session are counted for each operation by itself.
class RollCallScheduled : public RollCall {
public:
    explicit RollCallScheduled(RollCallLiveOperation& operation);

    Text getKey() const override;
    bool isAvailable() const override;
    void activateListeners() override;
    void dispose() override;

private:
    void operationChanged();

    Ref<RollCallLiveOperation> _liveOperation;
    ScopedConnection _startListener, _endListener;
};
