#pragma once

#include "base/life/event.hpp"
#include "data/types/type_row.hpp"

class TabulonAuthority;
class TabulonRow;
class TabulonRowSet;

// Keeps the row, also when its set has removed it.
using TabulonRowPtr = Kept<TabulonRow>;

// One keyed row of a live row set. A row with a "type" column is linked to the definition table that is named like its
// set, and reads from there whatever it does not hold itself: the player's own amount, and the name and icon of the
// thing. Unlike a definition row, it answers a missing column with 0 and says nothing.
class TabulonRow : public Tracked, public std::enable_shared_from_this<TabulonRow> {
public:
    TabulonRow(TabulonRowSet& rowSet, Map data);

    Event<TabulonRow*> OnFrameAfterChange;  // once, in the frame after
    Event<TabulonRow*> onUpdate;
    Event<TabulonRow*> onBeforeUpdate;
    Event<TabulonRow*> onBeforeDelete;

    TabulonRowSet& rowSet() const { return _rowSet; }
    TabulonAuthority& authority() const;
    Text rowKey() const;
    // The linked definition row, or none.
    TypeRowPtr type() const;
    TypeRow* definition() const;  // the same, without keeping it

    // Never none: 0 when the column is missing here and there.
    Value operator[](std::string_view column) const;
    Value getObject(std::string_view column) const { return (*this)[column]; }

    Text getString(std::string_view column) const;
    // 0 for a text that is no number; a list or a map throws GameError, and so does a number beyond 64 bits,
    // except as a double. getInt gives the nearest that 32 bits hold.
    int32_t getInt(std::string_view column) const;
    int64_t getLong(std::string_view column) const;
    double getDouble(std::string_view column) const;
    float getFloat(std::string_view column) const;  // 0 for whatever does not convert
    bool getBool(std::string_view column) const { return getInt(column) != 0; }
    std::shared_ptr<TabulonML> getZML(std::string_view column, float level = 1, TabulonObject* who = nullptr) const;
    template <class T>
    T get(std::string_view column) const;
    template <class E>
    E getEnum(std::string_view column) const;

    // Writing raises the row's events, and those of its set when it is kept on this device.
    void set(const Text& column, Value value);
    // Merges columns into a row of the device; one of the server's does not change.
    void update(const Map& data);

    // The live columns; writing them raises nothing.
    const Map& nativeData() const { return _data; }
    void setNativeData(Map data) { _data = std::move(data); }

    // In the set's order, from the last to the first again.
    TabulonRowPtr next() const;
    TabulonRowPtr prev() const;

    // For the row set and the server's replies.
    void receiveUpdateFromRowSet(Map data);
    void willBeDeleted() { onBeforeDelete(this); }
    bool purgeTaget() const { return _purgeTaget; }
    void setPurgeTaget(bool purge) { _purgeTaget = purge; }
    void deviceAuthorityBecomeDirty();

private:
    // What the readers start from; a text that had to be made is kept in `made`.
    const Value& find(std::string_view column, Value& made) const;
    template <class Write>
    void change(Write write);
    void scheduleFrameAfter();
    [[noreturn]] void wrongValue(std::string_view column) const;

    friend class TabulonRowSet;
    TabulonRowSet& _rowSet;
    Text _storedKey;  // not always what rowKey() works out
    Map _data;
    bool _purgeTaget = false;
    bool _frameAfter = false;
};

// Base of typed views of one live row.
class TabulonRowWrapper : public Tracked {
public:
    explicit TabulonRowWrapper(TabulonRowPtr wrapped) : row(std::move(wrapped)) {}

    TabulonRowPtr row;
    virtual TypeRowPtr type() const { return {}; }  // the definition row that describes it
};

template <class T>
T TabulonRow::get(std::string_view column) const {
    if (const Value* own = _data.find(column)) {
        std::optional<T> read = ReadAs<T>::read(*own);
        if (!read) wrongValue(column);
        return std::move(*read);
    }
    TypeRow* definition = this->definition();
    return definition && definition->hasColumn(column) ? definition->get<T>(column) : T();
}

template <class E>
E TabulonRow::getEnum(std::string_view column) const {
    std::optional<E> read = ReadAs<E>::read(getString(column));
    if (!read) wrongValue(column);
    return *read;
}
