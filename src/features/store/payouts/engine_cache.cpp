/*
 * Looks up the definitions, tables and player rows from which payout engines are built. A missing
 * definition, table or row set throws at once, so engines need no null checks for these, while a
 * missing column is treated as normal.
 */
#include "features/store/payouts/engine_cache.hpp"

#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"

TypeRowPtr PayoutEngine::definition(std::string_view table, int32_t id) {
    TypeRowPtr row = TypeSelect::Select(table, id);
    if (!row) throw GameError("\"" + std::string(table) + "\" has no row " + std::to_string(id));
    return row;
}

std::vector<TypeRowPtr> PayoutEngine::rowsOf(const TypeRow& definition) {
    TypeTablePtr table = TypeSelect::Select(definition.getString("type_table"));
    if (!table) throw GameError("there is no table \"" + definition.getString("type_table").string() + "\"");
    return table->rows();
}

TabulonRowPtr PayoutEngine::playersRow(std::string_view rowSet, int32_t id) {
    TabulonRowSet* rows = player() ? player()->getRowSet(rowSet) : nullptr;
    if (!rows) throw GameError("the player has no rows \"" + std::string(rowSet) + "\"");
    // Asking is enough to give the player a row, so an id he has never used yields one too.
    return rows->getOrCreate(id);
}

TabulonMLPtr PayoutEngine::rule(const TypeRow& row, std::string_view column, float level) {
    return row.hasColumn(column) ? row.getZML(column, level) : TabulonML::Make(List());
}

void PayoutEngine::keepGroup(std::vector<TypeRowPtr>& rows, std::string_view column, int32_t group) {
    // The first row answers for all, as they share one table. Without the column every row stays.
    if (!rows.empty() && rows.front()->hasColumn(column))
        std::erase_if(rows, [&](const TypeRowPtr& row) { return row->getInt(column) != group; });
}

TabulonObject* PayoutEngine::player() {
    return Game::Me();
}
