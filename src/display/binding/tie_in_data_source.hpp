#pragma once

#include <optional>

#include "data/live/row.hpp"

class TieInDataSource;
using TieInDataSourcePtr = std::shared_ptr<TieInDataSource>;

// One record for a template to show: a live row, a definition row, a map that code makes up, or several of these, with
// single values on top. Missing columns read as "", those of a live row as "0".
//   TieInDataSource::make(row)->getString("name")
class TieInDataSource {
public:
    template <class... Layers>
    static TieInDataSourcePtr make(const Layers&... layers) {
        return std::make_shared<TieInDataSource>(layers...);
    }
    TieInDataSource() = default;
    explicit TieInDataSource(TabulonRowPtr row) : _row(std::move(row)) {}
    explicit TieInDataSource(std::shared_ptr<TabulonRowWrapper> wrapper) : _wrapper(std::move(wrapper)) {}
    explicit TieInDataSource(const Map& dictionary) : _dictionary(dictionary) {}
    explicit TieInDataSource(const TypeRowPtr& typeRow) { addTypeRow(typeRow); }
    TieInDataSource(const Map& dictionary, const TypeRowPtr& typeRow) : _dictionary(dictionary) { addTypeRow(typeRow); }

    // The row's "display_content", if it has one, then stands above it.
    void addTypeRow(const TypeRowPtr& typeRow);
    void setTypeRow(TypeRowPtr typeRow) { _typeRow = std::move(typeRow); }
    void merge(const std::optional<Map>& data, bool overwriteExisting);  // the first map is taken as it is

    bool hasColumn(std::string_view column) const;
    Value getObject(std::string_view column) const;
    Text getString(std::string_view column) const;
    int32_t getInt(std::string_view column, int32_t defaultValue = 0) const;
    float getFloat(std::string_view column, float defaultValue = 0) const;
    bool getBool(std::string_view column) const;
    std::shared_ptr<TabulonML> getZML(std::string_view column) const;
    std::optional<Map> getDictionary(std::string_view column) const;
    std::optional<List> getList(std::string_view column) const;

    TypeRowPtr type() const;
    TypeRowPtr rarity() const;
    const std::optional<Map>& dictionary() const { return _dictionary; }
    TabulonRowPtr tabulonRow() const { return _row ? _row : _wrapper ? _wrapper->row : nullptr; }

    // Single values, above all else.
    const Value& operator[](std::string_view column) const { return _overrides[column]; }
    void set(const Text& column, Value value) { _overrides.set(column, std::move(value)); }

private:
    Value find(std::string_view column) const;

    Map _overrides;
    TabulonRowPtr _row;
    TypeRowPtr _typeRow;
    std::shared_ptr<TabulonRowWrapper> _wrapper;
    std::optional<Map> _dictionary;
};
