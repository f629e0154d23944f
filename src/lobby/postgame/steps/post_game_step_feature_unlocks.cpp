#include "lobby/postgame/steps/post_game_step_feature_unlocks.hpp"

#include "base/life/callback.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

const ClassInfo ModalPostGameFeatureUnlocks::info("ModalPostGameFeatureUnlocks", &ModalPostGameStep::info,
                                                  makes<ModalPostGameFeatureUnlocks>());

namespace {
const DialogSample unlocksSample("modal_postgame_feature_unlocks_progression", nullptr);
}  // namespace

void PostGameStepFeatureUnlocks::run(Action callback) {
    _tutorials = std::make_unique<UnlockTutorials>();
    _tutorials->play(UnlockTutorials::usual(), std::move(callback));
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
    _tutorials.play(std::exchange(*forcedUnlocks, {}).value_or(own ? *own : UnlockTutorials::usual()),
                    whileAlive(this, [this] { completeQueue(); }));
}

void ModalPostGameFeatureUnlocks::completeQueue() {
    onQueueComplete();
    close();
}
