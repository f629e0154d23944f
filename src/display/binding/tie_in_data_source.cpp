#include "display/binding/tie_in_data_source.hpp"

#include "common/rules/payouts.hpp"
#include "common/settings/logging.hpp"
#include "data/ml/value_lookup.hpp"
#include "data/types/type_select.hpp"

namespace {
// "*" and "2-4" are ranges: their lowest counts.
int32_t parseRarity(const Text& text) {
    std::string_view least = text.view().substr(0, text.view().find('-'));
    return least == "*" ? 1 : static_cast<int32_t>(Convert::parseInteger(least).value_or(0));
}
}  // namespace

void TieInDataSource::addTypeRow(const TypeRowPtr& typeRow) {
    if (typeRow && typeRow->hasColumn("display_content")) _dictionary = typeRow->getJsonDictionary("display_content");
    _typeRow = typeRow;
}

void TieInDataSource::merge(const std::optional<Map>& data, bool overwriteExisting) {
    if (!data) return;
    if (!_dictionary) {
        _dictionary = data;
        return;
    }
    for (auto& [key, value] : *data)
        if (overwriteExisting || !_dictionary->has(key)) _dictionary->set(key, value);
}

bool TieInDataSource::hasColumn(std::string_view column) const {
    TabulonRowPtr row = tabulonRow();
    return _overrides.has(column) || (row && row->nativeData().has(column)) ||
           (_dictionary && _dictionary->has(column)) || (_typeRow && _typeRow->hasColumn(column));
}

Value TieInDataSource::find(std::string_view column) const {
    if (const Value* value = _overrides.find(column)) return *value;
    if (const Value* value = _dictionary ? _dictionary->find(column) : nullptr) return *value;
    if (_row) return (*_row)[column];
    if (const Value* value = _wrapper ? _wrapper->row->nativeData().find(column) : nullptr) return *value;
    if (!_typeRow) return {};
    const Value* value = _typeRow->find(column);
    if (!value) Helpers::Log("Couldn't find " + std::string(column) + " in data source type row");
    return !value ? Value() : value->ifText() ? Value(_typeRow->getString(column)) : *value;
}

Value TieInDataSource::getObject(std::string_view column) const {
    Value value = ValueLookup::Lookup(find(column));
    return value.none() ? Value("") : value;
}

Text TieInDataSource::getString(std::string_view column) const {
    return Convert::text(getObject(column));
}
int32_t TieInDataSource::getInt(std::string_view column, int32_t defaultValue) const {
    return Convert::integer32(getString(column)).value_or(defaultValue);
}
float TieInDataSource::getFloat(std::string_view column, float defaultValue) const {
    std::optional<double> number = Convert::parseNumber(getString(column));
    return number ? static_cast<float>(*number) : defaultValue;
}
bool TieInDataSource::getBool(std::string_view column) const {
    Value value = getObject(column);
    return Convert::text(value) == "1" || Convert::flag(value).value_or(false);
}
std::shared_ptr<TabulonML> TieInDataSource::getZML(std::string_view column) const {
    return Helpers::GetZML(getObject(column));
}
std::optional<Map> TieInDataSource::getDictionary(std::string_view column) const {
    return ReadAs<Map>::read(getObject(column));
}
std::optional<List> TieInDataSource::getList(std::string_view column) const {
    return ReadAs<List>::read(getObject(column));
}

TypeRowPtr TieInDataSource::type() const {
    if (TypeRowPtr type = _row ? _row->type() : nullptr) return type;
    return _wrapper ? _wrapper->type() : _typeRow;
}

// The last one that says anything counts.
TypeRowPtr TieInDataSource::rarity() const {
    Text rarity;
    if (_row) rarity = _row->getString("rarity");
    for (const TypeRowPtr& row : {_wrapper ? _wrapper->type() : nullptr, _typeRow})
        if (row && row->hasColumn("rarity")) rarity = row->getString("rarity");
    if (_dictionary && _dictionary->has("rarity")) rarity = Convert::text((*_dictionary)["rarity"]);
    return TypeSelect::Select("rarities", parseRarity(rarity));
}
