#pragma once

#include "engine/scene/object.hpp"

// One step of an ActionSequence, on an object of the same template. It says when the next one may run; one that never
// does so is the last.
class ActionItem : public Component {
    REGISTERED_CLASS
public:
    virtual void run(const Action& doNext) { (void)doNext; }

protected:
    // What a step hands to the method or constructor that it calls, in the order of its parameters.
    List args;
    // The names to choose from, as tools write them, and the one that was chosen.
    std::vector<Text> _choices;
    int32_t _choiceIndex = 0;
    Text choice() const;

    // A file names an object, not which of its components it means: the first that has the member.
    static Component* thatCan(const Ref<Component>& component, const std::function<bool(const ClassInfo&)>& can);
    static Component* withMethod(const Ref<Component>& component, std::string_view name);
};

// Steps that a template describes in place of code, run in order: when the template appears, or by a button.
//   "ActionSequence": {"_playOnStart": true, "sequence": ["hide", "tell"]},
//   "children": [{"name": "hide", "SetObjectValue": {"_target": "title", "active": false}}, …]
class ActionSequence : public Component {
    REGISTERED_CLASS
public:
    void run();  // from the first step, also while it runs

    // Registered fields of any object, by name: none when there is no such field.
    static void SetField(Tracked* inObj, std::string_view fieldName, const Value& newValue);
    static Value GetField(const Tracked* inObj, std::string_view fieldName);
    template <class T>
    static T* GetReference(const Tracked* inObj, std::string_view fieldName) {
        const auto* reference = GetField(inObj, fieldName).as<Ref<Tracked>>();
        return reference ? dynamic_cast<T*>(reference->get()) : nullptr;
    }
    template <class T>
    static T GetValue(const Tracked* inObj, std::string_view fieldName) {
        return ConvertType<T>::read(GetField(inObj, fieldName), nullptr);
    }

private:
    void onStarted() override;
    void runStep(size_t index);

    bool _playOnStart = false;
    std::vector<Ref<ActionItem>> sequence;
    int32_t _run = 0;  // a step of an earlier run no longer leads on
};
