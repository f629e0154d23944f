#include "data/types/type_row.hpp"

#include <cmath>

#include "base/life/guard.hpp"
#include "base/log/log.hpp"
#include "base/value/json.hpp"
#include "data/types/rules.hpp"
#include "data/types/type_select.hpp"

namespace {
bool looksLikeMap(std::string_view text) {
    return text.size() > 1 && text.front() == '{' && text.back() == '}';
}

// A text that is written once for each language: {"en": …, "m_de": …}. None when it is not, or not in one we know.
std::optional<Text> inOneLanguage(std::string_view text) {
    if (!looksLikeMap(text) || Rules::setting("parse_type_localizations") != 1) return {};
    Value parsed = Json::read(text);
    const Map* languages = parsed.ifMap();
    if (!languages) return {};

    std::vector<std::string> wanted = {"en", "m_en"};
    if (Rules::setting("localize_type_localizations") == 1) {
        std::string mine = Rules::languageCode().string();
        wanted.insert(wanted.begin(), {mine, "m_" + mine});
    }
    for (const std::string& code : wanted)
        if (const Value* found = languages->find(code)) return Convert::text(*found);
    return {};
}
}  // namespace

TypeRowPtr TypeRow::shared() {
    return std::shared_ptr<TypeRow>(_table->shared_from_this(), this);
}

void TypeRow::set(const Text& column, Value value) {
    if (!_received) {
        _received = std::make_unique<Map>(_columns);
        _columns = _columns.copy();
    }
    _columns.set(column, std::move(value));
    ++_table->_changes;
}

const Value& TypeRow::need(std::string_view column) const {
    if (const Value* value = find(column)) return *value;
    throw GameError("no column " + std::string(column) + " in row " + _id.string() + " of " + _table->name().string());
}

void TypeRow::wrongValue(std::string_view column) const {
    throw GameError(std::string(column) + " of row " + _id.string() + " of " + _table->name().string() +
                    " does not read as wanted: " + Convert::text(need(column)).string());
}

void TypeRow::logMissing(std::string_view column) const {
    Log::error(std::string(column) + " is not in type row! This row is ID " + std::to_string(id()) + ", of table " +
               _table->name().string());
}

Value TypeRow::getRaw(std::string_view column) const {
    return Rules::lookUp(need(column));
}

int32_t TypeRow::getInt(std::string_view column) const {
    const Value* value = find(column);
    if (!value) return 0;
    if (value->kind() != Value::Kind::Integer && Rules::mayBeLookUp(*value))
        return Convert::integer32(Rules::lookUp(*value)).value_or(0);
    return Convert::integer32(*value).value_or(0);
}

int64_t TypeRow::getInt64(std::string_view column) const {
    if (!hasColumn(column)) return 0;
    std::optional<int64_t> number = Convert::integer(getRaw(column));
    if (!number) wrongValue(column);
    return *number;
}

float TypeRow::getFloat(std::string_view column) const {
    std::optional<double> number = Convert::number(getRaw(column));
    if (!number) wrongValue(column);
    return static_cast<float>(*number);
}

Text TypeRow::getString(std::string_view column) const {
    if (!hasColumn(column)) {
        Log::error("Couldn't find " + std::string(column) + " in type row (" + _table->name().string() + ":" +
                   std::to_string(id()) + ")");
        return {};
    }
    Value value = getRaw(column);
    if (const Text* text = value.ifText())
        if (std::optional<Text> mine = inOneLanguage(*text)) return std::move(*mine);
    return Convert::text(value);
}

Text TypeRow::getStringLocalized(std::string_view column, const List& parameters) const {
    return Rules::localized(getString(column), parameters);
}

Value TypeRow::getJson(std::string_view column) const {
    if (!hasColumn(column)) {
        Log::error(std::string(column) + " was not found in this type table (" + _table->name().string() + ":" +
                   _id.string() + ")");
        return {};
    }
    Value value = getRaw(column);
    return value.ifText() ? Json::read(value.text()) : value;
}

std::optional<List> TypeRow::getJsonList(std::string_view column) const {
    return ReadAs<List>::read(getJson(column));
}
std::optional<Map> TypeRow::getJsonDictionary(std::string_view column) const {
    return ReadAs<Map>::read(getJson(column));
}

std::shared_ptr<TabulonML> TypeRow::getZML(std::string_view column, float level, TabulonObject* who) const {
    return Rules::make(getString(column), level, who);
}

double TypeRow::runCurve(std::string_view column, double level) const {
    return Rules::runCurve(getString(column), level);
}

TypeRowPtr TypeRow::getRelationalTypeRow(std::string_view column, std::string_view relationalTable) const {
    return TypeSelect::Select(relationalTable, getInt(column));
}

TypeRowPtr TypeRow::next() {
    return _table->next(this, "id");
}
TypeRowPtr TypeRow::prev() {
    return _table->prev(this, "id");
}

Map TypeRow::setOverrides(const Map& overrides) {
    Map previous;
    for (auto& [column, value] : overrides) {
        if (const Value* now = find(column)) previous.set(column, *now);
        set(column, value);
    }
    return previous;
}
