#pragma once

#include <deque>
#include <functional>
#include <span>

#include "base/life/world.hpp"
#include "data/types/keyed.hpp"
#include "data/types/operator.hpp"
#include "data/types/type_row.hpp"

namespace Config {
// The columns of each table's alternate key, by the table's name.
inline const PerWorld<std::unordered_map<std::string, std::vector<Text>>> TabulonTypeAlts;
}  // namespace Config

class TypeTable;
using TypeTablePtr = Kept<TypeTable>;

// One named definition table: its rows by key, in the order in which the server listed them. Every filter gives a new
// table over the same row objects, so filters chain:
//   TypeSelect::Select("rooms")->where("active", "=", 1)->where("group_id", "=", 7)->first()
// A comparison with a whole number counts a missing column as 0; the others throw. Texts are compared as stored.
class TypeTable : public std::enable_shared_from_this<TypeTable> {
public:
    // `data` holds each row's columns under its key. A row without "id" gets its key as one.
    static TypeTablePtr make(Text name, const Map& data = {}, Text hash = {});

    const Text& name() const { return _name; }
    const Text& hash() const { return _hash; }  // the server's, only to be sent back
    size_t count() const { return _rows.size(); }

    // Adds rows, or puts them in the place of those with the same keys.
    void append(const Map& data);
    // Row key → column → value. Gives back the previous values in the same shape.
    Map setOverrides(const Map& overrides);

    // Rows by the key they were listed under, which is their id in decimal; none when there is no such row.
    TypeRowPtr row(std::string_view key) const { return share(find(key)); }
    TypeRowPtr row(int32_t id) const { return share(find(id)); }
    TypeRow* find(std::string_view key) const;
    TypeRow* find(int32_t id) const;
    bool containsRow(const TypeRow* row) const;
    TypeRowPtr first() const;
    TypeRowPtr last() const;
    std::vector<TypeRowPtr> rows() const;
    // The first row whose column reads as this text, from an index: quick, however often it is asked.
    TypeRow* firstWhere(std::string_view column, std::string_view value) const;
    // By the alternate key that the build configuration names for this table.
    TypeRowPtr alt(std::span<const Value> values) const;

    const Keyed<TypeRow*>& data() const { return _rows; }

    struct Where {
        Text column, oper;
        Value value;  // its kind says which comparison is meant
    };

    // "=", "!=", ">", ">=", "<", "<=". A text is either equal ("=") or not (all others).
    TypeTablePtr where(std::string_view column, std::string_view oper, int32_t value) const;
    TypeTablePtr where(std::string_view column, std::string_view oper, double value) const;
    TypeTablePtr where(std::string_view column, std::string_view oper, std::string_view value) const;
    TypeTablePtr where(std::string_view column, std::string_view oper, const char* value) const {
        return where(column, oper, std::string_view(value));
    }
    // As texts; "in" and "notin" take a list with "," between its parts.
    TypeTablePtr where(std::string_view column, Operator oper, std::string_view value) const;
    TypeTablePtr where(const Where& condition) const { return whereOr({&condition, 1}); }
    // First the rows that pass the first condition, then those that pass only a later one.
    TypeTablePtr whereOr(std::span<const Where> conditions) const;
    // The column's text is, or is not, one of these values' texts.
    TypeTablePtr whereIn(std::string_view column, const List& values) const;
    TypeTablePtr whereInValue(std::string_view column, const List& texts) const;  // with value lookups resolved
    TypeTablePtr whereNotIn(std::string_view column, const List& texts) const;
    // Anything else.
    TypeTablePtr filter(const std::function<bool(const TypeRow&)>& passes) const;

    enum class Order { Ascending, Descending };
    // By a number column. Rows with equal values keep their order.
    std::vector<TypeRowPtr> sort(std::string_view column, Order order = Order::Ascending) const;
    TypeRowPtr next(const TypeRow* current, std::string_view column) const;
    TypeRowPtr prev(const TypeRow* current, std::string_view column) const;

    float max(std::string_view column) const;  // at least -9999
    TypeRowPtr random() const;
    TypeRowPtr weightedRandom(std::string_view column) const;
    std::vector<Text> listString(std::string_view column) const;

    // Counts up with every change of a row or of the set of rows.
    uint32_t changes() const { return _source ? _source->_changes : _changes; }

private:
    friend class TypeRow;
    struct Private {};

public:
    TypeTable(Private, Text name, Text hash) : _name(std::move(name)), _hash(std::move(hash)) {}

private:
    TypeRowPtr share(TypeRow* row) const;
    std::vector<TypeRow*> sorted(std::string_view column, Order order) const;

    struct Index {
        std::string column;
        uint32_t changes;
        std::unordered_map<Text, TypeRow*> rows;
    };

    Text _name, _hash;
    std::deque<TypeRow> _store;  // also rows that were replaced: somebody may hold them
    Keyed<TypeRow*> _rows;
    TypeTablePtr _source;  // of a query's result: owns the rows
    mutable std::vector<std::unique_ptr<Index>> _indexes;
    uint32_t _changes = 0;
};

// for (TypeRow& row : table): in stored order, nothing when there is no table. Only the pointer can be walked, which
// then lives as long as the loop.
class TypeRows {
public:
    explicit TypeRows(Keyed<TypeRow*>::Iterator at) : _at(at) {}
    TypeRow& operator*() const { return *_at->item; }
    TypeRows& operator++() {
        ++_at;
        return *this;
    }
    bool operator==(std::default_sentinel_t end) const { return _at == end; }

private:
    Keyed<TypeRow*>::Iterator _at;
};
TypeRows begin(const TypeTable* table);
inline TypeRows begin(const TypeTablePtr& table) {
    return begin(table.get());
}
inline std::default_sentinel_t end(const TypeTable*) {
    return {};
}
inline std::default_sentinel_t end(const TypeTablePtr&) {
    return {};
}
