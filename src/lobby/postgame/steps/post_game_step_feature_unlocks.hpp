#pragma once

#include "features/tutorial/unlock/unlock_tutorials.hpp"
#include "lobby/postgame/queue/modal_post_game_step.hpp"
#include "lobby/postgame/queue/post_game_step.hpp"

// Introduces what has opened, for rounds whose last step does not.
class PostGameStepFeatureUnlocks : public PostGameStep {
public:
    using PostGameStep::PostGameStep;

    void run(Action callback) override;
    void skipStep(Action completeCallback) override;

private:
    std::unique_ptr<UnlockTutorials> _tutorials;
};

// The same as a dialog that shows nothing itself, for any screen. Its list is `forcedUnlocks`, else "feature_unlocks"
// in its data, else that setting.
class ModalPostGameFeatureUnlocks : public ModalPostGameStep {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalPostGameFeatureUnlocks> initialization, const Text& key);
    static inline const PerWorld<std::optional<List>> forcedUnlocks;  // for the next one that opens

    Event<> onQueueComplete;

    void make() override;
    void completeQueue();

private:
    UnlockTutorials _tutorials;
};
