#pragma once

#include <map>

#include "data/live/row.hpp"
#include "data/types/keyed.hpp"
#include "data/types/operator.hpp"

class TabulonObject;
class TabulonRowSet;
using TabulonRowSetPtr = Kept<TabulonRowSet>;

// A named set of rows of a live object ("currencies", "inventory", …), each under the values of its key columns. It
// takes the server's instructions, makes rows on demand and tells the game of every change: at once around each one,
// and once in the frame after. Queries give new sets over the same rows; these do not follow the source.
class TabulonRowSet : public Tracked, public std::enable_shared_from_this<TabulonRowSet> {
public:
    using Operator = ::Operator;
    using Rows = Keyed<TabulonRowPtr>;

    // Empty; the object then lets a set of the device read its file.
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
    template <class... Parts>
    TabulonRowPtr get(const Parts&... parts) const {
        return getKey(toKey({Value(parts)...}));
    }
    template <class... Parts>
    TabulonRowPtr getOrCreate(const Parts&... parts) {
        return getOrCreateKey(toKey({Value(parts)...}));
    }
    // A row that is there gets the new data. Key columns then hold texts.
    template <class... Parts>
    TabulonRowPtr create(const Map& initialData, const Parts&... parts) {
        return createKey(toKey({Value(parts)...}), initialData);
    }

    // The same by the key itself.
    static Text toKey(const List& parts);
    TabulonRowPtr getKey(std::string_view key) const;
    TabulonRowPtr getOrCreateKey(const Text& key);
    TabulonRowPtr createKey(const Text& key, Map data = {});

    size_t count() const { return _rows.size(); }
    const Rows& rows() const { return _rows; }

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
    std::map<double, int> frequency(std::string_view column) const;  // how many rows hold each number
    double yam(std::string_view column) const;                       // the value whose total is largest
    TabulonRowPtr next(const TabulonRow* current, std::string_view sort) const;
    TabulonRowPtr prev(const TabulonRow* current, std::string_view sort) const;
    template <class T>
    std::vector<std::shared_ptr<T>> wrap() const;

    // For rows and files of the device.
    bool keptOnDevice() const { return _device; }
    void deviceAuthorityBecomeDirty();
    void deviceAuthorityRowWillUpdate(TabulonRow* row);
    void deviceAuthorityRowDidUpdate(TabulonRow* row);
    // Empty when the names cannot name a file.
    static std::string DeviceAuthorityInternalFileName(std::string_view objectType, std::string_view objectId,
                                                       std::string_view name);
    std::string deviceAuthorityInternalFileName() const;
    void deviceAuthorityRead();
    // False when the file could not be written: the set then stays dirty.
    bool deviceAuthorityWrite();

private:
    void receive(const Text& key, Map data);
    TabulonRowPtr add(const Text& key, Map data);
    void remove(const Text& key);
    void scheduleFrameAfter();

    TabulonObject& _object;
    Text _name;
    Rows _rows;
    // Rows that the game made before the server had any, and that went when it sent the set whole. Whoever follows one
    // hears when it is filled at last.
    Rows _awaited;
    bool _device = false;
    bool _dirty = false;
    bool _frameAfter = false;
};

// for (TabulonRow& row : set): in stored order, nothing when there is no set. The loop may add and remove rows: new
// ones are left out. Only the pointer can be walked, which then lives as long as the loop.
class TabulonRows {
public:
    explicit TabulonRows(TabulonRowSet::Rows::Iterator at) : _at(at) {}
    TabulonRow& operator*() {
        _row = _at->item;
        return *_row;
    }
    TabulonRows& operator++() {
        ++_at;
        return *this;
    }
    bool operator==(std::default_sentinel_t end) const { return _at == end; }

private:
    TabulonRowSet::Rows::Iterator _at;
    TabulonRowPtr _row;  // stays whole until the next step
};
TabulonRows begin(const TabulonRowSet* set);
inline TabulonRows begin(const TabulonRowSetPtr& set) {
    return begin(set.get());
}
inline std::default_sentinel_t end(const TabulonRowSet*) {
    return {};
}
inline std::default_sentinel_t end(const TabulonRowSetPtr&) {
    return {};
}

template <class T>
std::vector<TabulonRowPtr> TabulonRowSet::sort(std::string_view column, Order order) const {
    std::vector<std::pair<T, TabulonRowPtr>> keyed;
    keyed.reserve(count());
    for (TabulonRow& row : this) keyed.emplace_back(ReadAs<T>::read(row[column]).value_or(T()), row.shared_from_this());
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
    for (TabulonRow& row : this) wrapped.push_back(std::make_shared<T>(row.shared_from_this()));
    return wrapped;
}
