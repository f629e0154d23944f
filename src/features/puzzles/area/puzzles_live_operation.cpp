#include "features/puzzles/area/puzzles_live_operation.hpp"

#include "common/game/session.hpp"
#include "data/user/user.hpp"

const ClassInfo PuzzlesLiveOperation::info("PuzzlesLiveOperation", &LiveOperation::info, makes<PuzzlesLiveOperation>());

void PuzzlesLiveOperation::init(ScheduledItem& item, Registry& registry) {
    LiveOperation::init(item, registry);
    findRow();
}

void PuzzlesLiveOperation::changePlayer() {
    LiveOperation::changePlayer();
    findRow();
}

void PuzzlesLiveOperation::findRow() {
    _tabulonRow = (*Game::Me())["puzzles"]->getOrCreate(typeId());
}
