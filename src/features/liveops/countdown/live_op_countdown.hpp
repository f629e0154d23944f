#pragma once

#include "framework/core/ticking_timer.hpp"
#include "framework/states/mono_state_machine.hpp"
#include "framework/states/state_machine.hpp"

class Label;
class LiveOperation;

// Follows one live operation from its preview to its end, and writes the time that is left of it into a label. It moves
// on by itself when the operation starts, but ends only when its owner calls `determineState` again.
class LiveOpCountdown : public StateMachine {
public:
    enum class CountDownType { Start, End, StartOrEnd };
    LiveOpCountdown(LiveOperation& op, CountDownType type, Label* text, Text idleText = {});

    Event<> onStarted;  // a phase has begun: the preview, or the operation itself
    Event<> onUpdate;   // each second
    Event<> onEnded;

    int32_t countDownTime() const { return _countDownTime; }  // the moment counted down to; 0 when there is none
    void determineState();
    void startTimer();
    void updateTimer();
    void dispose() override;

private:
    class ParentState;
    class StateNotStarted;
    class StateActive;
    class StateEnded;
    void show(const Text& text);

    Ref<LiveOperation> _op;
    CountDownType _type;
    Ref<Label> _text;
    Text _idleText;
    TickingTimer _t;
    int32_t _countDownTime = 0;
    bool _disposed = false;
};

// A label with such a countdown.
class SharedLiveOpCountdown : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedLiveOpCountdown* Make();
    void init(LiveOperation& operation, LiveOpCountdown::CountDownType type);

private:
    void onDestroyed() override;

    Ref<Label> _timeToStart;
    std::shared_ptr<LiveOpCountdown> _opCounter;
};

// A sky behind the screens of live operations, whose clouds drift sideways without end.
class SharedLiveopsBackground : public Component {
    REGISTERED_CLASS
public:
    static SharedLiveopsBackground* Make();

private:
    void onStarted() override;

    Ref<Object> _cloud;
};
