#pragma once

#include "engine/motion/sequence.hpp"
#include "framework/states/mono_state_machine.hpp"

class CanvasGroup;
class Slider;

// What the player sees while content packs are on their way: a bar and a row of jumping balls. It stays unseen when
// they are there already. When one does not come it says so and offers to try again; the way out is its dialog's.
class SharedEventLoadingScreen : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class ParentState;
    class StateIdle;
    class StateLoading;
    class StateFailed;

    // Calls when all are loaded. A second request takes the place of the first.
    void loadBundles(std::vector<Text> bundles, Action callback);
    void tapRetry();

private:
    void onCreated() override;
    void request();
    void decide();
    void stepBar();
    void followDownload();
    void checkProgress();
    void finish();
    Sequence jumpBalls();
    int32_t loaded() const;
    bool allLoaded() const { return loaded() == std::ssize(_bundleReqs); }

    Ref<Slider> _progressBar;
    std::vector<Ref<Object>> _loadingBalls;
    Ref<CanvasGroup> _loadingScreen, _loadingBar;  // the whole view, which may be none, and what lies around the bar
    Ref<Object> _emitter;                          // may be none
    float _jumpValue = 15, _sinkValue = 1;
    float _loadValue = 2;  // seconds for a step of the bar

    std::vector<Text> _bundleReqs;
    Action _callback;
    int32_t _requests = 0, _underWay = 0;  // how many there were, and the packs of the last that have not ended
    float _restHeight = 0;
    Sequence _barMotion;
};
