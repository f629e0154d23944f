#pragma once

#include "base/life/found.hpp"
#include "data/types/read_as.hpp"

class TabulonML;
class TabulonObject;
class TypeRow;
class TypeTable;

// Keeps the row, and the table it came from, also when the server has sent a newer one.
using TypeRowPtr = Kept<TypeRow>;

// One row of a definition table: its columns by name, with the readers that fix, for the whole game, what a text, a
// missing column or a value of the wrong kind gives. Rows are shared and read; only overrides, translations and a few
// features that add columns of their own write to them, and such writes never reach the cache file.
class TypeRow {
public:
    TypeRow(Text id, TypeTable* table, Map columns) : _id(std::move(id)), _table(table), _columns(std::move(columns)) {}
    TypeRow(const TypeRow&) = delete;

    int32_t id() const { return getInt("id"); }
    const Text& idText() const { return _id; }
    TypeTable* table() const { return _table; }
    TypeRowPtr shared();

    // The stored values, as they are.
    bool hasColumn(std::string_view column) const { return _columns.has(column); }
    const Value* find(std::string_view column) const { return _columns.find(column); }
    const Map& columns() const { return _columns; }
    const Map& received() const { return _received ? *_received : _columns; }  // without what was written here
    void set(const Text& column, Value value);

    // With value lookups resolved. Throws GameError when there is no such column.
    Value getRaw(std::string_view column) const;

    // 0 when there is nothing that reads as one.
    int32_t getInt(std::string_view column) const;
    bool getBool(std::string_view column) const { return getInt(column) != 0; }
    // 0 for a missing column; throws when the value does not convert.
    int64_t getInt64(std::string_view column) const;
    // Throws for a missing column as well.
    float getFloat(std::string_view column) const;
    // A missing column is logged and reads as "". Picks the player's language where a text comes in several.
    Text getString(std::string_view column) const;
    // The column's text is the key of a localized one.
    Text getStringLocalized(std::string_view column, const List& parameters = {}) const;

    // A missing column is logged. None when it is no JSON, or not of that kind.
    Value getJson(std::string_view column) const;
    std::optional<List> getJsonList(std::string_view column) const;
    std::optional<Map> getJsonDictionary(std::string_view column) const;

    // The picture that the column names: SpritePtr, for whoever includes it.
    template <class Sprite>
    Sprite getSprite(std::string_view column) const {
        return ReadAs<Sprite>::read(getRaw(column)).value_or(Sprite());
    }

    // The expression in a column, for the preferred player unless another object is given.
    std::shared_ptr<TabulonML> getZML(std::string_view column, float level = 1, TabulonObject* who = nullptr) const;

    // The curve in a column at a level.
    double runFunction(std::string_view column, int32_t level) const { return runCurve(column, level); }
    double runFunctionFloat(std::string_view column, float level) const { return runCurve(column, level); }

    // The row of another table that this column names by its id, or none.
    TypeRowPtr getRelationalTypeRow(std::string_view column, std::string_view relationalTable) const;

    // By id, from the last to the first again.
    TypeRowPtr next();
    TypeRowPtr prev();

    // Any type that ReadAs knows. A missing column is logged and gives T's default, as does what does not convert;
    // only an enumeration throws then.
    template <class T>
    T get(std::string_view column) const;
    // Throws for a missing column, too.
    template <class E>
    E getEnum(std::string_view column) const;

    // Writes these columns and gives back what those had held that were there before.
    Map setOverrides(const Map& overrides);

private:
    double runCurve(std::string_view column, double level) const;
    const Value& need(std::string_view column) const;
    void logMissing(std::string_view column) const;
    [[noreturn]] void wrongValue(std::string_view column) const;

    Text _id;
    TypeTable* _table;
    Map _columns;
    std::unique_ptr<Map> _received;  // once something was written
};

template <class T>
T TypeRow::get(std::string_view column) const {
    const Value* value = find(column);
    if (!value) logMissing(column);
    if constexpr (std::is_same_v<T, Text>) return getString(column);
    if constexpr (std::is_same_v<T, std::string>) return getString(column).string();
    if (!value) return T();
    std::optional<T> read = ReadAs<T>::read(*value);
    if (std::is_enum_v<T> && !read) wrongValue(column);
    return read ? std::move(*read) : T();
}

template <class E>
E TypeRow::getEnum(std::string_view column) const {
    std::optional<E> read = ReadAs<E>::read(need(column));
    if (!read) wrongValue(column);
    return *read;
}
