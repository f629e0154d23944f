#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "base/life/guard.hpp"
#include "base/life/ref.hpp"
#include "base/registry/enum_info.hpp"
#include "base/value/value.hpp"

// Finds what a file's references mean while its fields are read.
class Resolver {
public:
    virtual ~Resolver() = default;
    // The object, or one of its components, that the reference names and that fits; without a reference, the nearest
    // one upwards that fits. Throws GameError when there is none.
    virtual Tracked* find(const Value& reference, const std::function<bool(Tracked*)>& fits, const char* wanted) = 0;
};

// How a C++ type is read from a value and written to one. Specialise it for a type that registered fields and methods
// should take; `read` throws GameError with what it wanted.
template <class T, class = void>
struct ConvertType;

namespace registry {
[[noreturn]] void wrongKind(const char* wanted, const Value& found);
bool readFlag(const Value& value);
int64_t readInteger(const Value& value, int64_t least, int64_t most);
double readNumber(const Value& value);
}  // namespace registry

template <>
struct ConvertType<bool> {
    static constexpr const char* name = "flag";
    static bool read(const Value& value, Resolver*) { return registry::readFlag(value); }
    static Value write(bool value) { return value; }
};

template <class T>
struct ConvertType<T, std::enable_if_t<std::is_integral_v<T> && !std::is_same_v<T, bool>>> {
    static constexpr const char* name = "int";
    static T read(const Value& value, Resolver*) {
        constexpr int64_t most = sizeof(T) < 8 ? static_cast<int64_t>(std::numeric_limits<T>::max()) : INT64_MAX;
        return static_cast<T>(registry::readInteger(value, static_cast<int64_t>(std::numeric_limits<T>::min()), most));
    }
    static Value write(T value) { return value; }
};

template <class T>
struct ConvertType<T, std::enable_if_t<std::is_floating_point_v<T>>> {
    static constexpr const char* name = "float";
    static T read(const Value& value, Resolver*) { return static_cast<T>(registry::readNumber(value)); }
    static Value write(T value) { return value; }
};

template <>
struct ConvertType<Text> {
    static constexpr const char* name = "string";
    static Text read(const Value& value, Resolver*) {
        if (value.none()) return {};
        const Text* text = value.ifText();
        if (!text) registry::wrongKind("a text", value);
        return *text;
    }
    static Value write(const Text& value) { return value; }
};

template <>
struct ConvertType<std::string> {
    static constexpr const char* name = "string";
    static std::string read(const Value& value, Resolver* resolver) {
        return ConvertType<Text>::read(value, resolver).string();
    }
    static Value write(const std::string& value) { return value; }
};

template <>
struct ConvertType<Value> {
    static constexpr const char* name = "value";
    static Value read(const Value& value, Resolver*) { return value; }
    static Value write(const Value& value) { return value; }
};

template <>
struct ConvertType<Map> {
    static constexpr const char* name = "map";
    static Map read(const Value& value, Resolver*) {
        const Map* map = value.ifMap();
        if (!map) registry::wrongKind("a map", value);
        return *map;
    }
    static Value write(const Map& value) { return value; }
};

template <>
struct ConvertType<List> {
    static constexpr const char* name = "list";
    static List read(const Value& value, Resolver*) {
        const List* list = value.ifList();
        if (!list) registry::wrongKind("a list", value);
        return *list;
    }
    static Value write(const List& value) { return value; }
};

// By name; a number is taken as well.
template <class E>
struct ConvertType<E, std::enable_if_t<std::is_enum_v<E>>> {
    static constexpr const char* name = "enum";
    static E read(const Value& value, Resolver*) {
        const EnumInfo* names = EnumInfo::of<E>();
        if (const int64_t* number = names ? names->find(value.text()) : nullptr) return static_cast<E>(*number);
        if (value.kind() == Value::Kind::Integer) return static_cast<E>(value.integer());
        registry::wrongKind(names ? names->name() : "a registered enumeration", value);
    }
    static Value write(E value) { return static_cast<int64_t>(value); }
};

template <class T>
struct ConvertType<std::vector<T>> {
    static constexpr const char* name = "list";
    static std::vector<T> read(const Value& value, Resolver* resolver) {
        const List* list = value.ifList();
        if (!list) registry::wrongKind("a list", value);
        std::vector<T> made;
        made.reserve(list->size());
        for (const Value& item : *list) made.push_back(ConvertType<T>::read(item, resolver));
        return made;
    }
    static Value write(const std::vector<T>& values) {
        List list;
        list.reserve(values.size());
        for (const T& value : values) list.add(ConvertType<T>::write(value));
        return list;
    }
};

// In files a reference is an object's name; at run time the reference itself travels in a value.
template <class T>
struct ConvertType<Ref<T>> {
    static constexpr const char* name = "reference";
    static Ref<T> read(const Value& value, Resolver* resolver) {
        if (value.none()) return {};
        if (auto* boxed = value.as<Ref<Tracked>>()) return Ref<T>(dynamic_cast<T*>(boxed->get()));
        if (!resolver) registry::wrongKind("a reference", value);
        Tracked* found = resolver->find(
            value, [](Tracked* object) { return dynamic_cast<T*>(object) != nullptr; }, typeid(T).name());
        return Ref<T>(dynamic_cast<T*>(found));
    }
    static Value write(const Ref<T>& value) {
        if (!value) return {};
        return Value::box(Ref<Tracked>(value.get()));
    }
};

// Plain functions and methods take pointers to objects of the game; the value holds a reference.
template <class T>
struct ConvertType<T*, std::enable_if_t<std::is_class_v<T>>> {
    static constexpr const char* name = "object";
    static T* read(const Value& value, Resolver* resolver) { return ConvertType<Ref<T>>::read(value, resolver).get(); }
    static Value write(T* value) { return ConvertType<Ref<T>>::write(Ref<T>(value)); }
};
