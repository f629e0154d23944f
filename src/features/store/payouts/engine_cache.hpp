#pragma once

#include <unordered_map>

#include "data/live/live_object.hpp"
#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"

// What the payout engines share.
namespace PayoutEngine {
// These throw GameError when there is no such definition, table or row set.
TypeRowPtr definition(std::string_view table, int32_t id);
std::vector<TypeRowPtr> rowsOf(const TypeRow& definition);  // of the table that its "type_table" names
TabulonRowPtr playersRow(std::string_view rowSet, int32_t id);

TabulonMLPtr rule(const TypeRow& row, std::string_view column, float level = 1);  // the empty one without the column
// Only those of the group, when the rows have such a column.
void keepGroup(std::vector<TypeRowPtr>& rows, std::string_view column, int32_t group);

TabulonObject* player();

// One engine for each definition id, for the player who is signed in.
template <class Engine>
class Cache {
public:
    template <class... More>
    std::shared_ptr<Engine> get(int32_t id, More... more) {
        if (_player.get() != player()) clear();
        if (auto known = _engines.find(id); known != _engines.end()) return known->second;
        auto made = std::make_shared<Engine>(id, more...);
        return _engines[id] = made;
    }
    void clear() {
        _engines.clear();
        _player = player();
    }

private:
    Ref<TabulonObject> _player;
    std::unordered_map<int32_t, std::shared_ptr<Engine>> _engines;
};
}  // namespace PayoutEngine
