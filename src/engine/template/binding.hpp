#pragma once

#include <vector>

#include "base/registry/class_info.hpp"

// What a template lets an event of its own do: call a registered method, with at most one constant. In files "close"
// (the nearest object upwards that can), ["dialog", "close"] or ["tabs", "tapTab", 2].
struct Binding {
    Ref<Tracked> target;
    const Method* method = nullptr;
    List arguments;

    void operator()() const;
};

using Bindings = std::vector<Binding>;
void call(const Bindings& bindings);
void call(const Bindings& bindings, const Value& argument);  // for those that name no constant but want one

template <>
struct ConvertType<Binding> {
    static constexpr const char* name = "binding";
    static Binding read(const Value& value, Resolver* resolver);
    static Value write(const Binding& binding) { return Value::box(binding); }
    static void copy(Binding& to, const Binding& from);
};

// One binding or a list of them.
template <>
struct ConvertType<Bindings> {
    static constexpr const char* name = "bindings";
    static Bindings read(const Value& value, Resolver* resolver);
    static Value write(const Bindings& bindings) { return Value::box(bindings); }
    static void copy(Bindings& to, const Bindings& from);
};
