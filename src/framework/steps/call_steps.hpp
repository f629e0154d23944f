#pragma once

#include "framework/steps/action_sequence.hpp"
#include "net/pipeline/server_request.hpp"

// Steps that call code by name. Only what is registered can be reached; a name that is not there is a log line, and the
// sequence goes on.

// A method of a component.
class CallComponentMethod : public ActionItem {
    REGISTERED_CLASS
public:
    void run(const Action& doNext) override;

private:
    Ref<Component> _component;
};

// A static function of a class.
class CallStaticMethod : public ActionItem {
    REGISTERED_CLASS
public:
    void run(const Action& doNext) override;

private:
    Text _className;
};

// Makes an object, for what happens when it is made: its life ends with the step. A nested class is called
// "Outer.Inner".
class InstantiateClass : public ActionItem {
    REGISTERED_CLASS
public:
    void run(const Action& doNext) override;

private:
    Text _className;
};

// Sends a command without arguments. The sequence ends here; what follows the answer is a method of a component.
class InstantiateServerCommand : public ActionItem {
    REGISTERED_CLASS
public:
    Event<const ServerRequest&> onCallback;
    void run(const Action& doNext) override;
    void afterCallback(const ServerRequest& request);

private:
    void onCreated() override { onCallback.add(this, &InstantiateServerCommand::afterCallback); }

    Text _className;
    Ref<Component> _callbackComponent;
    Text _callbackMethod;
};
