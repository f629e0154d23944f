#include "data/ml/tabulon_ml.hpp"
#include "engine/scene/scene.hpp"
#include "features/tutorial/run/tutorial_step.hpp"
#include "features/tutorial/steps/shared_tutorial_block.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/dialogs/mono_modal.hpp"

// Steps that wait for something, however long it takes.
namespace Zolvane::Tutorial {
namespace {
// For whole tenths of a second, in which the player can tap nothing. Time in a pause does not count.
class Sleep : public TutorialStep {
    REGISTERED_CLASS
    Text getTypeName() const override { return "Sleep"; }

    void play(Action callback, int step) override {
        TutorialStep::play(std::move(callback), step);
        auto ticks = static_cast<int>(std::clamp(duration * 10, 0.f, 1e9f));
        if (ticks < 1) return playCallback();  // a timer without repeats never ends
        _blocker = &SharedTutorialBlock::Make(CanvasManager::Layer::DoNotDestroy).object();
        _timer = TickingTimer(playing(), 0.1, {}, ticks, [this] { finish(); });
        if (isPaused()) _timer.pause();
    }
    void onTutorialPaused() override {
        TutorialStep::onTutorialPaused();
        _timer.pause();
    }
    void onTutorialResumed() override {
        TutorialStep::onTutorialResumed();
        _timer.unpause();
    }
    void finish() {
        wake();
        playCallback();
    }
    void cleanUp() override {
        TutorialStep::cleanUp();
        wake();
    }
    void wake() {
        _timer.dispose();
        if (_blocker) _blocker->destroy();
    }

    float duration = 3;
    bool hasBlocker = true;  // it has one all the same
    TickingTimer _timer;
    Ref<Object> _blocker;
};
const ClassInfo Sleep::info("Sleep", &TutorialStep::info, makes<Sleep>(),
                            {field("duration", &Sleep::duration), field("hasBlocker", &Sleep::hasBlocker)});

// Until a rule holds.
class TabulonMLWait : public TutorialStep {
    REGISTERED_CLASS
    Text getTypeName() const override { return "Tabulon ML Wait"; }

    void play(Action callback, int step) override {
        TutorialStep::play(std::move(callback), step);
        _zml = TabulonML::Make(mlString);
        if (_zml->canAfford()) return playCallback();
        _zml->activateEvents();
        _zml->onProgress.add(playing(), [this](TabulonML&) {
            TabulonMLPtr rule = _zml;  // the tutorial may end with this step
            if (!rule->canAfford()) return;
            rule->dispose();
            playCallback();
        });
    }
    void cleanUp() override {
        TutorialStep::cleanUp();
        if (_zml) _zml->dispose();
    }

    Text mlString = "[]";
    TabulonMLPtr _zml;
};
const ClassInfo TabulonMLWait::info("TabulonMLWait", &TutorialStep::info, makes<TabulonMLWait>(),
                                    {field("mlString", &TabulonMLWait::mlString)});

// Until an active object has this name or path.
class WaitForSceneObject : public TutorialStep {
    REGISTERED_CLASS
    Text getTypeName() const override { return "Wait For Scene Object"; }

    void play(Action callback, int step) override {
        TutorialStep::play(std::move(callback), step);
        completeWhen([this] { return Scene::current().find(path) != nullptr; });
    }

    Text path;
};
const ClassInfo WaitForSceneObject::info("WaitForSceneObject", &TutorialStep::info, makes<WaitForSceneObject>(),
                                         {field("path", &WaitForSceneObject::path)});

class WaitForNoModals : public TutorialStep {
    REGISTERED_CLASS
    Text getTypeName() const override { return "Wait For No Modals"; }

    void play(Action callback, int step) override {
        TutorialStep::play(std::move(callback), step);
        MonoModal::OnModalClose->add(playing(), [this](MonoModal&) { look(); });
        look();
    }
    void look() {
        if (MonoModal::OpenModals().empty()) playCallback();
    }
};
const ClassInfo WaitForNoModals::info("WaitForNoModals", &TutorialStep::info, makes<WaitForNoModals>());

// Until the tutorial is killed.
class EventConditional : public TutorialStep {
    REGISTERED_CLASS
    Text getTypeName() const override { return "Event Conditional"; }
};
const ClassInfo EventConditional::info("EventConditional", &TutorialStep::info, makes<EventConditional>());
}  // namespace
}  // namespace Zolvane::Tutorial
