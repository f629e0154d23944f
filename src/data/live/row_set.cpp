#include "data/live/row_set.hpp"

#include "base/text/strings.hpp"
#include "base/value/contents.hpp"
#include "common/game/deferred.hpp"
#include "data/device/tabulon_write.hpp"
#include "data/live/authority.hpp"

namespace {
template <class Subject>
void raise(const Event<Subject*>& event, Subject* subject) {
    if (TabulonAuthority::sendEvents()) event(subject);
}
}  // namespace

TabulonRowSet::TabulonRowSet(TabulonObject& object, Text name)
    : _object(object), _name(std::move(name)), _device(object.authority().keepsFiles()) {}
TabulonRowSet::TabulonRowSet(TabulonObject& object, Text name, Rows rows)
    : _object(object), _name(std::move(name)), _rows(std::move(rows)) {}

TabulonRows begin(const TabulonRowSet* set) {
    static const TabulonRowSet::Rows none;
    return TabulonRows((set ? set->rows() : none).begin());
}

// Rows by key

Text TabulonRowSet::toKey(const List& parts) {
    if (parts.size() == 1) return Convert::text(parts[0]);
    std::string key;
    for (const Value& part : parts) key += Convert::text(part).string() + "|";
    while (key.ends_with('|')) key.pop_back();
    return key;
}

TabulonRowPtr TabulonRowSet::getKey(std::string_view key) const {
    TabulonRowPtr* row = _rows.find(key);
    return row ? *row : TabulonRowPtr();
}
TabulonRowPtr TabulonRowSet::getOrCreateKey(const Text& key) {
    TabulonRowPtr row = getKey(key);
    return row ? row : createKey(key);
}

TabulonRowPtr TabulonRowSet::createKey(const Text& key, Map data) {
    if (const std::vector<Text>* columns = _object.authority().getKeys(_object.type(), _name)) {
        std::vector<std::string_view> pieces = Strings::split(key, "|");
        for (size_t i = 0; i < columns->size() && i < pieces.size(); ++i) data.set((*columns)[i], pieces[i]);
    }
    receive(key, std::move(data));
    return getKey(key);
}

// Changes

void TabulonRowSet::update(const Map& meta, Map data) {
    receive(Convert::text(meta["key"]), std::move(data));
}

void TabulonRowSet::receive(const Text& key, Map data) {
    TabulonRowPtr row = getKey(key);
    raise(onBeforeUpdate, row.get());
    if (row) {
        row->receiveUpdateFromRowSet(std::move(data));
    } else {
        raise(onBeforeAdd, this);
        if (TabulonRowPtr* awaited = _awaited.find(key)) {
            row = _rows.set(key, *awaited);
            _awaited.remove(key);
            row->receiveUpdateFromRowSet(std::move(data));
        } else {
            row = add(key, std::move(data));
        }
        raise(onAdd, row.get());
    }
    raise(onUpdate, row.get());
    scheduleFrameAfter();
}

void TabulonRowSet::delete_(const Map& meta) {
    remove(Convert::text(meta["key"]));
    scheduleFrameAfter();
}

void TabulonRowSet::delete_(TabulonRow* row) {
    if (getKey(row->_storedKey).get() == row) remove(row->_storedKey);
    scheduleFrameAfter();
}

void TabulonRowSet::remove(const Text& key) {
    TabulonRowPtr row = getKey(key);
    if (!row) return;
    raise(onBeforeDelete, row.get());
    row->willBeDeleted();
    _rows.remove(key);
    const std::vector<Text>* keyColumns = _object.authority().getKeys(_object.type(), _name);
    if (keyColumns && row->nativeData().size() <= keyColumns->size()) _awaited.set(key, row);
    if (_device) deviceAuthorityBecomeDirty();
    raise(onDelete, row.get());
}

void TabulonRowSet::reset() {
    Rows last = std::exchange(_rows, {});  // ends when the set is whole again
    scheduleFrameAfter();
    if (_device) deviceAuthorityBecomeDirty();
}

void TabulonRowSet::scheduleFrameAfter() {
    if (_frameAfter || OnFrameAfterChange.empty()) return;
    _frameAfter = true;
    Game::WaitOneFrame([set = shared_from_this()] {
        set->_frameAfter = false;
        set->OnFrameAfterChange();
    });
}

Map TabulonRowSet::nativeData() const {
    Map data;
    data.reserve(count());
    for (auto& [key, row] : _rows) data.set(key, row->nativeData());
    return data;
}

void TabulonRowSet::setNativeData(const Map& data) {
    for (auto& [key, columns] : data) add(key, mapIn(columns));
}

TabulonRowPtr TabulonRowSet::add(const Text& key, Map data) {
    auto row = std::make_shared<TabulonRow>(*this, std::move(data));
    row->_storedKey = key;
    return _rows.set(key, row);
}

// What is kept on this device

void TabulonRowSet::deviceAuthorityBecomeDirty() {
    if (std::exchange(_dirty, true)) return;
    _object.authority().write().becameDirty(shared_from_this());
}
void TabulonRowSet::deviceAuthorityRowWillUpdate(TabulonRow* row) {
    raise(onBeforeUpdate, row);
}
void TabulonRowSet::deviceAuthorityRowDidUpdate(TabulonRow* row) {
    raise(onUpdate, row);
    scheduleFrameAfter();
}
