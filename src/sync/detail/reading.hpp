#pragma once

#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "net/pipeline/server_time.hpp"

// How the mirrors read replies, tables and the player's rows.
namespace mirrors {
inline int32_t whole(const Value& value) {
    return Convert::integer32(value).value_or(0);
}
inline Text optionalText(const TypeRow& row, std::string_view column) {
    return row.hasColumn(column) ? row.getString(column) : Text();
}
// For a table that a server need not have.
inline TypeTablePtr optionalTable(std::string_view name) {
    return TypeSelect::Exists(name) ? TypeSelect::Select(name) : nullptr;
}
inline bool hasRows(std::string_view table) {
    return TypeSelect::Exists(table) && TypeSelect::Select(table)->count() > 0;
}
inline TabulonRowSet& myRows(std::string_view name) {
    TabulonRowSet* rows = Game::Me() ? Game::Me()->getRowSet(name) : nullptr;
    if (!rows) throw GameError("the player has no rows \"" + std::string(name) + "\"");
    return *rows;
}
inline Text myId() {
    return Game::Me() ? Game::Me()->id() : Text();
}
inline int32_t myClubId() {
    return Game::Me() ? Game::Me()->getInt("alliance") : 0;
}
}  // namespace mirrors
