#pragma once

#include <functional>
#include <set>

#include "base/life/found.hpp"
#include "data/live/row_set.hpp"

class TabulonAuthority;

// One live object of an authority: the player ("user"), a club ("alliance") or any other type that the server defines.
// It holds its row sets by name; these stay as long as the object does.
class TabulonObject : public Tracked {
public:
    TabulonObject(Text id, Text type, TabulonAuthority& authority);
    ~TabulonObject() override;

    // The device authority calls this whenever it hands the object out.
    virtual void create() {}

    const Text& id() const { return _id; }
    const Text& type() const { return _type; }
    TabulonAuthority& authority() const { return _authority; }

    // None, with a line in the log, when there is no such set.
    Found<TabulonRowSet> operator[](std::string_view name) const;
    // None, without a word.
    Found<TabulonRowSet> getRowSet(std::string_view name) const;
    bool hasRowset(std::string_view name) const { return getRowSet(name) != nullptr; }
    const Keyed<Kept<TabulonRowSet>>& rowSets() const;

    // From now on each set gets its rows only when somebody asks for it, by whichever way.
    using Fill = std::function<void(TabulonRowSet& empty)>;
    void fillOnDemand(Fill fill);

    // The single row of the set that is named like the type ("users"), and of the set "personal". Made when missing;
    // none when there is no such set.
    TabulonRowPtr defaultRow();
    TabulonRowPtr personal();
    // Of the default row; 0 when there is nothing.
    Value val(std::string_view column);
    int32_t getInt(std::string_view column);
    int32_t valInt(std::string_view column) { return getInt(column); }

    void update(const Map& meta, const Map& data);
    void delete_(const Map& meta);
    void reset();
    void clearAllData() { reset(); }

    // Row set → row key → the row's own columns. Writing replaces whole row sets: who listened to an old one no longer
    // hears of changes.
    Map nativeData() const;
    void setNativeData(const Map& data);

    // A set that only this client knows.
    void addLocalRowset(const Text& name, const std::vector<Text>& keys);
    // With the key columns of another set; no rows are copied.
    void copyRowsetLocally(std::string_view rowSetName, const Text& localCopyName);

private:
    TabulonRowSet& addRowSet(const Text& name);
    void fill(TabulonRowSet& rowSet) const;

    Text _id, _type;
    TabulonAuthority& _authority;
    Keyed<Kept<TabulonRowSet>> _rowSets;
    std::vector<Kept<TabulonRowSet>> _replaced;  // rows that somebody holds still lead there
    Fill _fill;
    mutable std::set<TabulonRowSet*> _unfilled;
};
