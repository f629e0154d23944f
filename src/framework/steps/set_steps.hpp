#pragma once

#include "framework/steps/action_sequence.hpp"

// Steps that change what a template shows.

// Sets a field or property of a component from a text: "0.5", "true", "#FFB52E". A property that has a method to set it
// goes there, so that the component notices. The sequence ends here when there is neither.
class SetComponentValue : public ActionItem {
    REGISTERED_CLASS
public:
    void run(const Action& doNext) override;

private:
    bool set();

    Ref<Component> component;
    Text propertyName, _value;
};

// Shows or hides an object.
class SetObjectValue : public ActionItem {
    REGISTERED_CLASS
public:
    void run(const Action& doNext) override;

private:
    Ref<Object> _target;
    bool active = false;
};
