#pragma once

#include <cmath>
#include <list>
#include <memory>

#include "base/life/event.hpp"
#include "engine/motion/ease.hpp"

enum class Loop : uint8_t { Restart, Yoyo, Incremental };

// One thing that runs in time: what the handles Tween and Sequence lead to. It keeps the time line, with delay, loops
// and hooks; what is shown at a time is decided by its kind. Game code uses the handles.
class Motion {
public:
    enum class State : uint8_t { Playing, Paused, Ended };
    struct Pass {
        bool back = false;    // time runs backwards
        bool silent = false;  // nobody is told
    };
    static constexpr double tiny = 1e-6;  // seconds; authored lengths are single precision

    Motion() = default;
    Motion(const Motion&) = delete;
    virtual ~Motion() = default;

    double delay = 0;
    double speed = 1;
    int loops = 1;  // below 0: without end
    Loop loop = Loop::Restart;
    Easing easing;
    bool realTime = false;  // ignores the global time scale
    bool keep = false;      // rests when it is complete, and can be played again
    bool nested = false;    // a sequence drives it
    std::list<Action> onStart, onUpdate, onComplete, onKill;

    void setTarget(const Tracked* target) {
        _target = Ref<const Tracked>(target);
        _hasTarget = true;
    }
    bool isOn(const Tracked* target) const { return _hasTarget && target && _target == target; }
    bool targetGone() const { return _hasTarget && !_target; }

    virtual double cycle() = 0;  // seconds of one loop
    double whole();              // of all loops, without the delay
    bool endless() { return loops < 0 && cycle() > 0; }
    double time() const { return _time; }
    State state() const { return _state; }
    bool ended() const { return _state == State::Ended; }
    bool complete() const { return _complete; }
    bool begun() const { return _begun; }

    void play();
    void pause();
    void rewind();             // to the start, delay included
    void finish(bool silent);  // out of its own callbacks: as soon as they have returned
    void kill();
    void endQuietly() { _state = State::Ended; }

    // By the runner: so much time has passed.
    void advance(double seconds);
    // To a time on its own line, by itself or by the sequence around it.
    void moveTo(double time, Pass pass);
    // Shows the state before it began; a sequence does this before each new round.
    void toStart();
    // The next round of the sequence around it goes on where this one ended.
    void goOn();
    // Lets go of everything that was handed to it.
    virtual void release();
    void replaceOnComplete(Action action);

protected:
    virtual void begin() {}
    virtual void show(double time, Pass pass) = 0;
    virtual void showStart() = 0;
    virtual void shift() = 0;

private:
    void run(std::list<Action>& hooks, size_t skipped = 0);
    void step(double time, Pass pass);

    Ref<const Tracked> _target;
    size_t _replaced = 0;  // so many completion hooks have been replaced; they may still be running
    double _waited = 0, _time = 0;
    State _state = State::Playing;
    bool _hasTarget = false, _begun = false, _complete = false;
    bool _stepping = false, _finishing = false, _finishesSilently = false;
};
