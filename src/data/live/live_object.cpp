#include "data/live/live_object.hpp"

#include "base/log/log.hpp"
#include "base/text/characters.hpp"
#include "data/live/authority.hpp"

TabulonObject::TabulonObject(Text id, Text type, TabulonAuthority& authority)
    : _id(std::move(id)), _type(std::move(type)), _authority(authority) {
    for (const Text& name : authority.getDef(_type)) addRowSet(name);
}
TabulonObject::~TabulonObject() = default;

TabulonRowSet& TabulonObject::addRowSet(const Text& name) {
    auto rowSet = std::make_shared<TabulonRowSet>(*this, name);
    if (hasRowset(name)) _replaced.push_back(*_rowSets.find(name));
    _rowSets.set(name, rowSet);
    if (rowSet->keptOnDevice()) rowSet->deviceAuthorityRead();
    return *rowSet;
}

Found<TabulonRowSet> TabulonObject::getRowSet(std::string_view name) const {
    TabulonRowSetPtr* rowSet = _rowSets.find(name);
    if (!rowSet) return nullptr;
    fill(**rowSet);
    return rowSet->get();
}
const Keyed<TabulonRowSetPtr>& TabulonObject::rowSets() const {
    for (auto& [name, rowSet] : _rowSets) fill(*rowSet);
    return _rowSets;
}
Found<TabulonRowSet> TabulonObject::operator[](std::string_view name) const {
    TabulonRowSet* rowSet = getRowSet(name);
    if (!rowSet) Log::error("Cannot find rowset " + std::string(name));
    return rowSet;
}

void TabulonObject::fillOnDemand(Fill fill) {
    _fill = std::move(fill);
    for (auto& [name, rowSet] : _rowSets) _unfilled.insert(rowSet.get());
}
void TabulonObject::fill(TabulonRowSet& rowSet) const {
    if (!_unfilled.empty() && _unfilled.erase(&rowSet)) _fill(rowSet);
}

TabulonRowPtr TabulonObject::defaultRow() {
    TabulonRowSet* rowSet = (*this)[Characters::lower(_type) + "s"];
    return rowSet ? rowSet->getOrCreateKey({}) : TabulonRowPtr();
}
TabulonRowPtr TabulonObject::personal() {
    TabulonRowSet* rowSet = (*this)["personal"];
    return rowSet ? rowSet->getOrCreateKey({}) : TabulonRowPtr();
}
Value TabulonObject::val(std::string_view column) {
    TabulonRowPtr row = defaultRow();
    return row ? (*row)[column] : Value(0);
}
int32_t TabulonObject::getInt(std::string_view column) {
    TabulonRowPtr row = defaultRow();
    return row ? row->getInt(column) : 0;
}

void TabulonObject::update(const Map& meta, const Map& data) {
    if (TabulonRowSet* rowSet = (*this)[Convert::text(meta["row_set"])]) rowSet->update(meta, data);
}
void TabulonObject::delete_(const Map& meta) {
    if (TabulonRowSet* rowSet = (*this)[Convert::text(meta["row_set"])]) rowSet->delete_(meta);
}
void TabulonObject::reset() {
    for (auto& [name, rowSet] : rowSets()) rowSet->reset();
}

Map TabulonObject::nativeData() const {
    Map data;
    for (auto& [name, rowSet] : rowSets()) data.set(name, rowSet->nativeData());
    return data;
}
void TabulonObject::setNativeData(const Map& data) {
    for (auto& [name, rows] : data) {
        TabulonRowSet& rowSet = addRowSet(name);
        if (rows.ifMap()) rowSet.setNativeData(*rows.ifMap());
    }
}

void TabulonObject::addLocalRowset(const Text& name, const std::vector<Text>& keys) {
    if (!hasRowset(name)) addRowSet(name);
    _authority.addLocalRowSet(_type, name, keys);
}
void TabulonObject::copyRowsetLocally(std::string_view rowSetName, const Text& localCopyName) {
    const std::vector<Text>* keys = _authority.getKeys(_type, rowSetName);
    addLocalRowset(localCopyName, keys ? *keys : std::vector<Text>());
}
