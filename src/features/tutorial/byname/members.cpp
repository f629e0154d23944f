#include "features/tutorial/byname/members.hpp"

#include <algorithm>
#include <numeric>

#include "base/registry/script_access.hpp"
#include "base/text/characters.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/scene_helpers/paths.hpp"
#include "engine/scene/scene.hpp"
#include "features/tutorial/run/tutorial.hpp"

namespace Zolvane::Tutorial {
namespace {
const EnumNames<MemberType> memberTypes("Tutorial.MemberType", {{"Method", MemberType::Method},
                                                                {"Property", MemberType::Property},
                                                                {"Variable", MemberType::Variable}});
const EnumNames<WaitMember> waitMembers("Tutorial.WaitMember", {{"Variable", WaitMember::Variable},
                                                                {"Property", WaitMember::Property},
                                                                {"Method", WaitMember::Method}});

std::string textOf(const Method& method) {
    return method.signature();
}
std::string textOf(const Field& field) {
    return std::string(field.type->name) + " " + field.name;
}
std::string textOf(const Variable& variable) {
    return std::string(variable.type->name) + " " + variable.name;
}

// How many letters must be put in, taken out or replaced to make the one from the other.
size_t editDistance(std::string_view one, std::string_view other) {
    std::vector<size_t> row(other.size() + 1);
    std::iota(row.begin(), row.end(), size_t{0});
    for (size_t i = 0; i < one.size(); ++i) {
        size_t corner = std::exchange(row[0], i + 1);
        for (size_t j = 0; j < other.size(); ++j) {
            size_t replaced = corner + (one[i] != other[j]);
            corner = row[j + 1];
            row[j + 1] = std::min({replaced, row[j] + 1, corner + 1});
        }
    }
    return row.back();
}

// Of those that hold `part`, the closest to the whole text among the ones that are as long; else the first.
template <class Member>
const Member& closest(const std::vector<Member>& members, std::string_view text, std::string_view part,
                      const ClassInfo& of) {
    const Member* best = nullptr;
    size_t least = SIZE_MAX;
    for (const Member& member : members) {
        std::string signature = textOf(member);
        if (signature.find(part) == signature.npos) continue;
        size_t distance = signature.size() < text.size() ? SIZE_MAX : editDistance(signature, text);
        if (best && distance >= least) continue;
        best = &member;
        least = distance;
    }
    if (best) return *best;
    throw GameError("Couldn't find method " + std::string(text) + " on " + of.name());
}

// Its own first, then its bases'.
template <class Member>
std::vector<Member> allOf(const ClassInfo& of, const std::vector<Member>& (ClassInfo::*members)() const) {
    std::vector<Member> all;
    for (const ClassInfo* at = &of; at; at = at->base())
        all.insert(all.end(), (at->*members)().begin(), (at->*members)().end());
    return all;
}

std::vector<Method> callable(const Tutorial& tutorial, const ClassInfo& of,
                             const std::vector<Method>& (ClassInfo::*members)() const) {
    std::vector<Method> all;
    for (const ClassInfo* at = &of; at; at = at->base())
        for (const Method& method : (at->*members)())
            if (tutorial.origin() == Tutorial::Origin::Game || ScriptAccess::isHarmless(*at, method))
                all.push_back(method);
    return all;
}

Value valueOf(std::string_view type, const Text& text) {
    std::optional<Value> value;
    if (type == "flag") {
        std::string word = Characters::lower(text);
        if (word == "true" || word == "false") value = word == "true";
    } else if (type == "int" || type == "enum") {
        if (auto number = Convert::parseInteger(text)) value = *number;
        if (!value && type == "enum") value = text;
    } else if (type == "float") {
        if (auto number = Convert::parseNumber(text)) value = *number;
    } else if (type == "string" || type == "value") {
        value = text;
    } else {
        value = Json::read(text);
    }
    if (!value) throw GameError("\"" + text.string() + "\" is no " + std::string(type));
    return *value;
}

List argumentsFor(const Method& method, const Texts& texts) {
    if (texts.size() < method.parameterCount) throw GameError(method.signature() + " takes more parameters");
    std::string types = method.parameters();
    std::vector<std::string_view> each = Strings::split(types, ", ");
    List arguments;
    for (size_t i = 0; i < method.parameterCount; ++i) arguments.add(valueOf(each[i], texts[i]));
    return arguments;
}
}  // namespace

MemberType memberTypeOf(WaitMember type) {
    return type == WaitMember::Method     ? MemberType::Method
           : type == WaitMember::Property ? MemberType::Property
                                          : MemberType::Variable;
}

const ClassInfo& classNamed(const Text& className) {
    if (const ClassInfo* found = ClassInfo::find(className)) return *found;
    throw GameError("there is no class \"" + className.string() + "\"");
}

Value callFunction(const Tutorial& tutorial, const Text& className, const Text& text, const Texts& parameters) {
    const ClassInfo& of = classNamed(className);
    Method function = closest(callable(tutorial, of, &ClassInfo::functions), text, text, of);
    return function(nullptr, argumentsFor(function, parameters));
}

void setVariable(const Text& className, const Text& text, const Text& value) {
    const ClassInfo& of = classNamed(className);
    Variable variable = closest(ScriptAccess::variables(of), text, text, of);
    variable.type->read(variable.where(), valueOf(variable.type->name, value), nullptr);
}

Value callMethod(const Tutorial& tutorial, Component& of, const Text& text, const Texts& parameters) {
    const ClassInfo& kind = *of.classInfo();
    std::string_view name = text.view().substr(0, text.view().find('('));
    Method method = closest(callable(tutorial, kind, &ClassInfo::methods), text, name, kind);
    return method(&of, argumentsFor(method, parameters));
}

std::function<Value()> readerOf(const Tutorial& tutorial, Component& of, MemberType type, const Text& text,
                                const Texts& parameters) {
    const ClassInfo& kind = *of.classInfo();
    Ref<Component> from(&of);
    if (type == MemberType::Variable) {
        Field field = closest(allOf(kind, &ClassInfo::fields), text, text, kind);
        return [from, field] { return from ? field.write(from.get()) : Value(); };
    }
    std::vector<Method> methods = callable(tutorial, kind, &ClassInfo::methods);
    if (type == MemberType::Property)
        std::erase_if(methods, [](const Method& each) { return each.parameterCount > 0; });
    Method method = closest(methods, text, text, kind);
    List arguments = argumentsFor(method, type == MemberType::Method ? parameters : Texts());
    return [from, method, arguments] { return from ? method(from.get(), arguments) : Value(); };
}

std::vector<Component*> componentsOf(const ClassInfo& kind) {
    std::vector<Component*> found = Scene::current().findComponents<Component>();
    std::erase_if(found, [&](Component* each) { return !each->classInfo()->is(kind); });
    return found;
}

Component* componentOf(const ClassInfo& kind, const Text& sceneObjectName) {
    if (sceneObjectName.empty()) {
        std::vector<Component*> all = componentsOf(kind);
        return all.empty() ? nullptr : all[0];
    }
    Object* object = Helpers::findByPath(sceneObjectName);
    if (!object) return nullptr;
    for (Component* each : object->components())
        if (each->classInfo()->is(kind)) return each;
    return nullptr;
}

Object* objectIn(const Value& value) {
    auto* boxed = value.as<Ref<Tracked>>();
    if (!boxed) return nullptr;
    if (auto* component = dynamic_cast<Component*>(boxed->get())) return &component->object();
    return dynamic_cast<Object*>(boxed->get());
}
}  // namespace Zolvane::Tutorial
