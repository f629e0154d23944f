#pragma once

#include "data/live/row.hpp"
#include "data/types/keyed.hpp"
#include "data/types/operator.hpp"

class TabulonObject;
class TabulonRowSet;
using TabulonRowSetPtr = std::shared_ptr<TabulonRowSet>;

// A named set of rows of a live object ("currencies", "inventory", …), each under the values of its key columns. It
// takes the server's instructions, makes rows on demand and tells the game of every change: at once around each one,
// and once in the frame after. Queries give new sets over the same rows; these do not follow the source.
class TabulonRowSet : public Tracked, public std::enable_shared_from_this<TabulonRowSet> {
public:
    using Operator = ::Operator;
    using Rows = Keyed<TabulonRowPtr>;

    // Empty; a set of the device reads its file.
    TabulonRowSet(TabulonObject& object, Text name);
    // A query's result.
    TabulonRowSet(TabulonObject& object, Text name, Rows rows);

    Event<> OnFrameAfterChange;
    Event<TabulonRow*> onUpdate;        // added or updated
    Event<TabulonRow*> onBeforeUpdate;  // none when it is about to be added
    Event<TabulonRow*> onAdd;
    Event<TabulonRowSet*> onBeforeAdd;
    Event<TabulonRow*> onDelete;
    Event<TabulonRow*> onBeforeDelete;

    const Text& name() const { return _name; }
    TabulonObject& tabulonObject() const { return _object; }

    // By the values of the key columns: get(7), get("a", "b"). None when there is no such row.
    TabulonRowPtr get(std::initializer_list<Value> parts) const { return getKey(toKey(parts)); }
    template <class... Parts>
    TabulonRowPtr get(const Parts&... parts) const {
        return get({Value(parts)...});
    }
    TabulonRowPtr getKey(std::string_view key) const;  // by the key text itself
    TabulonRowPtr getOrCreate(std::initializer_list<Value> parts);
    template <class... Parts>
    TabulonRowPtr getOrCreate(const Parts&... parts) {
        return getOrCreate({Value(parts)...});
    }
    // Key columns then hold texts. A row that is there gets the new data.
    TabulonRowPtr create(Map initialData, std::initializer_list<Value> parts);
    static Text toKey(std::initializer_list<Value> parts);

    size_t count() const { return _rows.size(); }
    const Rows& rows() const { return _rows; }
    // for (TabulonRow& row : *set): rows may be removed in the loop, but none added.
    class Iterator;
    Iterator begin() const;
    Iterator end() const;

    // The server's instructions: only "key" of `meta` is used.
    void update(const Map& meta, Map data);
    void delete_(const Map& meta);
    void delete_(TabulonRow* row);
    void reset();

    // Row key → the row's own columns. Writing adds or replaces rows and raises nothing.
    Map nativeData() const;
    void setNativeData(const Map& data);

    // Queries.
    static bool test(const Value& rowValue, Operator oper, const Value& value);
    static bool test(const Value& rowValue, std::string_view oper, const Value& value) {
        return test(rowValue, operatorOf(oper), value);
    }
    TabulonRowSetPtr where(std::string_view column, Operator oper, const Value& value) const;
    TabulonRowSetPtr where(std::string_view column, std::string_view oper, const Value& value) const {
        return where(column, operatorOf(oper), value);
    }
    TabulonRowPtr first() const;
    std::vector<TabulonRowPtr> toList() const;
    List list(std::string_view columnName) const;  // own values; throws when a row lacks the column
    enum class Order { Ascending, Descending };
    std::vector<TabulonRowPtr> sort(std::string_view column, Order order = Order::Ascending) const;
    template <class T>
    std::vector<TabulonRowPtr> sort(std::string_view column, Order order = Order::Ascending) const;
    float sum(std::string_view column) const;
    float max(std::string_view column) const;  // at least 0
    int distinct(std::string_view column) const;
    std::vector<std::pair<double, int>> frequency(std::string_view column) const;  // value and how many rows hold it
    double yam(std::string_view column) const;                                     // the value whose total is largest
    TabulonRowPtr next(const TabulonRow* current, std::string_view sort) const;
    TabulonRowPtr prev(const TabulonRow* current, std::string_view sort) const;
    template <class T>
    std::vector<std::shared_ptr<T>> wrap() const;

    // For rows and files of the device.
    bool keptOnDevice() const { return _device; }
    void deviceAuthorityBecomeDirty();
    void deviceAuthorityRowWillUpdate(TabulonRow* row);
    void deviceAuthorityRowDidUpdate(TabulonRow* row);
    std::string deviceAuthorityInternalFileName() const;
    void deviceAuthorityRead();
    // False when the file could not be written: the set then stays dirty.
    bool deviceAuthorityWrite();

private:
    void scheduleFrameAfter();
    void removing(TabulonRow* row, std::string_view key);

    TabulonObject& _object;
    Text _name;
    Rows _rows;
    bool _device = false;
    bool _dirty = false;
    bool _frameAfter = false;
};

class TabulonRowSet::Iterator {
public:
    explicit Iterator(Rows::Iterator at) : _at(at) {}
    TabulonRow& operator*() const { return *_at->item; }
    Iterator& operator++() {
        ++_at;
        return *this;
    }
    bool operator==(const Iterator& other) const { return _at == other._at; }

private:
    Rows::Iterator _at;
};
inline TabulonRowSet::Iterator TabulonRowSet::begin() const {
    return Iterator(_rows.begin());
}
inline TabulonRowSet::Iterator TabulonRowSet::end() const {
    return Iterator(_rows.end());
}

template <class T>
std::vector<TabulonRowPtr> TabulonRowSet::sort(std::string_view column, Order order) const {
    std::vector<std::pair<T, TabulonRowPtr>> keyed;
    keyed.reserve(count());
    for (TabulonRow& row : *this)
        keyed.emplace_back(ReadAs<T>::read(row[column]).value_or(T()), row.shared_from_this());
    std::stable_sort(keyed.begin(), keyed.end(), [order](auto& a, auto& b) {
        return order == Order::Ascending ? a.first < b.first : b.first < a.first;
    });
    std::vector<TabulonRowPtr> sorted;
    sorted.reserve(keyed.size());
    for (auto& [value, row] : keyed) sorted.push_back(std::move(row));
    return sorted;
}

template <class T>
std::vector<std::shared_ptr<T>> TabulonRowSet::wrap() const {
    std::vector<std::shared_ptr<T>> wrapped;
    wrapped.reserve(count());
    for (TabulonRow& row : *this) wrapped.push_back(std::make_shared<T>(row.shared_from_this()));
    return wrapped;
}
