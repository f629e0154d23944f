#include "base/value/convert.hpp"
#include "data/ml/context.hpp"
#include "data/ml/detail/keys.hpp"
#include "data/ml/detail/nesting.hpp"
#include "data/ml/detail/parsed.hpp"
#include "data/ml/functions.hpp"
#include "data/ml/value_lookup.hpp"
#include "data/types/type_select.hpp"
#include "net/pipeline/server_time.hpp"

// The kinds of values that tokens hold in place of plain numbers.

namespace {
// To the nearest, halves to the even neighbour.
int32_t whole(double number) {
    return Convert::needInteger32(static_cast<float>(number));
}
int64_t optionalInteger(const Map& map, std::string_view key) {
    return Convert::needInteger32(map[key]);
}

double variable(const Map& map, const List& vars) {
    int32_t index = Convert::needInteger32(needKey(map, "index"));
    if (index < 0 || static_cast<size_t>(index) >= vars.size())
        throw GameError("there is no variable " + std::to_string(index));
    return Convert::needNumber(vars[static_cast<size_t>(index)]);
}

int32_t weightedRandom(const Map& map, TabulonML& expression) {
    Text name = Convert::text(needKey(map, "table"));
    TypeTablePtr table = TypeSelect::Select(name);
    if (!table) throw GameError("there is no table " + name.string());
    if (const List* conditions = map["where"].ifList())
        for (const Value& condition : *conditions)
            table = table->where(Convert::text(condition[0]), Convert::text(condition[1]),
                                 Convert::text(expression.getSpecial(condition[2])));
    TypeRowPtr row = table->weightedRandom(Convert::text(needKey(map, "column")));
    if (!row) throw GameError("nothing to choose from in the table " + name.string());
    return row->id();
}

double progressOf(const Map& map) {
    Nesting nesting;
    double progress = TabulonML::Make(needKey(map, "ml"))->progress();
    if (const Value* curve = map.find("func")) progress = Functions::run(*curve, progress);
    return std::max(whole(progress), 1);
}

double day(const Map& map) {
    constexpr int64_t length = 86'400;
    int64_t midnight = ServerTime::Now() / length * length;
    return static_cast<double>(optionalInteger(map, "offset") +
                               (midnight - optionalInteger(map, "time_offset")) / length);
}

Value fromRow(const Map& map, TabulonObject* who) {
    TabulonRowSet* rowSet = who ? (*who)[Convert::text(needKey(map, "rowSet"))] : nullptr;
    Text column = Convert::text(needKey(map, "lookupColumn")), wanted = Convert::text(needKey(map, "value"));
    for (TabulonRow& row : rowSet)
        if (row.getString(column) == wanted) return row.getString(Convert::text(needKey(map, "returnColumn")));
    return 0;
}
}  // namespace

Value TabulonML::getSpecial(const Value& stored) {
    Value value = ValueLookup::Lookup(stored);
    if (value.ifList() || value.kind() == Value::Kind::Double) return value;
    if (value.none()) throw GameError("a token has no value where it needs one");

    if (const Text* text = value.ifText()) {
        if (std::optional<double> number = Convert::parseNumber(*text)) return *number;
        if (text->view().find('{') == std::string_view::npos) return value;
        Value parsed = parsedJson(*text);
        if (parsed.none()) return value;
        try {
            return getSpecial(parsed);
        } catch (const Nesting::Endless&) {
            throw;
        } catch (const GameError&) {
            return value;
        }
    }

    const Map* map = value.ifMap();
    if (!map || !map->has("type")) return Convert::needNumber(value);
    Text type = Convert::text((*map)["type"]);
    if (type == "func" || type == "function") return Functions::run(needKey(*map, "func"), funcLevel());
    if (type == "var") return variable(*map, vars());
    if (type == "time") return static_cast<double>(optionalInteger(*map, "offset") + ServerTime::Now());
    if (type == "day") return day(*map);
    if (type == "lookup") return fromRow(*map, who());
    if (type == "mlProgress") return progressOf(*map);
    if (type == "weightedRandom") return weightedRandom(*map, *this);
    return 0;
}
