#pragma once

#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/ui/button.hpp"

// A choice that runs out: use the offer, or skip it. When its fill has drained, it skips by itself. Of the two actions
// exactly one runs for each countdown.
class SharedCountDownButton : public Component {
    REGISTERED_CLASS
public:
    void initialize(Action onUse, Action onSkip, float duration);
    void startButtonCountDown();  // begins to drain a second later, but can be tapped at once
    void tapUse();
    void tapSkip();

private:
    void onCreated() override;
    void choose(Action action, const Bindings& bindings);
    void stop();
    void setInteractable(bool interactable);
    void fill(float amount);
    void startFlashing();
    void flash(bool on);

    Ref<Button> _useButton, _skipButton, _skipTextButton;
    Ref<Image> _buttonFill;
    Ref<Image> _buttonTimeDownImage;  // drains as well, and flashes in the second half
    Ref<CanvasGroup> _buttonTimeDownGroup;
    Text _timeCountDownClip{"effects/countdown"};
    float _timerDuration = 10;
    Bindings _used, _skipped;
    Action _onUse, _onSkip;

    bool _running = false;
    Sequence _countDown, _flashing;
};
