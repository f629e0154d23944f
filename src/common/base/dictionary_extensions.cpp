/*
 * Reads typed values out of game data. The other readers go through Get, which looks up what a
 * value stands for, and GetInts builds on GetList.
 */
#include "common/base/dictionary_extensions.hpp"

#include "base/value/json.hpp"
#include "common/base/conversions.hpp"
#include "data/ml/value_lookup.hpp"

Value DictionaryExtensions::Get(const Map& map, std::string_view key, const Value& defaultValue) {
    const Value* found = map.find(key);
    // Only a found value is looked up; the default is returned as it is.
    return found ? ValueLookup::Lookup(*found) : defaultValue;
}

TabulonMLPtr DictionaryExtensions::GetZML(const Map& map, std::string_view key, const TabulonMLPtr& defaultValue) {
    if (!map.has(key)) return defaultValue ? defaultValue : TabulonML::Make("[]");
    return TabulonML::Make(Get(map, key));
}

std::optional<std::vector<int32_t>> DictionaryExtensions::GetInts(const Map& map, std::string_view key) {
    // Asked here because GetList answers a missing key and a wrong kind alike, with an empty list.
    if (!map.has(key)) return std::nullopt;
    std::vector<int32_t> numbers;
    for (const Value& item : GetList(map, key)) numbers.push_back(Helpers::ToInt32(item));
    return numbers;
}

List DictionaryExtensions::GetList(const Map& map, std::string_view key) {
    Value value = Get(map, key);
    // The text "[1,2]" is thus read like a real list, and its elements are looked up too.
    if (const Text* text = value.ifText()) value = Json::read(*text);
    List items;
    if (const List* list = value.ifList())
        for (const Value& item : *list) items.add(ValueLookup::Lookup(item));
    return items;
}
