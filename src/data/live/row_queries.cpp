#include <unordered_set>

#include "base/life/guard.hpp"
#include "data/live/live_object.hpp"
#include "data/types/rules.hpp"

bool TabulonRowSet::test(const Value& rowValue, Operator oper, const Value& value) {
    if (oper == Operator::In || oper == Operator::NotIn) {
        bool among = false;
        if (const List* list = value.ifList())
            for (const Value& item : *list) among = among || test(rowValue, Operator::Equals, item);
        return among == (oper == Operator::In);
    }
    if (value.none() || oper == Operator::Unknown) return false;
    std::optional<Value> same = Convert::to(value.kind(), rowValue);
    if (!same) return false;
    if (oper == Operator::Equals) return *same == value;
    if (oper == Operator::NotEquals) return !(*same == value);

    std::optional<double> left = Convert::number(rowValue), right = Convert::number(value);
    if (!left || !right) return false;
    if (Rules::setting("toDouble_switch") <= 0) {
        left = static_cast<float>(*left);
        right = static_cast<float>(*right);
    }
    if (oper == Operator::GreaterThan) return *left > *right;
    if (oper == Operator::LessThan) return *left < *right;
    if (oper == Operator::GreaterThanOrEquals) return *left >= *right;
    return *left <= *right;
}

TabulonRowSetPtr TabulonRowSet::where(std::string_view column, Operator oper, const Value& value) const {
    Rows passing;
    for (auto& [key, row] : _rows)
        if (test((*row)[column], oper, value)) passing.set(key, row);
    return std::make_shared<TabulonRowSet>(_object, _name, std::move(passing));
}

TabulonRowPtr TabulonRowSet::first() const {
    for (auto& [key, row] : _rows) return row;
    return {};
}

std::vector<TabulonRowPtr> TabulonRowSet::toList() const {
    std::vector<TabulonRowPtr> rows;
    rows.reserve(count());
    for (auto& [key, row] : _rows) rows.push_back(row);
    return rows;
}

List TabulonRowSet::list(std::string_view columnName) const {
    List values;
    values.reserve(count());
    for (auto& [key, row] : _rows) {
        const Value* value = row->nativeData().find(columnName);
        if (!value)
            throw GameError("no column " + std::string(columnName) + " in row " + key.string() + " of " +
                            _name.string());
        values.add(*value);
    }
    return values;
}

std::vector<TabulonRowPtr> TabulonRowSet::sort(std::string_view column, Order order) const {
    return sort<double>(column, order);
}

float TabulonRowSet::sum(std::string_view column) const {
    float sum = 0;
    for (auto& [key, row] : _rows) sum += row->getFloat(column);
    return sum;
}

float TabulonRowSet::max(std::string_view column) const {
    float most = 0;
    for (auto& [key, row] : _rows) most = std::max(most, static_cast<float>(Convert::needNumber((*row)[column])));
    return most;
}

int TabulonRowSet::distinct(std::string_view column) const {
    std::unordered_set<std::string> seen;
    for (auto& [key, row] : _rows) {
        Value value = (*row)[column];
        seen.insert(static_cast<char>(value.kind()) + Convert::text(value).string());
    }
    return static_cast<int>(seen.size());
}

std::map<double, int> TabulonRowSet::frequency(std::string_view column) const {
    std::map<double, int> counts;
    for (auto& [key, row] : _rows) ++counts[row->getDouble(column)];
    return counts;
}

double TabulonRowSet::yam(std::string_view column) const {
    std::optional<std::pair<double, double>> most;  // total and value; of equal totals the smallest value
    for (auto& [value, count] : frequency(column))
        if (double total = value * count; !most || total > most->first) most = {total, value};
    return most ? most->second : 0;
}

TabulonRowPtr TabulonRowSet::next(const TabulonRow* current, std::string_view sort) const {
    std::vector<TabulonRowPtr> rows = this->sort(sort);
    if (rows.empty()) return {};
    for (size_t i = 0; i + 1 < rows.size(); ++i)
        if (rows[i].get() == current) return rows[i + 1];
    return rows.front();
}
TabulonRowPtr TabulonRowSet::prev(const TabulonRow* current, std::string_view sort) const {
    std::vector<TabulonRowPtr> rows = this->sort(sort);
    for (size_t i = 0; i < rows.size(); ++i)
        if (rows[i].get() == current) return i > 0 ? rows[i - 1] : rows.back();
    return {};
}
