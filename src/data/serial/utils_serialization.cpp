#include "data/serial/utils_serialization.hpp"

#include "base/codec/bytes.hpp"
#include "base/life/guard.hpp"
#include "base/log/log.hpp"
#include "base/text/characters.hpp"
#include "base/value/json.hpp"
#include "data/types/rules.hpp"

namespace {
Value member(const Map& map, std::string_view key) {
    const Value& value = map[key];
    return value.ifText() ? Json::read(value.text()) : value;
}
[[noreturn]] void missing(const char* wanted, std::string_view key) {
    throw GameError("there is no " + std::string(wanted) + " under " + std::string(key));
}
}  // namespace

Value UtilsSerialization::Resolve(const Value& value) {
    return Rules::lookUp(value);
}
List UtilsSerialization::ListOf(const Map& map, std::string_view key) {
    Value value = member(map, key);
    if (!value.ifList()) missing("list", key);
    return *value.ifList();
}
Map UtilsSerialization::MapOf(const Map& map, std::string_view key) {
    Value value = member(map, key);
    if (!value.ifMap()) missing("map", key);
    return *value.ifMap();
}
bool UtilsSerialization::SameName(std::string_view a, std::string_view b) {
    return Characters::lower(a) == Characters::lower(b);
}
void UtilsSerialization::Unreadable(const Value& value) {
    throw GameError("does not read as wanted: " + Convert::text(value).string());
}

std::string UtilsSerialization::SerializeColour(const Colour& colour) {
    uint32_t packed = colour.packed();
    std::string bytes;
    for (int i = 0; i < 4; ++i) bytes += static_cast<char>(packed >> 8 * i & 255);
    return "#" + Bytes::toHex(bytes);
}
Colour UtilsSerialization::DeserializeRGBColour(std::string_view text) {
    std::optional<Colour> colour = Colour::parse(text);
    if (!colour) Log::error("Failed parsing colour string: " + std::string(text));
    return colour.value_or(Colour::white);
}
