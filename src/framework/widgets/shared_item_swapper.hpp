#pragma once

#include "engine/scene/object.hpp"
#include "engine/template/binding.hpp"
#include "engine/template/template.hpp"

// Holds the place of another template, which takes it, or moves in, when the time has come: at once, or when data names
// the parameters. Then the swapper is gone.
class SharedItemSwapper : public Component {
    REGISTERED_CLASS
public:
    enum class InvokationStrategy { AtCreation, Start, Manual };
    enum class ReplacementStrategy { Replace, Child };

    Event<Object&> afterCreation;

    // The copy's component that has a method "make" gets the parameters, each as the type that it takes.
    Object* run(const List& parameters);
    Object* run() { return run(_parameters); }
    void process(const Value& data);  // the parameters as data: a list, or the only one

    void setSharedTemplate(const TemplateRef& prefab) { _sharedTemplate = prefab; }

private:
    void onCreated() override;
    void onStarted() override;
    void callMake(Object& copy, const List& parameters) const;

    InvokationStrategy _invokeOn = InvokationStrategy::AtCreation;
    ReplacementStrategy _replacementStrategy = ReplacementStrategy::Replace;
    TemplateRef _sharedTemplate;
    bool _destroyImageOnChild = true;
    bool _callMake = true;
    List _parameters;
    Bindings _afterCreation;  // with the copy
};
