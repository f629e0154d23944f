#pragma once

#include "framework/states/mono_state_machine.hpp"

class Label;
class LiveOperation;

// Covers what belongs to an event until that has started and the server has set it up for the player. It counts down
// to the start, and then removes itself.
class SharedPreviewArea : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedPreviewArea* Make(LiveOperation& op);  // none when its template is missing
    SharedPreviewArea* make(LiveOperation& op);
    void init(LiveOperation& op);

private:
    class StatePreview;
    class StateLoading;
    class StateFinished;

    int32_t _startTime = 0;
    Ref<LiveOperation> _op;
    Ref<Label> _timerText;
};

// Says that an event is over, in the place of what belonged to it.
class SharedEndPreview : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedEndPreview* Make(const Text& eventName);  // none when its template is missing
    SharedEndPreview* make(const Text& eventName);
    void init(const Text& eventName);

private:
    Ref<Label> _endText;
};
