#include "data/ml/leaves/cell.hpp"

#include <cmath>
#include <limits>

#include "base/life/guard.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/format/dates.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/ml/context.hpp"
#include "net/pipeline/server_time.hpp"

namespace {
// Without its fraction, and as far as 32 bits go: moments and days are kept as such.
int32_t whole(double number) {
    using Limits = std::numeric_limits<int32_t>;
    if (std::isnan(number)) return 0;
    return static_cast<int32_t>(std::clamp<double>(number, Limits::min(), Limits::max()));
}
}  // namespace

TabulonMLLeafCell::TabulonMLLeafCell(Origin origin, Map data)
    : TabulonMLLeaf(std::move(origin), std::move(data)), _ofClub(text("object") == "alliance") {
    if (TabulonObject* player = _ofClub ? TabulonMLLeaf::who() : nullptr)
        _object = TabulonAuthorityServer::Singleton().get(std::to_string(player->getInt("alliance")), "alliance");
}

TabulonObject* TabulonMLLeafCell::who() {
    return _ofClub ? _object.get() : TabulonMLLeaf::who();
}

// Which cell

Text TabulonMLLeafCell::rowSet() const {
    const Text* name = _data["rowSet"].ifText();
    return name ? *name : Text();
}
Text TabulonMLLeafCell::column() const {
    const Text* name = _data["column"].ifText();
    return name ? *name : Text();
}
Text TabulonMLLeafCell::rowKey() {
    const Value* key = _data.find("rowKey");
    if (!key) key = &need("typeRow");
    if (const Text* text = key->ifText()) return *text;
    return Convert::text(key->kind() == Value::Kind::Integer ? *key : getSpecial(*key));
}
TabulonRowPtr TabulonMLLeafCell::row() {
    TabulonObject* object = who();
    TabulonRowSet* rows = object ? (*object)[rowSet()] : nullptr;
    return rows ? rows->getOrCreateKey(rowKey()) : nullptr;
}

bool TabulonMLLeafCell::isSimilarTo(TabulonML& token) {
    auto* other = dynamic_cast<TabulonMLLeafCell*>(&token);
    return other && other->text("operator") == text("operator") && other->column() == column() &&
           other->rowSet() == rowSet() && other->who() == who() && other->rowKey() == rowKey();
}

// Its amount

double TabulonMLLeafCell::progress() {
    TabulonRowPtr cell = row();
    return cell ? cell->getDouble(column()) : 0;
}

void TabulonMLLeafCell::charge() {
    if (TabulonRowPtr cell = row()) cell->set(column(), cell->getDouble(column()) - target());
}

void TabulonMLLeafCell::pay() {
    TabulonRowPtr cell = row();
    if (!cell) return;
    std::string_view oper = text("operator");
    Text name = column();
    double amount = target();
    // An expiry that has passed is extended from now on.
    auto extend = [&](int32_t now) { cell->set(name, whole(std::max(cell->getInt(name), now) + std::trunc(amount))); };

    if (oper == ">" || oper == ">=" || oper == "+" || oper == "+=")
        cell->set(name, cell->getDouble(name) + amount);
    else if (oper == "<" || oper == "<=" || oper == "-" || oper == "-=")
        cell->set(name, cell->getDouble(name) - amount);
    else if (oper == "time_extend")
        extend(ServerTime::Now());
    else if (oper == "day_extend")
        extend(Helpers::unixDay(Convert::needInteger32(_data["offset"])));
    else if (oper == "day_extend_server")
        extend(Helpers::unixDay(Helpers::settingInt("server_offset", 0)));
    else if (oper == "=")
        cell->set(name, whole(amount));
}

void TabulonMLLeafCell::merge(const TabulonMLPtr& with) {
    setTarget(target() + with->target());
}
void TabulonMLLeafCell::multiplyBy(float factor) {
    auto amount = static_cast<float>(Convert::needInteger32(need("target")));
    _data.set("target", whole(static_cast<double>(amount * factor)));
}

// Its changes

void TabulonMLLeafCell::addEventListeners() {
    auto report = [this](TabulonRow*) { sendProgress(); };
    if (TabulonRowPtr cell = row()) {
        _rowUpdate = cell->onUpdate.add(this, report);
        // A row that was only made here goes when the player is fetched again, and another may take its place.
        _rowReplaced = cell->rowSet().onAdd.add(this, [this, report, key = rowKey()](TabulonRow* added) {
            if (added != added->rowSet().getKey(key).get()) return;
            _rowUpdate.disconnect();
            _rowUpdate = added->onUpdate.add(this, report);
            sendProgress();
        });
    }
    if (TabulonRowPtr base = relativeRow()) _relativeUpdate = base->onUpdate.add(this, report);
}
void TabulonMLLeafCell::removeEventListeners() {
    _rowUpdate.disconnect();
    _rowReplaced.disconnect();
    _relativeUpdate.disconnect();
}
