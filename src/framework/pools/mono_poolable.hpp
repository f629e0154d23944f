#pragma once

#include "framework/states/mono_state_machine.hpp"

// Makes its object reusable: MonoPooler parks it in place of destroying it, and hands it out again. Whoever shows
// something here clears it when the object enters or leaves the pool.
class MonoPoolable : public MonoStateMachine {
    REGISTERED_CLASS
public:
    Event<> onPoolEnter;
    Event<> onPoolExit;

    int poolAge() const { return _poolAge; }  // how often it has been taken out
    bool parked() const { return _parked; }
    void returnToPool();

    Text source;  // the template's path, by which its pool is found

protected:
    // Who overrides these calls the base as well.
    virtual void didEnterPool() { onPoolEnter(); }
    virtual void didExitPool();

private:
    friend class MonoPooler;
    int _poolAge = 0;
    bool _parked = false;
};
