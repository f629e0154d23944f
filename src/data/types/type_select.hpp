#pragma once

#include "base/life/world.hpp"
#include "data/types/type_table.hpp"

// All definition tables by name: where every feature finds the game's data.
//   TypeSelect::Select("settings")         a table, or none
//   TypeSelect::Select("shop_items", 12)   a row, or none
// A practice server lets the worlds of its players read one set of tables: TypeSelect::share.
class TypeSelect {
public:
    static TypeSelect& Singleton();
    static void share(World& from, World& to);

    static TypeTablePtr Select(std::string_view name) { return Singleton().select(name); }
    // Throws GameError when the table is there but the id does not read as a whole number.
    static TypeRowPtr Select(std::string_view name, const Value& id) { return Singleton().select(name, id); }
    static bool Exists(std::string_view name) { return Singleton().exists(name); }

    // Overrides: table → row key → column → value. The first undoes what it did the time before; the second lets the
    // first set of a call that names a table win, and stays until the table is replaced or ClearOverrides is called.
    static void SetOverrides(const Value& overrides) { Singleton().setOverrides(overrides); }
    static void SetMultiOverrides(const List& list) { Singleton().setMultiOverrides(list); }
    static void ClearOverrides();  // of both kinds

    TypeTablePtr select(std::string_view name) const;
    TypeRowPtr select(std::string_view name, const Value& id) const;
    TypeTable* find(std::string_view name) const;  // without keeping it
    bool exists(std::string_view name) const { return find(name) != nullptr; }

    // `register` is taken by the language.
    void register_(const Text& name, TypeTablePtr table);
    // Nothing happens before the first table is registered.
    void append(const Text& name, const Map& data);

    void retoreOverrides();
    // "table.row.column" → text.
    void loadTranslations(const Map& group);

    // The server has named all its tables. From now on selecting another one is an error; `find` and `exists` are for
    // those that need not be there.
    void setComplete() { _complete = true; }

    bool loaded() const { return _loaded; }
    const Keyed<TypeTablePtr>& raw() const { return _tables; }
    std::vector<Text> tableList() const;

private:
    void setOverrides(const Value& overrides);
    void setMultiOverrides(const List& list);

    // What overrides have changed. A table that was replaced meanwhile is not the one that gets its values back.
    struct Restore {
        TypeTablePtr table;
        Map rows;
    };

    bool _loaded = false, _complete = false;
    Keyed<TypeTablePtr> _tables;
    std::vector<Restore> _typeRestore, _multiRestore;
};
