#pragma once

#include <array>

#include "base/geometry/vec2.hpp"
#include "data/types/read_as.hpp"

// A record that reads itself from a map of JSON and writes itself back.
class ISerialized {
public:
    virtual ~ISerialized() = default;
    virtual Map Serialize() const = 0;
    virtual void Deserialize(const Map& map) = 0;
};

// What such records read and write their members with. A list or a map may also come as its JSON text. Whatever is
// neither there nor of a fitting kind throws GameError, except where a fallback is given.
namespace UtilsSerialization {
// With value lookups resolved.
Value Resolve(const Value& value);
List ListOf(const Map& map, std::string_view key);
Map MapOf(const Map& map, std::string_view key);
bool SameName(std::string_view a, std::string_view b);  // in any case
[[noreturn]] void Unreadable(const Value& value);

// None reads as T's default; the names of an enumeration's members in any case.
template <class T>
T DeserializeValue(const Value& value);

// The fallback stands for a missing value and for none.
template <class T>
T GetValueForKey(const Map& map, std::string_view key, T fallback = {}) {
    const Value* value = map.find(key);
    return value && !value->none() ? DeserializeValue<T>(*value) : std::move(fallback);
}

template <class T>
std::vector<T> DeserializeList(const Map& map, std::string_view key) {
    std::vector<T> read;
    for (const Value& item : ListOf(map, key)) read.push_back(DeserializeValue<T>(item));
    return read;
}
template <class Key, class T>
std::vector<std::pair<Key, T>> DeserializeDictionary(const Map& map, std::string_view key) {
    std::vector<std::pair<Key, T>> read;
    for (auto& [name, value] : MapOf(map, key))
        read.emplace_back(DeserializeValue<Key>(name), DeserializeValue<T>(value));
    return read;
}

// As it was made when there is no such key.
template <class Record>
Record GetSerializedObject(const Map& map, std::string_view key) {
    Record record;
    if (map.has(key)) record.Deserialize(MapOf(map, key));
    return record;
}
template <class Record>
std::vector<Record> GetSerializedObjectList(const Map& map, std::string_view key) {
    std::vector<Record> records;
    for (const Map& each : DeserializeList<Map>(map, key)) records.emplace_back().Deserialize(each);
    return records;
}
template <class Record>
List SerializeObjectList(const std::vector<Record>& records) {
    List list;
    for (const Record& record : records) list.add(record.Serialize());
    return list;
}

// {"x": …, "y": …, "z": …, "w": …}, as many as there are. A missing one reads as 0.
inline constexpr std::string_view axes[] = {"x", "y", "z", "w"};
template <class Number, size_t count>
Map Serialize(const std::array<Number, count>& vector) {
    Map map;
    for (size_t i = 0; i < count; ++i) map.set(axes[i], vector[i]);
    return map;
}
inline Map Serialize(Vec2 vector) {
    return Serialize(std::array{vector.x, vector.y});
}
inline Vec2 DeserializeVec2(const Map& map) {
    return {GetValueForKey<float>(map, "x"), GetValueForKey<float>(map, "y")};
}

std::string SerializeColour(const Colour& colour);   // "#rrggbbaa"
Colour DeserializeRGBColour(std::string_view text);  // white, with a line in the log, when it is none
}  // namespace UtilsSerialization

template <class T>
T UtilsSerialization::DeserializeValue(const Value& value) {
    Value resolved = Resolve(value);
    if (resolved.none()) return T();
    if constexpr (std::is_enum_v<T>) {
        if (const EnumInfo* names = EnumInfo::of<T>())
            for (auto& [name, number] : names->members())
                if (SameName(name, resolved.text())) return static_cast<T>(number);
    }
    std::optional<T> read = ReadAs<T>::read(resolved);
    if (!read) Unreadable(resolved);
    return std::move(*read);
}
