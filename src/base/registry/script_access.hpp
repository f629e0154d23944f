#pragma once

#include "base/registry/class_info.hpp"

// A variable of a class itself.
struct Variable {
    const char* name;
    const FieldType* type;
    void* (*where)();  // in the current world
};

// variable<TutorialSample::_laps>("_laps"), of a static member that is a PerWorld.
template <const auto& state>
Variable variable(const char* name) {
    using T = std::decay_t<decltype(*state)>;
    return {name, &registry::fieldType<T>, [] { return static_cast<void*>(&*state); }};
}

// What written steps, such as a tutorial's, reach of a class beyond its ClassInfo. It stands beside that:
//   const ScriptAccess arrowAccess(SharedTutorialArrow::info, {"Make", "make"});
//
// Steps that came with the game may call whatever is registered. Those out of a downloaded pack may call only the
// methods and functions listed here as harmless: they show, move or pause something, and neither spend, send, delete
// nor answer in the player's name.
class ScriptAccess {
public:
    ScriptAccess(const ClassInfo& of, std::vector<std::string_view> harmless, std::vector<Variable> variables = {});
    ScriptAccess(const ScriptAccess&) = delete;

    static bool isHarmless(const ClassInfo& of, const Method& method);
    static std::vector<Variable> variables(const ClassInfo& of);  // not its bases'

private:
    const ClassInfo& _of;
    std::vector<std::string_view> _harmless;
    std::vector<Variable> _variables;
};
