#include "data/types/type_table.hpp"

#include <charconv>
#include <unordered_set>

#include "base/life/guard.hpp"
#include "base/text/strings.hpp"
#include "base/time/random.hpp"
#include "data/types/rules.hpp"

namespace {
template <class Number>
bool passes(Number cell, Operator oper, Number wanted) {
    switch (oper) {
        case Operator::Equals:
            return cell == wanted;
        case Operator::NotEquals:
            return cell != wanted;
        case Operator::GreaterThan:
            return cell > wanted;
        case Operator::LessThan:
            return cell < wanted;
        case Operator::GreaterThanOrEquals:
            return cell >= wanted;
        case Operator::LessThanOrEquals:
            return cell <= wanted;
        default:
            return false;
    }
}

const Value& cell(const TypeRow& row, std::string_view column) {
    if (const Value* value = row.find(column)) return *value;
    throw GameError("no column " + std::string(column) + " in row " + row.idText().string() + " of " +
                    row.table()->name().string());
}

bool textPasses(const TypeRow& row, std::string_view column, bool equal, std::string_view wanted) {
    const Value& value = cell(row, column);
    const Text* text = value.ifText();
    return ((text ? text->view() : Convert::text(value).view()) == wanted) == equal;
}

bool meets(const TypeRow& row, const TypeTable::Where& condition) {
    switch (condition.value.kind()) {
        case Value::Kind::Integer:
            return passes<int32_t>(row.getInt(condition.column), operatorOf(condition.oper),
                                   static_cast<int32_t>(condition.value.integer()));
        case Value::Kind::Double:
            return passes<float>(row.getFloat(condition.column), operatorOf(condition.oper),
                                 static_cast<float>(condition.value.number()));
        default:
            return textPasses(row, condition.column, condition.oper == "=", condition.value.text());
    }
}

std::unordered_set<Text> textsOf(const List& values) {
    std::unordered_set<Text> texts;
    for (const Value& value : values) texts.insert(Convert::text(value));
    return texts;
}
}  // namespace

TypeTablePtr TypeTable::make(Text name, const Map& data, Text hash) {
    auto table = std::make_shared<TypeTable>(Private(), std::move(name), std::move(hash));
    table->append(data);
    return table;
}

void TypeTable::append(const Map& data) {
    ++_changes;
    _rows.reserve(_rows.size() + data.size());
    for (auto& [key, value] : data) {
        if (!value.ifMap()) continue;
        Map columns = *value.ifMap();
        const Value* id = columns.find("id");
        if (!id) columns.set("id", key);
        _rows.set(key, &_store.emplace_back(id ? Convert::text(*id) : key, this, columns));
    }
}

Map TypeTable::setOverrides(const Map& overrides) {
    Map previous;
    for (auto& [key, columns] : overrides)
        if (TypeRow* row = find(key); row && columns.ifMap()) previous.set(key, row->setOverrides(*columns.ifMap()));
    return previous;
}

TypeRow* TypeTable::find(std::string_view key) const {
    TypeRow** row = _rows.find(key);
    return row ? *row : nullptr;
}
TypeRow* TypeTable::find(int32_t id) const {
    char digits[12];
    return find(std::string_view(digits, std::to_chars(digits, std::end(digits), id).ptr));
}

bool TypeTable::containsRow(const TypeRow* row) const {
    if (!row) return false;
    if (find(row->idText()) == row) return true;
    for (TypeRow& each : this)
        if (&each == row) return true;
    return false;
}

TypeRowPtr TypeTable::share(TypeRow* row) const {
    return row ? row->shared() : TypeRowPtr();
}

TypeRowPtr TypeTable::first() const {
    for (TypeRow& row : this) return row.shared();
    return {};
}
TypeRowPtr TypeTable::last() const {
    return _rows.empty() ? TypeRowPtr() : _rows.back()->shared();
}

std::vector<TypeRowPtr> TypeTable::rows() const {
    std::vector<TypeRowPtr> rows;
    rows.reserve(count());
    for (TypeRow& row : this) rows.push_back(row.shared());
    return rows;
}

TypeRow* TypeTable::firstWhere(std::string_view column, std::string_view value) const {
    auto fits = [&](auto& index) { return index->column == column; };
    auto found = std::find_if(_indexes.begin(), _indexes.end(), fits);
    if (found == _indexes.end())
        found = _indexes.insert(found, std::make_unique<Index>(Index{std::string(column), changes() - 1, {}}));

    Index& index = **found;
    if (index.changes != changes()) {
        index.changes = changes();
        index.rows.clear();
        for (TypeRow& row : this)
            if (const Value* cell = row.find(column)) index.rows.emplace(Convert::text(*cell), &row);
    }
    auto row = index.rows.find(Text(value));
    return row == index.rows.end() ? nullptr : row->second;
}

TypeRowPtr TypeTable::alt(std::span<const Value> values) const {
    auto columns = Config::TabulonTypeAlts->find(_name.string());
    if (columns == Config::TabulonTypeAlts->end() || columns->second.size() > values.size()) return {};
    for (TypeRow& row : this) {
        size_t place = 0;
        for (const Text& column : columns->second) {
            if (!textPasses(row, column, true, Convert::text(values[place]))) break;
            ++place;
        }
        if (place == columns->second.size()) return row.shared();
    }
    return {};
}

// Filters

TypeTablePtr TypeTable::filter(const std::function<bool(const TypeRow&)>& passes) const {
    auto result = std::make_shared<TypeTable>(Private(), _name, Text());
    result->_source = _source ? _source : TypeTablePtr(std::const_pointer_cast<TypeTable>(shared_from_this()));
    for (auto& [key, row] : _rows)
        if (passes(*row)) result->_rows.set(key, row);
    return result;
}

TypeTablePtr TypeTable::where(std::string_view column, std::string_view oper, int32_t value) const {
    return filter([column, oper = operatorOf(oper), value](const TypeRow& row) {
        return passes<int32_t>(row.getInt(column), oper, value);
    });
}
TypeTablePtr TypeTable::where(std::string_view column, std::string_view oper, double value) const {
    return filter([column, oper = operatorOf(oper), value](const TypeRow& row) {
        return passes<float>(row.getFloat(column), oper, static_cast<float>(value));
    });
}
TypeTablePtr TypeTable::where(std::string_view column, std::string_view oper, std::string_view value) const {
    return filter([=](const TypeRow& row) { return textPasses(row, column, oper == "=", value); });
}
TypeTablePtr TypeTable::where(std::string_view column, Operator oper, std::string_view value) const {
    if (oper != Operator::In && oper != Operator::NotIn) return where(column, textOf(oper), value);
    List texts;
    for (std::string_view text : Strings::split(value, ",")) texts.add(text);
    return oper == Operator::In ? whereIn(column, texts) : whereNotIn(column, texts);
}

TypeTablePtr TypeTable::whereOr(std::span<const Where> conditions) const {
    TypeTablePtr result = filter([](const TypeRow&) { return false; });
    for (const Where& condition : conditions)
        for (auto& [key, row] : _rows)
            if (!result->_rows.find(key) && meets(*row, condition)) result->_rows.set(key, row);
    return result;
}

TypeTablePtr TypeTable::whereIn(std::string_view column, const List& values) const {
    return filter([column, texts = textsOf(values)](const TypeRow& row) {
        return texts.contains(Convert::text(cell(row, column)));
    });
}
TypeTablePtr TypeTable::whereInValue(std::string_view column, const List& values) const {
    return filter([column, texts = textsOf(values)](const TypeRow& row) {
        return texts.contains(Convert::text(row.getRaw(column)));
    });
}
TypeTablePtr TypeTable::whereNotIn(std::string_view column, const List& values) const {
    return filter([column, texts = textsOf(values)](const TypeRow& row) {
        return !texts.contains(Convert::text(cell(row, column)));
    });
}

// Orders and picks

std::vector<TypeRow*> TypeTable::sorted(std::string_view column, Order order) const {
    std::vector<std::pair<float, TypeRow*>> keyed;
    keyed.reserve(count());
    for (TypeRow& row : this) keyed.emplace_back(row.getFloat(column), &row);
    std::stable_sort(keyed.begin(), keyed.end(), [order](auto& a, auto& b) {
        return order == Order::Ascending ? a.first < b.first : b.first < a.first;
    });
    std::vector<TypeRow*> rows;
    rows.reserve(keyed.size());
    for (auto& [number, row] : keyed) rows.push_back(row);
    return rows;
}

std::vector<TypeRowPtr> TypeTable::sort(std::string_view column, Order order) const {
    std::vector<TypeRowPtr> rows;
    rows.reserve(count());
    for (TypeRow* row : sorted(column, order)) rows.push_back(row->shared());
    return rows;
}

TypeRowPtr TypeTable::next(const TypeRow* current, std::string_view column) const {
    if (_rows.empty()) return {};
    std::vector<TypeRow*> rows = sorted(column, Order::Ascending);
    auto place = std::find(rows.begin(), rows.end(), current);
    if (place == rows.end() || ++place == rows.end()) place = rows.begin();
    return (*place)->shared();
}
TypeRowPtr TypeTable::prev(const TypeRow* current, std::string_view column) const {
    std::vector<TypeRow*> rows = sorted(column, Order::Ascending);
    auto place = std::find(rows.begin(), rows.end(), current);
    if (place == rows.end()) return {};
    return (place == rows.begin() ? rows.back() : place[-1])->shared();
}

float TypeTable::max(std::string_view column) const {
    float most = -9999;
    for (TypeRow& row : this) most = std::max(most, static_cast<float>(Convert::needNumber(cell(row, column))));
    return most;
}

TypeRowPtr TypeTable::random() const {
    int64_t place = Random::current().integer(0, static_cast<int64_t>(count()));
    for (TypeRow& row : this)
        if (place-- == 0) return row.shared();
    return {};
}

TypeRowPtr TypeTable::weightedRandom(std::string_view column) const {
    int64_t total = 0;
    for (TypeRow& row : this) total += row.getInt(column);
    if (total <= 0) return {};
    int64_t left = Random::current().integer(1, total + 1);
    for (TypeRow& row : this)
        if ((left -= row.getInt(column)) <= 0) return row.shared();
    return {};
}

std::vector<Text> TypeTable::listString(std::string_view column) const {
    std::vector<Text> texts;
    texts.reserve(count());
    for (TypeRow& row : this) texts.push_back(Convert::text(cell(row, column)));
    return texts;
}

TypeRows begin(const TypeTable* table) {
    static const Keyed<TypeRow*> none;
    return TypeRows((table ? table->data() : none).begin());
}
