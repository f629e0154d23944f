#include "features/puzzles/panel/placing.hpp"

#include "base/value/convert.hpp"
#include "common/base/chance.hpp"
#include "common/game/session.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "data/user/user.hpp"
#include "engine/scene/scene.hpp"
#include "features/puzzles/panel/shared_puzzle.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "net/commands/round/games.hpp"

namespace {
bool hasGaps(const TabulonRowPtr& puzzle) {
    return puzzle && !puzzle->getBool("completed") && !PuzzlePieces(puzzle->getString("progress")).complete();
}

// What a reward has left of its pieces stands where they come from.
Vec2 takePiecesFrom() {
    Object* token = Scene::current().find("puzzleToken");
    if (!token) return {};
    Vec2 place = token->worldPosition();
    token->destroy();
    return place;
}

void place(const Ref<SharedPuzzle>& panel, const Action& done) {
    Server::PuzzlesMultiConvert(PuzzlePlacing::piecesInHand(), [panel, done](const ServerRequest& reply) {
        if (!panel) return done();
        List pieces = reply.wasSuccessful() && reply["pieceList"].ifList() ? *reply["pieceList"].ifList() : List();
        if (pieces.size() < 2) return panel->slideOut(done);
        Vec2 from = takePiecesFrom();
        auto left = std::make_shared<size_t>(pieces.size() - 1);
        for (size_t i = 1; i < pieces.size(); ++i) {
            constexpr double least = 0.1, most = 0.5;
            double delay = Random::current().number(least, most);
            panel->flyIn(PuzzlePieces::Cell::of(Convert::integer32(pieces[i]).value_or(0)), from, delay,
                         [panel, done, left] {
                             if (--*left == 0) panel->slideOut(done);
                         });
        }
    });
}
}  // namespace

int32_t PuzzlePlacing::piecesInHand() {
    TabulonRowPtr purse = (*Game::Me())["currencies"]->get(Constants::Currencies::PuzzlePieceId);
    return purse ? purse->getInt("amount") : 0;
}

bool PuzzlePlacing::possible() {
    const TabulonRowPtr& puzzle = Game::Me()->puzzle();
    return piecesInHand() > 0 && (!puzzle || hasGaps(puzzle)) &&
           Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::PuzzlesId);
}

void PuzzlePlacing::run(Action done) {
    Helpers::BigDataLog(Helpers::Log_type::QA, "puzzle_pieces", "lobby_1");
    Game::Me()->activePuzzleGet(
        [done](const TabulonRowPtr& puzzle) {
            SharedPuzzle* panel = hasGaps(puzzle) ? SharedPuzzle::Make(puzzle->getInt("type")) : nullptr;
            if (!panel) return done();
            panel->object().setParent(CanvasManager::GetLayer(CanvasManager::Layer::Modal));
            panel->slideIn([panel = Ref(panel), done] { place(panel, done); });
        },
        done);
}
