#include "data/ml/leaves/rows.hpp"

#include "base/value/convert.hpp"
#include "data/live/live_object.hpp"
#include "data/ml/detail/keys.hpp"

Text TabulonMLLeafRowSet::rowSet() const {
    return Convert::text(need("rowSet"));
}

TabulonRowSetPtr TabulonMLLeafRowSet::getRows() {
    TabulonRowSet* all = who() ? (*who())[rowSet()] : nullptr;
    TabulonRowSetPtr rows = all ? all->shared_from_this() : nullptr;
    const List* filters = _data["where"].ifList();
    if (!rows || !filters) return rows;
    for (const Value& filter : *filters) {
        const Map* parts = filter.ifMap();
        if (!parts) throw GameError("a filter is no map: " + Json::write(_data));
        rows = rows->where(Convert::text(needKey(*parts, "column")), Convert::text(needKey(*parts, "operator")),
                           getSpecial(needKey(*parts, "value")));
    }
    return rows;
}

double TabulonMLLeafRowSet::progress() {
    std::string_view test = need("test").text();
    TabulonRowSetPtr rows = getRows();
    if (!rows) return 0;
    if (test == "count") return static_cast<double>(rows->count());

    Text column = Convert::text(need("column"));
    if (test == "sum") return static_cast<double>(rows->sum(column));
    if (test == "max") return static_cast<double>(rows->max(column));
    if (test == "distinct") return rows->distinct(column);
    if (test == "max_value_distinct_sum") return rows->yam(column);
    return 0;
}

void TabulonMLLeafRowSet::addEventListeners() {
    TabulonRowSet* rows = who() ? (*who())[rowSet()] : nullptr;
    if (!rows) return;
    auto report = [this](TabulonRow*) { sendProgress(); };
    _update = rows->onUpdate.add(this, report);
    _delete = rows->onDelete.add(this, report);
}
void TabulonMLLeafRowSet::removeEventListeners() {
    _update.disconnect();
    _delete.disconnect();
}

double TabulonMLLeafRow::target() {
    const Value* amount = _data.find("amount");
    return amount ? Convert::needNumber(*amount) : 1;
}
