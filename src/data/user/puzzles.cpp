#include <bitset>

#include "base/text/strings.hpp"
#include "common/game/session.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "net/commands/round/games.hpp"
#include "net/pipeline/server_time.hpp"

namespace {
TabulonRowSet* myRows(std::string_view rowSet) {
    return Game::Me() ? (*Game::Me())[rowSet] : nullptr;
}
}  // namespace

void User::activePuzzleGet(PuzzleCallback puzzleCB) {
    if (!_puzzle || _puzzle->getInt("end_time") < ServerTime::Now()) return fireActivePuzzle(std::move(puzzleCB));
    if (puzzleCB) puzzleCB(_puzzle);
}

void User::fireActivePuzzle(PuzzleCallback puzzleCB) {
    auto received = [self = Ref(this), puzzleCB = std::move(puzzleCB)](const ServerRequest& reply) {
        if (!self) return;
        if (!reply.wasSuccessful()) return (*OnGameError)(self->gameError());
        TabulonRowSet* puzzles = myRows("puzzles");
        self->_puzzle = puzzles ? puzzles->get(Convert::integer32(reply["type"]).value_or(0)) : nullptr;
        if (puzzleCB) puzzleCB(self->_puzzle);
        if (self) self->puzzleCbEvent(self->_puzzle);
    };
    Server::PuzzlesCurrentInfo(received);
}

// "0_14_33": the pieces that are there, each with its row and its column.
bool User::isPuzzleCompleted(int32_t id) {
    constexpr int32_t rows = 4, columns = 5;
    TabulonRowSet* puzzles = myRows("puzzles");
    TabulonRowPtr puzzle = puzzles ? puzzles->get(id) : nullptr;
    if (!puzzle) return false;
    if (puzzle->getInt("completed") == 1) return true;

    std::bitset<rows * columns> filled;
    Text progress = puzzle->getString("progress");
    for (std::string_view part : Strings::split(progress, "_")) {
        int64_t piece = Convert::parseInteger(part).value_or(-1);
        if (piece >= 0 && piece / 10 < rows && piece % 10 < columns)
            filled.set(static_cast<size_t>(piece / 10 * columns + piece % 10));
    }
    return filled.all();
}

bool User::canClaimPuzzleGroup(int32_t id) {
    TabulonRowSet *groups = myRows("puzzle_groups"), *completed = myRows("puzzles_completed");
    if (!groups || !completed || groups->getOrCreate(id)->getInt("claimed") == 1) return false;
    for (TypeRow& puzzle : TypeSelect::Select("puzzles"))
        if (puzzle.getInt("group_id") == id && completed->getOrCreate(puzzle.id())->getInt("count") <= 0) return false;
    return true;
}
