#include "features/puzzles/area/modal_puzzle_area.hpp"

#include "base/text/format.hpp"
#include "common/game/session.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "data/user/user.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/ui/button.hpp"
#include "features/puzzles/book/modal_puzzle_book.hpp"
#include "features/puzzles/claims/puzzle_reward_manager.hpp"
#include "features/puzzles/panel/shared_puzzle.hpp"
#include "framework/core/ticking_timer.hpp"
#include "net/diagnostics/error_reporting.hpp"
#include "net/pipeline/server_time.hpp"

using Area = ModalPuzzleArea;

const ClassInfo Area::info("ModalPuzzleArea", &MonoModalAnimated::info, makes<Area>(),
                           {field("_puzzleHolder", &Area::_puzzleHolder), field("_closeButton", &Area::_closeButton),
                            field("_completedText", &Area::_completedText), field("_piecesText", &Area::_piecesText),
                            field("_title", &Area::_title)},
                           {method("tapBook", &Area::tapBook), method("tapClose", &Area::tapClose)});

class Area::StateLoading : public StateOf<Area> {
    void enter() override { _m->fetchPuzzle(); }
};

// Looks every few seconds, so that a server without a newer puzzle is not asked all the time.
class Area::StateReady : public StateOf<Area> {
    void enter() override {
        constexpr double pause = 5;
        TickingTimer(this, pause, [this] { _m->refreshWhenOver(); });
    }
};

void Area::Make() {
    MonoModal::Make("modal_puzzle_area");
}

void Area::make() {
    MonoModalAnimated::make();
    _title.apply({});
    TabulonRowPtr pieces = (*Game::Me())["currencies"]->getOrCreate(Constants::Currencies::PuzzlePieceId);
    auto showPieces = [this](TabulonRow* row) { _piecesText->setText(Format::grouped(row->getLong("amount"))); };
    pieces->onUpdate.add(this, showPieces);
    showPieces(pieces.get());
    (*Game::Me())["puzzles_completed"]->onUpdate.add(this, [this](TabulonRow*) { updateCompletedCount(); });
    updateCompletedCount();
    toState<StateLoading>();
}

void Area::fetchPuzzle() {
    Game::Me()->activePuzzleGet(whileAlive(this, [this](const TabulonRowPtr& puzzle) { setup(puzzle); }),
                                whileAlive(this, [this] { close(); }));
}

void Area::setup(const TabulonRowPtr& puzzle) {
    if (!puzzle) return close();
    if (puzzle->getInt("end_time") == -1) {
        ErrorReporting::ErrorOccured("Invalid puzzle end time", LogKind::Error, -1, {}, {{"_endTime", -1}});
        return close();
    }
    if (isClaiming()) return void(toState<StateReady>());  // it makes way when it lies in the book
    if (_sharedPuzzle) {
        Renderer::dissolve();
        _sharedPuzzle->object().destroy();
    } else {
        Helpers::BigDataLog(Helpers::Log_type::Client, "PuzzleOpen");
    }
    _sharedPuzzle = SharedPuzzle::Make(puzzle->getInt("type"));
    if (!_sharedPuzzle) return close();
    _sharedPuzzle->object().setParent(_puzzleHolder.get());
    _sharedPuzzle->setParentModalReference(*this);
    showTitle(*puzzle);
    toState<StateReady>();
}

void Area::showTitle(const TabulonRow& puzzle) {
    _title.setKey(puzzle.getBool("completed") ? "puzzle_complete" : "feature_puzzles");
}

void Area::refreshWhenOver() {
    if (isClaiming()) return;
    if (_sharedPuzzle->puzzleRow()->getInt("end_time") < ServerTime::Now()) toState<StateLoading>();
}

void Area::puzzleClaimed() {
    updateWayOut();
    updateCompletedCount();
    refreshWhenOver();
}

void Area::updateCompletedCount() {
    int32_t finished = 0;
    for (TabulonRow& puzzle : (*Game::Me())["puzzles_completed"]) finished += puzzle.getInt("count");
    _completedText->setText(Format::grouped(int64_t{finished}));
}

bool Area::isClaiming() const {
    return _sharedPuzzle && _sharedPuzzle->puzzleRewardManager()->animating();
}

void Area::updateWayOut() {
    _closeButton->setResting(isClaiming());
}

// Not while the picture is still on its way into the book.
void Area::tapBook() {
    if (!isClaiming()) ModalPuzzleBook::Make();
}

void Area::tapClose() {
    if (!isClaiming()) close();
}
