#include "features/tutorial/byname/members.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "features/tutorial/run/tutorial_step.hpp"
#include "framework/root/game.hpp"

// Steps that call something by its name and go on.
namespace Zolvane::Tutorial {
namespace {
class CallStaticMethod : public TutorialStep {
    REGISTERED_CLASS
    Text getTypeName() const override { return "Call Static Method"; }

    void play(Action callback, int step) override {
        TutorialStep::play(std::move(callback), step);
        callFunction(parent(), className, methodName, parameters);
        playCallback();
    }

    Text className, methodName;
    Texts parameters;
};
const ClassInfo CallStaticMethod::info("Tutorial.CallStaticMethod", &TutorialStep::info, makes<CallStaticMethod>(),
                                       {field("className", &CallStaticMethod::className),
                                        field("methodName", &CallStaticMethod::methodName),
                                        field("parameters", &CallStaticMethod::parameters)});

// On the first component of a class, or on the one that a certain object has. Without any it goes on.
class CallComponentMethod : public TutorialStep {
    REGISTERED_CLASS
    Text getTypeName() const override { return "Call Component Method"; }

    void play(Action callback, int step) override {
        TutorialStep::play(std::move(callback), step);
        if (Component* component = componentOf(classNamed(className), sceneObjectName))
            callMethod(parent(), *component, methodName, parameters);
        playCallback();
    }

    Text className, methodName, sceneObjectName;
    Texts parameters;
};
const ClassInfo CallComponentMethod::info("Tutorial.CallComponentMethod", &TutorialStep::info,
                                          makes<CallComponentMethod>(),
                                          {field("className", &CallComponentMethod::className),
                                           field("methodName", &CallComponentMethod::methodName),
                                           field("sceneObjectName", &CallComponentMethod::sceneObjectName),
                                           field("parameters", &CallComponentMethod::parameters)});

class SetStaticVariable : public TutorialStep {
    REGISTERED_CLASS
    Text getTypeName() const override { return "Set Static Variable"; }

    void play(Action callback, int step) override {
        TutorialStep::play(std::move(callback), step);
        setVariable(className, variableName, value);
        playCallback();
    }

    Text className, variableName, value;
    int32_t selectedClass = -1, selectedvariable = -1;  // an authoring tool's
};
const ClassInfo SetStaticVariable::info("SetStaticVariable", &TutorialStep::info, makes<SetStaticVariable>(),
                                        {field("className", &SetStaticVariable::className),
                                         field("variableName", &SetStaticVariable::variableName),
                                         field("value", &SetStaticVariable::value),
                                         field("selectedClass", &SetStaticVariable::selectedClass),
                                         field("selectedvariable", &SetStaticVariable::selectedvariable)});

// Goes on with one of some steps: a function says with which. With any other answer it goes on with the next.
class Goto : public TutorialStep {
    REGISTERED_CLASS
    Text getTypeName() const override { return "Goto"; }

    void play(Action callback, int step) override {
        TutorialStep::play(std::move(callback), step);
        int64_t choice =
            registry::readInteger(callFunction(parent(), className, methodName, parameters), INT64_MIN, INT64_MAX);
        int target = choice < 0 || choice >= std::ssize(targetTutorialSteps)
                         ? -1
                         : indexOf(targetTutorialSteps[static_cast<size_t>(choice)]);
        if (target < 0) return playCallback();
        if (target > this->step()) return jumpTo(target);
        Game::WaitOneFrame(whilePlaying([this, target] { jumpTo(target); }));  // a loop must not stop the game
    }

    int indexOf(const Text& id) const {
        auto& steps = parent().steps();
        for (size_t i = 0; i < steps.size(); ++i)
            if (steps[i]->id() == id) return static_cast<int>(i);
        return -1;
    }

    void jumpTo(int index) {
        Tutorial& tutorial = parent();
        Action next = endWithoutCallback();
        tutorial.setPlayingStep(index);
        TutorialStep& target = *tutorial.steps()[static_cast<size_t>(index)];
        target.init(tutorial);
        target.play(std::move(next), index);
    }

    Text className, methodName;
    Texts parameters;
    Texts targetTutorialSteps;  // their ids
};
const ClassInfo Goto::info("Goto", &TutorialStep::info, makes<Goto>(),
                           {field("className", &Goto::className), field("methodName", &Goto::methodName),
                            field("parameters", &Goto::parameters),
                            field("targetTutorialSteps", &Goto::targetTutorialSteps)});
}  // namespace
}  // namespace Zolvane::Tutorial
