#pragma once

#include <functional>
#include <vector>

#include "base/registry/class_info.hpp"

class Component;

// How tutorials reach into the game: by names of classes and their members. A member is named by its whole signature,
// "showTray(flag, int)", or by any part of it; of several that fit, the closest counts. Fields and variables are
// written "flag _open". What cannot be found or called throws GameError.
namespace Zolvane::Tutorial {
class Tutorial;
using Texts = std::vector<Text>;  // arguments, turned into what the member takes

enum class MemberType : uint8_t { Method, Property, Variable };
// The same in the order in which the steps that wait number them.
enum class WaitMember : uint8_t { Variable, Property, Method };
MemberType memberTypeOf(WaitMember type);

const ClassInfo& classNamed(const Text& className);

Value callFunction(const Tutorial& tutorial, const Text& className, const Text& text, const Texts& parameters);
void setVariable(const Text& className, const Text& text, const Text& value);

// Reads a member of this component anew at each call. A property is a method without parameters.
std::function<Value()> readerOf(const Tutorial& tutorial, Component& of, MemberType type, const Text& text,
                                const Texts& parameters);
Value callMethod(const Tutorial& tutorial, Component& of, const Text& text, const Texts& parameters);

// All active ones in the scene, also of classes made from it.
std::vector<Component*> componentsOf(const ClassInfo& kind);
// The first of them, or the one on the object of this name or path. Or none.
Component* componentOf(const ClassInfo& kind, const Text& sceneObjectName);

// The scene object that a value leads to, also through a component on it.
Object* objectIn(const Value& value);
}  // namespace Zolvane::Tutorial
