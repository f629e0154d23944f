#pragma once

#include "base/registry/class_info.hpp"

// The short words with which a class lists its members. The code behind them exists once for each type of field and
// each signature, not for each member.

namespace registry {
template <class T>
void copyField(T& to, const T& from) {
    if constexpr (requires { ConvertType<T>::copy(to, from); })
        ConvertType<T>::copy(to, from);
    else
        to = from;
}
template <class T>
void copyField(Ref<T>& to, const Ref<T>& from) {
    Tracked* twin = from.identity() ? from.identity()->twin : nullptr;
    to = twin ? Ref<T>(dynamic_cast<T*>(twin)) : from;
}
template <class T>
void copyField(std::vector<T>& to, const std::vector<T>& from) {
    to.resize(from.size());
    for (size_t i = 0; i < from.size(); ++i)
        if constexpr (std::is_same_v<T, bool>)
            to[i] = from[i];
        else
            copyField(to[i], from[i]);
}

template <class T>
inline const FieldType fieldType{
    ConvertType<T>::name,
    [](void* field, const Value& value, Resolver* resolver) {
        *static_cast<T*>(field) = ConvertType<T>::read(value, resolver);
    },
    [](const void* field) { return ConvertType<T>::write(*static_cast<const T*>(field)); },
    [](void* to, const void* from) { copyField(*static_cast<T*>(to), *static_cast<const T*>(from)); },
};

template <class P>
void keep(Method& method, P target) {
    static_assert(sizeof(P) <= sizeof method.target);
    std::memcpy(method.target, &target, sizeof target);
}
template <class P>
P kept(const Method& method) {
    P target;
    std::memcpy(&target, method.target, sizeof target);
    return target;
}

template <class... A>
std::string parameterNames() {
    std::string names;
    ((names +=
      names.empty() ? ConvertType<std::decay_t<A>>::name : std::string(", ") + ConvertType<std::decay_t<A>>::name),
     ...);
    return names;
}

template <class R, class... A, class Call, size_t... I>
Value apply(const Call& call, const List& arguments, std::index_sequence<I...>) {
    if constexpr (std::is_void_v<R>)
        return call(ConvertType<std::decay_t<A>>::read(arguments[I], nullptr)...), Value();
    else
        return ConvertType<std::decay_t<R>>::write(call(ConvertType<std::decay_t<A>>::read(arguments[I], nullptr)...));
}

template <class R, class... A>
Value callMethod(Tracked* object, const Method& method, const List& arguments) {
    auto target = kept<R (Tracked::*)(A...)>(method);
    return apply<R, A...>([&](auto&&... a) -> R { return (object->*target)(std::forward<decltype(a)>(a)...); },
                          arguments, std::index_sequence_for<A...>{});
}
template <class R, class... A>
Value callFunction(Tracked*, const Method& method, const List& arguments) {
    auto target = kept<R (*)(A...)>(method);
    return apply<R, A...>([&](auto&&... a) -> R { return target(std::forward<decltype(a)>(a)...); }, arguments,
                          std::index_sequence_for<A...>{});
}
}  // namespace registry

template <class C>
ClassInfo::Maker makes() {
    return []() -> Tracked* { return new C; };
}

// A member's distance from the start of its class; Tracked, the first base, starts at the same place.
template <class C, class T>
Field field(const char* name, T C::* member) {
    static_assert(sizeof member == sizeof(ptrdiff_t));
    ptrdiff_t offset;
    std::memcpy(&offset, &member, sizeof offset);
    return {name, &registry::fieldType<T>, offset};
}

template <class C, class R, class... A>
Method method(const char* name, R (C::*target)(A...)) {
    Method made{name, registry::callMethod<R, A...>, registry::parameterNames<A...>, sizeof...(A), {}};
    registry::keep(made, static_cast<R (Tracked::*)(A...)>(target));
    return made;
}
template <class C, class R, class... A>
Method method(const char* name, R (C::*target)(A...) const) {
    return method(name, reinterpret_cast<R (C::*)(A...)>(target));
}

template <class R, class... A>
Method function(const char* name, R (*target)(A...)) {
    Method made{name, registry::callFunction<R, A...>, registry::parameterNames<A...>, sizeof...(A), {}};
    registry::keep(made, target);
    return made;
}

// A way to make the class with these arguments.
template <class C, class... A>
Method constructor() {
    return function("", +[](A... arguments) -> Tracked* { return new C(std::move(arguments)...); });
}

// A plain struct whose fields a file may set, for lists of small records in templates:
//   template <> struct ConvertType<Stop> : ConvertStruct<Stop> {};
//   const std::vector<Field> ConvertStruct<Stop>::fields{field("at", &Stop::at), …};
template <class S>
struct ConvertStruct {
    static constexpr const char* name = "record";
    static const std::vector<Field> fields;

    static S read(const Value& value, Resolver* resolver) {
        const Map* map = value.ifMap();
        if (!map) registry::wrongKind("a record", value);
        S made;
        for (auto& [key, item] : *map) {
            const Field* found = nullptr;
            for (const Field& candidate : fields)
                if (key == candidate.name) found = &candidate;
            if (!found) throw GameError("no field \"" + key.string() + "\" in this record");
            found->read(&made, item, resolver);
        }
        return made;
    }
    static Value write(const S& record) {
        Map map;
        for (const Field& one : fields) map.set(one.name, one.write(&record));
        return map;
    }
    static void copy(S& to, const S& from) {
        for (const Field& one : fields) one.copy(&to, &from);
    }
};
