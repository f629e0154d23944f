#include "lobby/postgame/steps/post_game_step_feature_unlocks.hpp"

#include "base/life/callback.hpp"
#include "base/value/convert.hpp"
#include "common/settings/settings.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "features/tutorial/unlock/feature_lead.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "sync/unlocks/feature_unlocks_sync.hpp"

const ClassInfo ModalPostGameFeatureUnlocks::info("ModalPostGameFeatureUnlocks", &ModalPostGameStep::info,
                                                  makes<ModalPostGameFeatureUnlocks>());

namespace {
const DialogSample unlocksSample("modal_postgame_feature_unlocks_progression", nullptr);

List usualUnlocks() {
    return Helpers::settingList("post_game_unlocks").value_or(List());
}
}  // namespace

UnlockTutorials::~UnlockTutorials() {
    if (_playing) _playing->forceKill();
}

void UnlockTutorials::play(const List& tutorialKeys, Action done) {
    for (const Value& key : tutorialKeys) _keys.push_back(Convert::text(key));
    _callback = std::move(done);
    FeatureUnlocksSync::Instance().waitForPendingUnlocks(whileAlive(this, [this] { tryNextUnlock(); }));
}

void UnlockTutorials::playUsual(Action done) {
    play(usualUnlocks(), std::move(done));
}

// Who is on his way to a feature hears of the others next time.
void UnlockTutorials::tryNextUnlock() {
    if (FeatureLead::onTheWay()) return;
    if (_keys.empty()) return std::exchange(_callback, {})();
    Text key = _keys.front();
    _keys.pop_front();
    checkFeatureUnlock(key);
}

void UnlockTutorials::checkFeatureUnlock(const Text& key) {
    TypeRowPtr row = Helpers::TutorialRow(key);
    bool due = row && Helpers::TutorialAvailable(row->getString("key_name"));
    _playing = due ? Helpers::TutorialCreate(row->getString("asset_name")) : nullptr;
    if (!_playing) return tryNextUnlock();
    _playing->play(whileAlive(this, [this](bool) { tryNextUnlock(); }));
}

void PostGameStepFeatureUnlocks::run(Action callback) {
    _tutorials = std::make_unique<UnlockTutorials>();
    _tutorials->playUsual(std::move(callback));
}

void PostGameStepFeatureUnlocks::skipStep(Action completeCallback) {
    _tutorials.reset();
    completeCallback();
}

void ModalPostGameFeatureUnlocks::Make(Step<ModalPostGameFeatureUnlocks> initialization, const Text& key) {
    MonoModal::Make<ModalPostGameFeatureUnlocks>(std::move(initialization), key);
}

void ModalPostGameFeatureUnlocks::make() {
    ModalPostGameStep::make();
    const List* own = data() ? (*data())["feature_unlocks"].ifList() : nullptr;
    _tutorials.play(std::exchange(*forcedUnlocks, {}).value_or(own ? *own : usualUnlocks()),
                    whileAlive(this, [this] { completeQueue(); }));
}

void ModalPostGameFeatureUnlocks::completeQueue() {
    onQueueComplete();
    close();
}
