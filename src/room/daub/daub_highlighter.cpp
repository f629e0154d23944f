/*
 * Tells whether the highlighter is in use, from two separate sources: an amount among the player's
 * currencies and an end time in the personal row. Either is enough for worn(), and without a
 * player both read as 0.
 */
#include "room/daub/daub_highlighter.hpp"

#include "common/settings/constants.hpp"
#include "data/live/row_set.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "net/pipeline/server_time.hpp"

TabulonRowPtr daubHighlighter::chargesRow() {
    TabulonRowSet* currencies = Game::Me() ? Game::Me()->getRowSet("currencies") : nullptr;
    return currencies ? currencies->getOrCreate(Constants::Currencies::DaubHighlighterId) : nullptr;
}

int32_t daubHighlighter::charges() {
    TabulonRowPtr row = chargesRow();
    return row ? row->getInt("amount") : 0;
}

int32_t daubHighlighter::endTime() {
    TabulonRowPtr personal = Game::Me() ? Game::Me()->personal() : nullptr;
    return personal ? personal->getInt("daub_highlight_end") : 0;
}

bool daubHighlighter::worn() {
    // The comparison is strict: in the very second of the end time it is already over.
    return endTime() > ServerTime::Now() || charges() > 0;
}
