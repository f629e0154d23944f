#include "server/definitions/table_file.hpp"

#include "base/log/log.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "server/definitions/short_rule.hpp"

namespace {
// A step into a map goes by key, into a list by the "id" of its elements.
const Value& find(const Value& world, std::string_view path) {
    const Value* at = &world;
    for (std::string_view step : Strings::split(path, "/")) {
        const List* list = at->ifList();
        if (!list) {
            at = &(*at)[step];
            continue;
        }
        at = &Value::nothing();
        for (const Value& element : *list)
            if (element["id"].text() == step) at = &element;
    }
    return *at;
}

Value number(std::string_view cell) {
    auto number = Convert::parseInteger(cell);
    return number && std::to_string(*number) == cell ? Value(*number) : Value();
}

Value rule(std::string_view cell) {
    std::optional<List> tokens = ShortRule::read(cell.substr(1));
    return tokens ? Value(Json::write(*tokens)) : Value();
}

// Writes out the short rules in a map, however deep. False when one of them makes no sense.
bool expandRules(const Value& value) {
    if (const List* list = value.ifList()) return std::all_of(list->begin(), list->end(), expandRules);
    if (!value.ifMap()) return true;
    Map map = *value.ifMap();
    for (auto& [key, entry] : map.copy()) {
        if (!entry.text().starts_with('=') || entry.text().size() == 1) {
            if (!expandRules(entry)) return false;
            continue;
        }
        map.set(key, rule(entry.text()));
        if (map[key].none()) return false;
    }
    return true;
}

Value valueOf(std::string_view cell, const Value& world) {
    if (cell.starts_with('{') && cell.find("\"=") != std::string_view::npos) {
        Value map = Json::read(cell);
        return map.ifMap() && expandRules(map) ? Value(Json::write(map)) : Value();
    }
    if (cell.starts_with('@')) {
        const Value& text = find(world, cell.substr(1));
        if (text.none()) return {};
        return text.ifMap() ? Value(Json::write(text)) : text;
    }
    if (cell.starts_with('=')) return rule(cell);
    if (Value whole = number(cell); !whole.none()) return whole;
    if (ShortRule::read(cell)) return {};  // its "=" is missing: it would cost nothing
    return Strings::replace(cell, "\\n", "\n");
}
}  // namespace

TableFile TableFile::read(std::string_view place, std::string_view text, const Value& world) {
    TableFile file;
    std::vector<Text>& columns = file.columns;
    int line = 0;
    auto complain = [&](const std::string& what) {
        Log::error(std::string(place) + ":" + std::to_string(line) + ": " + what);
    };
    for (std::string_view row : Strings::split(text, "\n")) {
        ++line;
        if (row.empty()) continue;
        std::vector<std::string_view> cells = Strings::split(row, "\t");
        if (columns.empty()) {
            for (std::string_view cell : cells) {
                std::vector<std::string_view> parts = Strings::split(cell, ">");
                columns.emplace_back(parts[0]);
                if (parts.size() > 1) file.references.push_back({columns.back(), Text(parts[1])});
            }
            continue;
        }
        if (cells.size() > columns.size()) complain("more cells than columns");
        if (cells[0].empty()) complain("there is no id");
        if (cells[0].find(' ') != std::string_view::npos)
            complain("the id \"" + std::string(cells[0]) + "\" holds a blank: between cells stands a tab");
        if (file.rows.has(cells[0])) complain("the id " + std::string(cells[0]) + " is taken");

        Map values;
        for (size_t i = 0; i < std::min(cells.size(), columns.size()); ++i) {
            if (cells[i].empty() || columns[i] == "note") continue;
            Value value = valueOf(cells[i], world);
            if (value.none())
                complain(columns[i].string() +
                         (cells[i].starts_with('@') ? ": there is no text " : ": cannot make sense of ") +
                         std::string(cells[i]));
            else
                values.set(columns[i], value);
        }
        file.rows.set(cells[0], values);
        file.lines[cells[0]] = line;
    }
    if (file.rows.empty()) complain("there are no rows");
    return file;
}
