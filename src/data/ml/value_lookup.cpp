#include "data/ml/value_lookup.hpp"

#include "base/log/log.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "common/localization/localizations.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/detail/keys.hpp"
#include "data/ml/detail/nesting.hpp"
#include "data/ml/detail/parsed.hpp"
#include "data/ml/functions.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/rules.hpp"
#include "data/types/type_select.hpp"

// When a lookup gives none, the map stays what it is.

namespace {
using ValueLookup::Lookup;

Value localized(const Map& map) {
    const Value* mine = map.find(Localizations2::MyLanguageCode());
    return Lookup(mine ? *mine : map["name"]);
}

Value replaced(const Map& map) {
    constexpr size_t longest = 10'000'000;  // placeholders that bring each other would fill the memory
    std::string text = Convert::text(Lookup(map["value"])).string();
    const Map* variables = map["vars"].ifMap();
    if (!variables) return text;
    for (auto& [placeholder, value] : *variables) {
        if (placeholder.empty()) continue;
        Text found = Convert::text(Lookup(value));
        if (text.size() / placeholder.size() * found.size() > longest) throw GameError("a replaced text has no end");
        text = Strings::replace(text, placeholder, found);
    }
    return text;
}

Text textOr(const Map& map, std::string_view key, const char* otherwise) {
    const Value* value = map.find(key);
    return value ? Convert::text(*value) : Text(otherwise);
}
TypeTable& tableOf(std::string_view name) {
    if (TypeTable* table = TypeSelect::Singleton().find(name)) return *table;
    throw GameError("there is no table " + std::string(name));
}

Value named(const Map& map) {
    Text name = Convert::text(map.has("lookup") ? map["lookup"] : map["name"]);
    Text table = textOr(map, "table", "naming_service");
    if (table == "naming_service") return Lookup(Helpers::NamingService(name, table));
    TypeRow* row = tableOf(table).firstWhere(textOr(map, "lookup_column", "name"), name);
    return row ? row->getRaw(textOr(map, "column", "value")) : Value();
}

Value fromDefinition(const Map& map, int32_t id) {
    TypeTable& table = tableOf(Convert::text(needKey(map, "table")));
    TypeRow* row = table.find(id);
    if (!row) throw GameError("there is no row " + std::to_string(id) + " in " + table.name().string());
    return row->getString(Convert::text(needKey(map, "column")));
}
Value fromChosenDefinition(const Map& map) {
    std::vector<TabulonMLPtr> tokens = TabulonML::Make(needKey(map, "id"))->tokens();
    if (tokens.empty()) throw GameError("a lookup has no token that gives its id");
    return fromDefinition(map, Convert::needInteger32(tokens[0]->progress()));
}

Value progressFunction(const Map& map) {
    if (!map.has("ml")) return {};
    double progress = TabulonML::Make(map["ml"])->progress();
    if (!map.has("func")) return progress;
    return Convert::needInteger32(static_cast<float>(Functions::run(map["func"], progress)));
}
Value affordable(const Map& map) {
    if (!map.has("ml")) return {};
    return TabulonML::Make(map["ml"])->canAfford() ? 1.0 : 0.0;
}

// What the search gives, or none when the game's data is at fault.
template <class Search>
std::optional<Value> searched(Search search) {
    try {
        return search();
    } catch (const Nesting::Endless&) {
        throw;
    } catch (const GameError& error) {
        Log::error(std::string("A lookup failed: ") + error.what());
        return {};
    }
}

Value affordableValue(const Map& map) {
    const Value otherwise = map.has("default_value") ? map["default_value"] : Value("");
    if (const Value* byRule = map.find("mls")) {
        if (!byRule->ifMap()) return otherwise;
        std::optional<Value> found = searched([&] {
            for (auto& [rule, value] : *byRule->ifMap())
                if (TabulonML::Make(Value(rule))->canAfford()) return Lookup(value);
            return otherwise;
        });
        if (found) return *found;
    }
    const List* values = map["values"].ifList();
    if (!values) return otherwise;
    return searched([&] {
               for (const Value& entry : *values) {
                   const Map* choice = entry.ifMap();
                   if (!choice || !choice->has("value")) continue;
                   if (!choice->has("ml") || TabulonML::Make((*choice)["ml"])->canAfford()) return (*choice)["value"];
               }
               return otherwise;
           })
        .value_or(otherwise);
}

Value firstAllowed(const Map& map) {
    const List* values = map["values"].ifList();
    if (!values || map["expression_type"].text() != "or") return {};
    return searched([&] {
               for (const Value& entry : *values) {
                   const List* rule = entry["_req_ml"].ifList();
                   if (!rule || TabulonML::Make(*rule)->canAfford()) return Lookup(entry);
               }
               return Value();
           })
        .value_or(Value());
}

Value process(const Map& map) {
    Text type = Convert::text(map["lookup_type"]);
    if (type == "localized") return localized(map);
    if (type == "str_replace") return replaced(map);
    if (type == "naming_service") return named(map);
    if (type == "typeSelect") return fromChosenDefinition(map);
    if (type == "type_select") return fromDefinition(map, Convert::needInteger32(needKey(map, "id")));
    if (type == "ml_progress_func") return progressFunction(map);
    if (type == "ml_can_afford") return affordable(map);
    if (type == "ml_can_afford_value") return affordableValue(map);
    if (type == "expression") return firstAllowed(map);
    return {};
}
}  // namespace

Value ValueLookup::Lookup(const Value& data) {
    if (!Rules::mayBeLookUp(data)) return data;
    Value parsed = data.ifText() ? parsedJson(*data.ifText()) : data;
    const Map* map = parsed.ifMap();
    if (!map || !map->has("lookup_type")) return data;

    std::optional<Nesting> nesting;
    try {
        nesting.emplace();
        Value found = process(*map);
        return found.none() ? data : found;
    } catch (const Nesting::Endless& error) {
        if (!nesting || !nesting->outermost()) throw;
        Log::error(std::string(error.what()) + ": " + Json::write(data));
        return data;
    }
}
