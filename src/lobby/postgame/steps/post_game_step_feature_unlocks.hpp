#pragma once

#include <deque>

#include "features/tutorial/run/tutorial.hpp"
#include "lobby/postgame/queue/modal_post_game_step.hpp"
#include "lobby/postgame/queue/post_game_step.hpp"

// Introduces what has newly opened: waits until the server has answered all unlocks, then plays those of some tutorials
// whose time has come, one after the other. What is left lapses with it, and so does the one that plays.
class UnlockTutorials : public Tracked {
public:
    ~UnlockTutorials() override;

    void play(const List& tutorialKeys, Action done);
    void playUsual(Action done);  // those of the setting "post_game_unlocks"

private:
    void tryNextUnlock();
    void checkFeatureUnlock(const Text& key);

    std::deque<Text> _keys;
    Action _callback;
    Zolvane::Tutorial::TutorialPtr _playing;
};

// What had opened before the round's end. The last step does the same for what the round's XP opens.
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
