#include "data/live/row.hpp"

#include "base/life/guard.hpp"
#include "common/game/deferred.hpp"
#include "data/live/authority.hpp"
#include "data/types/rules.hpp"
#include "data/types/type_select.hpp"

namespace {
const Value zero = 0;

// A text that is no number counts as 0; what cannot be a number at all is an error.
template <class Number>
Number numberOr0(const std::optional<Number>& number, const Value& value, std::string_view column) {
    if (number) return *number;
    if (value.ifText()) return 0;
    throw GameError(std::string(column) + " does not read as a number: " + Convert::text(value).string());
}

void raise(const Event<TabulonRow*>& event, TabulonRow* row) {
    if (TabulonAuthority::sendEvents()) event(row);
}
}  // namespace

TabulonRow::TabulonRow(TabulonRowSet& rowSet, Map data) : _rowSet(rowSet), _data(std::move(data)) {
    deviceAuthorityBecomeDirty();
}

TabulonAuthority& TabulonRow::authority() const {
    return _rowSet.tabulonObject().authority();
}

Text TabulonRow::rowKey() const {
    const std::vector<Text>* columns = authority().getKeys(_rowSet.tabulonObject().type(), _rowSet.name());
    std::string key;
    if (columns)
        for (const Text& column : *columns) key += getString(column).string() + "|";
    if (!key.empty()) key.pop_back();
    return key;
}

TypeRow* TabulonRow::definition() const {
    const Value* type = _data.find("type");
    if (!type) return nullptr;
    TypeTable* table = TypeSelect::Singleton().find(_rowSet.name());
    return table ? table->find(Convert::integer32(*type).value_or(0)) : nullptr;
}
TypeRowPtr TabulonRow::type() const {
    TypeRow* row = definition();
    return row ? row->shared() : TypeRowPtr();
}

// Reading

const Value& TabulonRow::find(std::string_view column, Value& made) const {
    if (const Value* own = _data.find(column); own && !own->none()) return *own;
    TypeRow* definition = this->definition();
    const Value* there = definition ? definition->find(column) : nullptr;
    if (!there || there->none()) return zero;
    if (!there->ifText() || !Rules::mayBeLookUp(*there)) return *there;
    return made = definition->getString(column);
}

Value TabulonRow::operator[](std::string_view column) const {
    Value made;
    return find(column, made);
}
Text TabulonRow::getString(std::string_view column) const {
    Value made;
    return Convert::text(find(column, made));
}
int32_t TabulonRow::getInt(std::string_view column) const {
    using Limits = std::numeric_limits<int32_t>;
    return static_cast<int32_t>(std::clamp<int64_t>(getLong(column), Limits::min(), Limits::max()));
}
int64_t TabulonRow::getLong(std::string_view column) const {
    Value made;
    const Value& value = find(column, made);
    return numberOr0(Convert::integer(value), value, column);
}
double TabulonRow::getDouble(std::string_view column) const {
    Value made;
    const Value& value = find(column, made);
    return numberOr0(Convert::number(value), value, column);
}
float TabulonRow::getFloat(std::string_view column) const {
    Value made;
    return static_cast<float>(Convert::number(find(column, made)).value_or(0));
}
std::shared_ptr<TabulonML> TabulonRow::getZML(std::string_view column, float level, TabulonObject* who) const {
    return Rules::make(getString(column), level, who);
}

void TabulonRow::wrongValue(std::string_view column) const {
    throw GameError(std::string(column) + " in row " + rowKey().string() + " of " + _rowSet.name().string() +
                    " does not read as wanted: " + getString(column).string());
}

// Writing

template <class Write>
void TabulonRow::change(Write write) {
    bool device = _rowSet.keptOnDevice();
    if (device) _rowSet.deviceAuthorityRowWillUpdate(this);
    raise(onBeforeUpdate, this);
    write();
    deviceAuthorityBecomeDirty();
    raise(onUpdate, this);
    scheduleFrameAfter();
    if (device) _rowSet.deviceAuthorityRowDidUpdate(this);
}

void TabulonRow::set(const Text& column, Value value) {
    change([&] { _data.set(column, std::move(value)); });
}

void TabulonRow::update(const Map& data) {
    if (!_rowSet.keptOnDevice()) return;
    change([&] {
        for (auto& [column, value] : data) _data.set(column, value);
    });
}

void TabulonRow::receiveUpdateFromRowSet(Map data) {
    _purgeTaget = false;
    raise(onBeforeUpdate, this);
    _data = std::move(data);
    deviceAuthorityBecomeDirty();
    raise(onUpdate, this);
    scheduleFrameAfter();
}

void TabulonRow::deviceAuthorityBecomeDirty() {
    if (_rowSet.keptOnDevice()) _rowSet.deviceAuthorityBecomeDirty();
}

void TabulonRow::scheduleFrameAfter() {
    if (_frameAfter || OnFrameAfterChange.empty()) return;
    _frameAfter = true;
    Game::WaitOneFrame([row = shared_from_this()] {
        row->_frameAfter = false;
        row->OnFrameAfterChange(row.get());
    });
}

// Neighbours

TabulonRowPtr TabulonRow::next() const {
    TabulonRowPtr first, before;
    for (TabulonRow& row : &_rowSet) {
        if (before.get() == this) return row.shared_from_this();
        before = row.shared_from_this();
        if (!first) first = before;
    }
    return first;
}
TabulonRowPtr TabulonRow::prev() const {
    TabulonRowPtr before;
    for (TabulonRow& row : &_rowSet) {
        if (&row == this && before) return before;
        before = row.shared_from_this();
    }
    return before;
}
