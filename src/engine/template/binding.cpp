/*
 * Turns template values into bound method calls and runs them. Reading takes a boxed binding as it
 * is; otherwise it needs a method's name, for which the resolver finds an object whose class has
 * that method. Running goes over a copy of the list, each call inside guard(), and a binding
 * without target or method does nothing.
 */
#include "engine/template/binding.hpp"

#include "base/registry/class_members.hpp"

void Binding::operator()() const {
    if (!target || !method) return;
    guard(method->name, [this] { (*method)(target.get(), arguments); });
}

void call(const Bindings& bindings) {
    Bindings now = bindings;  // a call may destroy their owner
    for (const Binding& binding : now) binding();
}

void call(const Bindings& bindings, const Value& argument) {
    Bindings now = bindings;
    // The argument goes to methods that take one and whose binding names no constant, so ["tabs",
    // "tapTab", 2] keeps its 2. It is filled into the copy, which leaves the originals free for
    // another argument next time.
    for (Binding& binding : now)
        if (binding.method && binding.method->parameterCount > 0 && binding.arguments.empty())
            binding.arguments = List{argument};
    call(now);
}

Binding ConvertType<Binding>::read(const Value& value, Resolver* resolver) {
    if (auto* boxed = value.as<Binding>()) return *boxed;
    const List* parts = value.ifList();
    Text called = value.ifText()                                       ? *value.ifText()
                  : parts && parts->size() > 1 && (*parts)[1].ifText() ? *(*parts)[1].ifText()
                                                                       : Text();
    // A list of one leaves `called` empty, so it ends here too.
    if (called.empty() || !resolver || (parts && parts->size() > 3))
        registry::wrongKind("a method's name, or [object, method, constant]", value);
    auto able = [&](Tracked* object) { return object->classInfo() && object->classInfo()->method(called); };
    Binding binding;
    binding.target = resolver->find(parts ? (*parts)[0] : Value(), able, called.c_str());
    binding.method = binding.target->classInfo()->method(called);
    if (parts && parts->size() == 3) binding.arguments = List{(*parts)[2]};
    return binding;
}

void ConvertType<Binding>::copy(Binding& to, const Binding& from) {
    registry::copyField(to.target, from.target);
    to.method = from.method;
    to.arguments = from.arguments;
}

Bindings ConvertType<Bindings>::read(const Value& value, Resolver* resolver) {
    if (auto* boxed = value.as<Bindings>()) return *boxed;
    const List* list = value.ifList();
    if (value.none()) return {};
    // A list that starts with a text is one binding: ["dialog", "close"] is an object and its
    // method, not two methods. Several bindings with bare names first therefore cannot be told
    // apart from it.
    if (!list || (*list)[0].ifText()) return {ConvertType<Binding>::read(value, resolver)};
    Bindings bindings;
    for (const Value& item : *list) bindings.push_back(ConvertType<Binding>::read(item, resolver));
    return bindings;
}

void ConvertType<Bindings>::copy(Bindings& to, const Bindings& from) {
    to.resize(from.size());
    for (size_t i = 0; i < from.size(); ++i) ConvertType<Binding>::copy(to[i], from[i]);
}
