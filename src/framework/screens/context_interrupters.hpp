#pragma once

#include "framework/states/mono_state_machine.hpp"

// Lets others break into a screen that is at rest, once its opening steps are done: each watches for its own moment and
// then has the screen to itself until it says that it is through. One at a time; the first registered is asked first.
class ContextInterrupters : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class Interuptor : public Tracked {
    public:
        virtual bool shouldInterupt() = 0;  // its moment is now
        virtual void handle(Action done) = 0;
        // Watching, while the screen is at rest: whoever sees its moment come calls interupt().
        virtual void on() = 0;
        virtual void off() = 0;

    protected:
        void interupt();

    private:
        friend class ContextInterrupters;
        Ref<ContextInterrupters> _screen;
    };

    class StateQueueInProgress;
    class StateIdle;
    class StateInterupted;

protected:
    void onCreated() override;

    virtual void registerInteruptors() {}
    void addInteruptor(std::shared_ptr<Interuptor> interuptor);

private:
    void handOver(Interuptor& interuptor);

    std::vector<std::shared_ptr<Interuptor>> _interuptors;
};
