#include "common/game/session.hpp"
#include "data/types/type_select.hpp"
#include "data/user/my_rows.hpp"
#include "data/user/puzzle_pieces.hpp"
#include "data/user/user.hpp"
#include "net/commands/round/games.hpp"
#include "net/pipeline/server_time.hpp"

void User::activePuzzleGet(PuzzleCallback puzzleCB, Action onFailed) {
    if (!_puzzle || _puzzle->getInt("end_time") < ServerTime::Now())
        return fireActivePuzzle(std::move(puzzleCB), std::move(onFailed));
    if (puzzleCB) puzzleCB(_puzzle);
}

void User::fireActivePuzzle(PuzzleCallback puzzleCB, Action onFailed) {
    auto received = [self = Ref(this), puzzleCB = std::move(puzzleCB),
                     onFailed = std::move(onFailed)](const ServerRequest& reply) {
        if (!self) return;
        if (!reply.wasSuccessful()) {
            (*OnGameError)(self->gameError());
            if (onFailed) onFailed();
            return;
        }
        TabulonRowSet* puzzles = Game::MyRows("puzzles");
        self->_puzzle = puzzles ? puzzles->get(Convert::integer32(reply["type"]).value_or(0)) : nullptr;
        if (puzzleCB) puzzleCB(self->_puzzle);
        if (self) self->puzzleCbEvent(self->_puzzle);
    };
    Server::PuzzlesCurrentInfo(received);
}

bool User::isPuzzleCompleted(int32_t id) {
    TabulonRowSet* puzzles = Game::MyRows("puzzles");
    TabulonRowPtr puzzle = puzzles ? puzzles->get(id) : nullptr;
    return puzzle && (puzzle->getInt("completed") == 1 || PuzzlePieces(puzzle->getString("progress")).complete());
}

bool User::canClaimPuzzleGroup(int32_t id) {
    TabulonRowSet *groups = Game::MyRows("puzzle_groups"), *completed = Game::MyRows("puzzles_completed");
    if (!groups || !completed || groups->getOrCreate(id)->getInt("claimed") == 1) return false;
    for (TypeRow& puzzle : TypeSelect::Select("puzzles"))
        if (puzzle.getInt("group_id") == id && completed->getOrCreate(puzzle.id())->getInt("count") <= 0) return false;
    return true;
}
