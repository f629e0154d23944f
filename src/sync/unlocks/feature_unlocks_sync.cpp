#include "sync/unlocks/feature_unlocks_sync.hpp"

#include "framework/root/start_up.hpp"
#include "net/commands/progress/tutorials.hpp"
#include "sync/detail/reading.hpp"

namespace {
// Its commands go out before the last ones that the start waits for: the first screen finds its locks in order.
const StartUp::Wiring unlockFeatures([] {
    StartUp::Progress::whenCompleted(StartUp::Operation::LocalContentCatalog,
                                     [] { FeatureUnlocksSync::Instance().syncfeatureUnlock({}); });
});

const PerWorld<FeatureUnlocksSync> featureUnlocksSync;

void callOnceEach(std::vector<Action>& waiting) {
    for (const Action& caller : std::exchange(waiting, {}))
        if (caller) guard("feature unlocks", caller);
}
}  // namespace

class FeatureUnlock::StateCompleted : public State {};

class FeatureUnlock::StateUnlocking : public StateOf<FeatureUnlock> {
    void enter() override;
};

class FeatureUnlock::StateListening : public StateOf<FeatureUnlock> {
    void enter() override {
        constexpr float secondsBetweenLooks = 10;
        _featureUnlockReqML = _m->_featureUnlockTRow->getZML("req_ml");
        _featureUnlockReqML->activateEvents(secondsBetweenLooks);
        _featureUnlockReqML->onProgress.add(this, [this](TabulonML& condition) {
            if (condition.canAfford()) toState<StateUnlocking>();
        });
    }
    void exit() override { _featureUnlockReqML->dispose(); }

    TabulonMLPtr _featureUnlockReqML;
};

void FeatureUnlock::StateUnlocking::enter() {
    _m->featureUnlockedStart();
    auto answered = [unlock = _m](const ServerRequest& reply) {
        reply.wasSuccessful() ? (void)unlock->toState<StateCompleted>() : (void)unlock->toState<StateListening>();
        unlock->featureUnlockedComplete();
    };
    ServerBase::FeatureUnlocksSetFeatureUnlocked(_m->_featureUnlockTRow->idText(), whileAlive(_m, answered));
}

FeatureUnlock::FeatureUnlock(TypeRowPtr featureUnlockTRow) : _featureUnlockTRow(std::move(featureUnlockTRow)) {
    toState<StateListening>();
}

class FeatureUnlocksSync::StateIdle : public State {};

class FeatureUnlocksSync::StateCompleted : public StateOf<FeatureUnlocksSync> {
    void enter() override { callOnceEach(_m->_completionOfFeatureSyncCallback); }
};

class FeatureUnlocksSync::StateSyncing : public StateOf<FeatureUnlocksSync> {
    void enter() override {
        _m->_playerId = mirrors::myId();
        _m->handleFeatureUnlockStart();  // held while it looks, since a kept reply may come at once
        for (TypeRow& feature : TypeSelect::Select("feature_unlocks"))
            if (feature.getInt("active") == 1) guard("feature unlock", [&] { _m->unlockOrWatch(feature); });
        _m->handleFeatureUnlockComplete();
    }
};

FeatureUnlocksSync& FeatureUnlocksSync::Instance() {
    return *featureUnlocksSync;
}

FeatureUnlocksSync::FeatureUnlocksSync() {
    toState<StateIdle>();
    ServerBase::OnAfterGetMe->add(this, &FeatureUnlocksSync::followPlayer);
}

// A listener whose unlock is on its way stays, since its answer is counted on.
void FeatureUnlocksSync::followPlayer() {
    if (state<StateIdle>() || _playerId == mirrors::myId()) return;
    std::erase_if(_featureUnlocks, [](const std::unique_ptr<FeatureUnlock>& one) {
        return !one->state<FeatureUnlock::StateUnlocking>();
    });
    toState<StateSyncing>();
}

void FeatureUnlocksSync::syncfeatureUnlock(Action callback) {
    _completionOfFeatureSyncCallback.push_back(std::move(callback));
    if (!TypeSelect::Exists("feature_unlocks") || state<StateCompleted>())
        return callOnceEach(_completionOfFeatureSyncCallback);
    if (state<StateIdle>()) toState<StateSyncing>();
}

void FeatureUnlocksSync::waitForPendingUnlocks(Action callback) {
    _onAllPendingFeaturesUnlocked.push_back(std::move(callback));
    if (_pendingFeatureUnlocks == 0) callOnceEach(_onAllPendingFeaturesUnlocked);
}

void FeatureUnlocksSync::unlockOrWatch(TypeRow& feature) {
    if (mirrors::myRows("feature_unlocks").getOrCreate(feature.id())->getBool("unlocked")) return;
    if (feature.getZML("req_ml")->canAfford()) {
        handleFeatureUnlockStart();
        return ServerBase::FeatureUnlocksSetFeatureUnlocked(
            feature.idText(), whileAlive(this, [this](const ServerRequest&) { handleFeatureUnlockComplete(); }));
    }
    FeatureUnlock& listener = *_featureUnlocks.emplace_back(std::make_unique<FeatureUnlock>(feature.shared()));
    listener.featureUnlockedStart.add(this, &FeatureUnlocksSync::handleFeatureUnlockStart);
    listener.featureUnlockedComplete.add(this, &FeatureUnlocksSync::handleFeatureUnlockComplete);
}

void FeatureUnlocksSync::handleFeatureUnlockComplete() {
    if (--_pendingFeatureUnlocks > 0) return;
    callOnceEach(_onAllPendingFeaturesUnlocked);
    if (state<StateSyncing>()) toState<StateCompleted>();
}
