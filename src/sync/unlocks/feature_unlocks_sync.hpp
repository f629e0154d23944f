#pragma once

#include "data/types/type_row.hpp"
#include "framework/states/state_machine.hpp"

// Waits for one feature's condition, and then tells the server. After a refusal it waits for the next change.
class FeatureUnlock : public StateMachine {
public:
    explicit FeatureUnlock(TypeRowPtr featureUnlockTRow);
    Event<> featureUnlockedStart;
    Event<> featureUnlockedComplete;  // the server has answered, yes or no

    const TypeRowPtr& featureUnlockTRow() const { return _featureUnlockTRow; }

    class StateListening;
    class StateUnlocking;
    class StateCompleted;

private:
    TypeRowPtr _featureUnlockTRow;
};

// Has the server open each feature whose condition holds: those that are due when it is first asked, and the others
// when their time comes. There is one for each world. Helpers::IsFeatureUnlocked says what is open.
class FeatureUnlocksSync : public StateMachine {
public:
    static FeatureUnlocksSync& Instance();
    FeatureUnlocksSync();

    void syncfeatureUnlock(Action callback);      // calls back when those that were due are answered
    void waitForPendingUnlocks(Action callback);  // once, when no unlock is on its way

    class StateIdle;
    class StateSyncing;
    class StateCompleted;

private:
    void handleFeatureUnlockStart() { ++_pendingFeatureUnlocks; }
    void handleFeatureUnlockComplete();
    void followPlayer();
    void unlockOrWatch(TypeRow& feature);

    std::vector<std::unique_ptr<FeatureUnlock>> _featureUnlocks;
    std::vector<Action> _completionOfFeatureSyncCallback, _onAllPendingFeaturesUnlocked;
    int32_t _pendingFeatureUnlocks = 0;
    Text _playerId;  // whose features are watched
};
