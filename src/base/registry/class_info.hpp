#pragma once

#include <cstddef>
#include <cstring>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/registry/convert_type.hpp"

// How fields of one type are read, written and copied.
struct FieldType {
    const char* name;
    void (*read)(void* field, const Value& value, Resolver* resolver);
    Value (*write)(const void* field);
    void (*copy)(void* to, const void* from);  // references into a tree that is being copied go to its copy
};

struct Field {
    const char* name;
    const FieldType* type;
    ptrdiff_t offset;

    void read(void* object, const Value& value, Resolver* resolver = nullptr) const {
        type->read(at(object), value, resolver);
    }
    Value write(const void* object) const { return type->write(at(const_cast<void*>(object))); }
    void copy(void* to, const void* from) const { type->copy(at(to), at(const_cast<void*>(from))); }

private:
    void* at(void* object) const { return static_cast<char*>(object) + offset; }
};

// An operation that can be called by name: a method, a static function or a way to make the object.
struct Method {
    using Call = Value (*)(Tracked* object, const Method& method, const List& arguments);

    const char* name;
    Call call;
    std::string (*parameters)();  // "int, string"
    size_t parameterCount;
    alignas(void*) unsigned char target[2 * sizeof(void*)] = {};

    // Missing arguments are none; those of a wrong kind throw GameError.
    Value operator()(Tracked* object, const List& arguments = {}) const { return call(object, *this, arguments); }
    std::string signature() const { return std::string(name) + "(" + parameters() + ")"; }
};

// One class that can be found by name, with those members that files, tutorials and the server may reach. ScriptAccess
// can add variables. A class registers beside its own code:
//
//   class Shop : public Panel {
//       REGISTERED_CLASS
//       …
//   };
//   const ClassInfo Shop::info("Shop", &Panel::info, makes<Shop>(),
//                              {field("_title", &Shop::_title)}, {method("open", &Shop::open)});
//
// Nested classes are called "Outer.Inner". Members keep the order of their registration.
class ClassInfo {
public:
    using Maker = Tracked* (*)();

    ClassInfo(const char* name, const ClassInfo* base, Maker maker, std::vector<Field> fields = {},
              std::vector<Method> methods = {}, std::vector<Method> functions = {},
              std::vector<Method> constructors = {});
    ClassInfo(const ClassInfo&) = delete;

    static const ClassInfo* find(std::string_view name);
    static const std::vector<const ClassInfo*>& all();

    const char* name() const { return _name; }
    const ClassInfo* base() const { return _base; }
    bool is(const ClassInfo& other) const;

    bool canMake() const { return _make != nullptr; }
    Tracked* make() const { return _make ? _make() : nullptr; }
    // With the first constructor that takes this many arguments; throws GameError when there is none.
    Tracked* make(const List& arguments) const;

    // Of this class alone, in order.
    const std::vector<Field>& fields() const { return _fields; }
    const std::vector<Method>& methods() const { return _methods; }
    const std::vector<Method>& functions() const { return _functions; }

    // Of this class or the nearest base that has it.
    const Field* field(std::string_view name) const;
    const Method* method(std::string_view name) const;
    const Method* function(std::string_view name) const;

    // Copies every registered field, the bases' first.
    void copyFields(Tracked* to, const Tracked* from) const;

private:
    const char* _name;
    const ClassInfo* _base;
    Maker _make;
    std::vector<Field> _fields;
    std::vector<Method> _methods, _functions, _constructors;
};

#define REGISTERED_CLASS                          \
public:                                           \
    static const ClassInfo info;                  \
    const ClassInfo* classInfo() const override { \
        return &info;                             \
    }                                             \
                                                  \
private:

#include "base/registry/class_members.hpp"
