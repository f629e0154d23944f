/*
 * Follows a live operation through its phases with a state machine and counts down to its start or
 * end. `determineState` picks the phase from the operation; entering the preview or the active
 * phase chooses the target time and then fires `onStarted`. Each tick goes through `updateTimer`
 * to the current state. The end stops the timer and the machine for good, and
 * SharedLiveOpCountdown does the same when its object is destroyed.
 */
#include "features/liveops/countdown/live_op_countdown.hpp"

#include "common/format/durations.hpp"
#include "common/templates/templates.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "framework/root/game.hpp"
#include "net/pipeline/server_time.hpp"

class LiveOpCountdown::ParentState : public StateOf<LiveOpCountdown> {
public:
    void enter() override {
        // The timer comes first, so listeners of `onStarted` already read the new `countDownTime`.
        _m->startTimer();
        _m->onStarted();
    }
    virtual void updateTimer() {}

protected:
    // Never negative: with a target of 1000 and a server time of 1003 it gives 0.
    int32_t left() const { return std::max(0, _m->_countDownTime - ServerTime::Now()); }
};

class LiveOpCountdown::StateActive : public ParentState {
    void updateTimer() override {
        _m->show(_m->_type == CountDownType::Start ? _m->_idleText : Text(Helpers::TimeToHuman(left())));
        _m->onUpdate();
    }
    void enter() override {
        if (_m->_type == CountDownType::Start) _m->show(_m->_idleText);  // no timer runs that would
        ParentState::enter();
    }
};

class LiveOpCountdown::StateNotStarted : public ParentState {
    void updateTimer() override {
        // The operation must also have left its preview by its own account. Ticks go on during the
        // delay, and `_due` keeps them from asking for the change again.
        if (left() < 1 && !_m->_op->preview() && !std::exchange(_due, true))
            Game::DelayedCallback(whileHere([this] { toState<StateActive>(); }), 1.5);
        _m->onUpdate();
    }
    bool _due = false;
};

// Does not call the parent's `enter`, so no timer starts and `onStarted` stays silent.
class LiveOpCountdown::StateEnded : public ParentState {
    void enter() override {
        LiveOpCountdown& countdown = *_m;
        countdown.show(countdown._idleText);
        countdown.dispose();
        countdown.onEnded();
    }
};

LiveOpCountdown::LiveOpCountdown(LiveOperation& op, CountDownType type, Label* text, Text idleText)
    : _op(&op), _type(type), _text(text), _idleText(std::move(idleText)) {
    determineState();
}

void LiveOpCountdown::determineState() {
    // After the end, further calls do nothing, so `onEnded` fires once.
    if (_disposed || !_op) return;
    if (!state<StateActive>() && _op->active())
        toState<StateActive>();
    else if (!state<StateNotStarted>() && _op->preview())
        toState<StateNotStarted>();
    else if (_op->ended())
        toState<StateEnded>();
}

void LiveOpCountdown::startTimer() {
    // For a start at 1000 and an end at 2000, StartOrEnd counts to 1000 in the preview and to 2000
    // once active. Start has no target when active, nor has End in the preview: 0 pauses the
    // timer.
    if (_op->preview() && _type != CountDownType::End)
        _countDownTime = _op->startTime();
    else
        _countDownTime = _op->active() && _type != CountDownType::Start ? _op->endTime() : 0;

    if (_countDownTime == 0) return _t.pause();
    // A ticking timer is kept, as each tick reads `_countDownTime` afresh.
    if (_t.ticking()) return _t.unpause();
    _t = TickingTimer(this, 1, [this] { updateTimer(); });
    updateTimer();
}

void LiveOpCountdown::updateTimer() {
    if (auto* phase = state<ParentState>()) phase->updateTimer();
}

void LiveOpCountdown::dispose() {
    // Reached both from the ended state and from the widget's destruction.
    if (std::exchange(_disposed, true)) return;
    _t.dispose();
    StateMachine::dispose();
}

void LiveOpCountdown::show(const Text& text) {
    if (_text) _text->setText(text);
}

// The widget

const ClassInfo SharedLiveOpCountdown::info("SharedLiveOpCountdown", &MonoStateMachine::info,
                                            makes<SharedLiveOpCountdown>(),
                                            {field("_timeToStart", &SharedLiveOpCountdown::_timeToStart)});

SharedLiveOpCountdown* SharedLiveOpCountdown::Make() {
    return Helpers::Create<SharedLiveOpCountdown>("shared/sharedSchedulerCountdown");
}

void SharedLiveOpCountdown::init(LiveOperation& operation, LiveOpCountdown::CountDownType type) {
    _opCounter = std::make_shared<LiveOpCountdown>(operation, type, _timeToStart.get());
}

void SharedLiveOpCountdown::onDestroyed() {
    MonoStateMachine::onDestroyed();
    if (_opCounter) _opCounter->dispose();
}

// The backdrop

const ClassInfo SharedLiveopsBackground::info("SharedLiveopsBackground", &Component::info,
                                              makes<SharedLiveopsBackground>(),
                                              {field("_cloud", &SharedLiveopsBackground::_cloud)});

SharedLiveopsBackground* SharedLiveopsBackground::Make() {
    return Helpers::Create<SharedLiveopsBackground>("shared/sharedLiveopsBackground");
}

void SharedLiveopsBackground::onStarted() {
    // Linear easing keeps one speed, so the drift does not slow down between loops.
    if (_cloud) tween::moveBy(_cloud, {3200, 0}, 60).ease(Ease::Linear).loops(-1);
}
