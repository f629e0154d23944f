#pragma once

#include <memory>
#include <optional>

#include "base/geometry/colour.hpp"
#include "base/registry/enum_info.hpp"
#include "base/value/convert.hpp"

class TabulonML;

// How a value of the game's data is read as a C++ type: `row.get<T>(column)` and the records of data/serial go through
// it. Nothing comes back when it cannot be. What reads a sprite stands beside the code that makes one from a text.
template <class T, class = void>
struct ReadAs;

template <>
struct ReadAs<Value> {
    static std::optional<Value> read(const Value& value) { return value; }
};
template <>
struct ReadAs<bool> {
    static std::optional<bool> read(const Value& value) { return Convert::flag(value); }
};
template <>
struct ReadAs<int32_t> {
    static std::optional<int32_t> read(const Value& value) { return Convert::integer32(value); }
};
template <>
struct ReadAs<int64_t> {
    static std::optional<int64_t> read(const Value& value) { return Convert::integer(value); }
};
template <>
struct ReadAs<double> {
    static std::optional<double> read(const Value& value) { return Convert::number(value); }
};
template <>
struct ReadAs<float> {
    static std::optional<float> read(const Value& value) {
        std::optional<double> number = Convert::number(value);
        if (!number) return {};
        return static_cast<float>(*number);
    }
};
template <>
struct ReadAs<Text> {
    static std::optional<Text> read(const Value& value) { return Convert::text(value); }
};
template <>
struct ReadAs<std::string> {
    static std::optional<std::string> read(const Value& value) { return Convert::text(value).string(); }
};
template <>
struct ReadAs<List> {
    static std::optional<List> read(const Value& value) {
        return value.ifList() ? std::optional(*value.ifList()) : std::nullopt;
    }
};
template <>
struct ReadAs<Map> {
    static std::optional<Map> read(const Value& value) {
        return value.ifMap() ? std::optional(*value.ifMap()) : std::nullopt;
    }
};
template <>
struct ReadAs<Colour> {
    static std::optional<Colour> read(const Value& value);
};
template <>
struct ReadAs<std::shared_ptr<TabulonML>> {
    static std::optional<std::shared_ptr<TabulonML>> read(const Value& value);
};

// By name, in exact case, or by number.
template <class E>
struct ReadAs<E, std::enable_if_t<std::is_enum_v<E>>> {
    static std::optional<E> read(const Value& value) {
        const EnumInfo* names = EnumInfo::of<E>();
        Text text = Convert::text(value);
        if (const int64_t* number = names ? names->find(text) : nullptr) return static_cast<E>(*number);
        if (std::optional<int64_t> number = Convert::parseInteger(text)) return static_cast<E>(*number);
        return {};
    }
};
