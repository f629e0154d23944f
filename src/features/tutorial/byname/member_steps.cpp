#include "common/game/deferred.hpp"
#include "engine/scene/component.hpp"
#include "features/tutorial/byname/members.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "features/tutorial/run/tutorial_step.hpp"

// Steps that read a component's member by its name.
namespace Zolvane::Tutorial {
namespace {
// Calls or reads a member of a component on the screen's own object. What it stores serves later steps as a
// "Reference".
class ModuleMethod : public TutorialStep {
    REGISTERED_CLASS
public:
    enum class ActionType : uint8_t { Action, Store };

private:
    Text getTypeName() const override { return "Module Method"; }

    void play(Action callback, int step) override {
        TutorialStep::play(std::move(callback), step);
        Component* module = findModuleByName(className);
        if (!module) throw GameError("the screen has no " + className.string());
        Value value = readerOf(parent(), *module, memberType, memberName, parameters)();
        if (actionType == ActionType::Store) {
            if (value.none()) throw GameError("Module Method [" + ToString().string() + "] returned a null value!");
            parent().saveToCache(cacheKey, value);
        }
        playCallback();
    }

    ActionType actionType = ActionType::Action;
    MemberType memberType = MemberType::Method;
    Text className, memberName, cacheKey;
    Texts parameters;
};
const EnumNames<ModuleMethod::ActionType> actionTypes("ModuleMethod.ActionType",
                                                      {{"Action", ModuleMethod::ActionType::Action},
                                                       {"Store", ModuleMethod::ActionType::Store}});
const ClassInfo ModuleMethod::info(
    "ModuleMethod", &TutorialStep::info, makes<ModuleMethod>(),
    {field("actionType", &ModuleMethod::actionType), field("memberType", &ModuleMethod::memberType),
     field("className", &ModuleMethod::className), field("memberName", &ModuleMethod::memberName),
     field("parameters", &ModuleMethod::parameters), field("cacheKey", &ModuleMethod::cacheKey)});

// Base of the steps that wait until a component's member is true.
class WaitForFlag : public TutorialStep {
protected:
    void waitFor(std::function<Component*()> find, const Text& className) {
        auto wait = [this, find, className](Tracked& found) {
            auto& component = static_cast<Component&>(found);
            waitOn(component, readerOf(parent(), component, memberTypeOf(memberType), memberName, parameters),
                   [this, find, className] { waitFor(find, className); });
        };
        whenThere(find, wait, "the component " + className.string());
    }

    WaitMember memberType = WaitMember::Variable;
    Text memberName;
    Texts parameters;

private:
    void waitOn(Component& component, std::function<Value()> read, Action again) {
        if (registry::readFlag(read())) return playCallback();
        Game::WaitOneFrame(whilePlaying([this, from = Ref<Component>(&component), read, again] {
            from ? waitOn(*from, read, again) : again();  // there may be a new one
        }));
    }
};

class WaitForBool : public WaitForFlag {
    REGISTERED_CLASS
    Text getTypeName() const override { return "Wait For Bool"; }

    void play(Action callback, int step) override {
        TutorialStep::play(std::move(callback), step);
        waitFor([this] { return findModuleByName(moduleName); }, moduleName);
    }

    Text moduleName;
};
const ClassInfo WaitForBool::info("WaitForBool", &TutorialStep::info, makes<WaitForBool>(),
                                  {field("memberType", &WaitForBool::memberType),
                                   field("moduleName", &WaitForBool::moduleName),
                                   field("memberName", &WaitForBool::memberName),
                                   field("parameters", &WaitForBool::parameters)});

class WaitForBoolComponent : public WaitForFlag {
    REGISTERED_CLASS
    Text getTypeName() const override { return "Wait For Bool Component"; }

    void play(Action callback, int step) override {
        TutorialStep::play(std::move(callback), step);
        const ClassInfo& kind = classNamed(className);
        waitFor([this, &kind] { return componentOf(kind, sceneObjectName); }, className);
    }

    Text className, sceneObjectName;
};
const ClassInfo WaitForBoolComponent::info("WaitForBoolComponent", &TutorialStep::info, makes<WaitForBoolComponent>(),
                                           {field("memberType", &WaitForBoolComponent::memberType),
                                            field("className", &WaitForBoolComponent::className),
                                            field("memberName", &WaitForBoolComponent::memberName),
                                            field("sceneObjectName", &WaitForBoolComponent::sceneObjectName),
                                            field("parameters", &WaitForBoolComponent::parameters)});
}  // namespace
}  // namespace Zolvane::Tutorial
