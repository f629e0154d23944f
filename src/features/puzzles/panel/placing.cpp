#include "features/puzzles/panel/placing.hpp"

#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "common/base/chance.hpp"
#include "common/game/session.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "data/user/user.hpp"
#include "engine/draw/tap_area.hpp"
#include "engine/scene/scene.hpp"
#include "features/puzzles/panel/shared_puzzle.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "net/commands/round/games.hpp"
#include "net/pipeline/server_time.hpp"
#include "room/card/bingo_card_placer.hpp"
#include "room/card/shared_bingo_card.hpp"

namespace {
void logPieces(std::string_view step) {
    Helpers::BigDataLog(Helpers::Log_type::QA, "puzzle_pieces", step);
}

int32_t gapsIn(const TabulonRowPtr& puzzle) {
    if (!puzzle || puzzle->getBool("completed")) return 0;
    return PuzzlePieces::total - PuzzlePieces(puzzle->getString("progress")).count();
}

// One that has been claimed after its week has made way for another, which is still to be fetched.
bool mayHaveGaps(const TabulonRowPtr& puzzle) {
    if (!puzzle || gapsIn(puzzle) > 0) return true;
    return puzzle->getBool("claimed") && puzzle->getInt("end_time") < ServerTime::Now();
}

Vec2 placeOfButton() {
    Object* button = Scene::current().find("puzzles");
    return button ? button->worldRect().centre() : Vec2();
}

struct Flight {
    PuzzlePieces::Cell piece;
    Vec2 from;
};

// The panel leaves when the last piece has landed.
void flyIn(const Ref<SharedPuzzle>& panel, const std::vector<Flight>& flights, const Action& done) {
    if (flights.empty()) return panel->slideOut(done);
    auto left = std::make_shared<size_t>(flights.size());
    for (const Flight& flight : flights) {
        constexpr double least = 0.1, most = 0.5;
        panel->flyIn(flight.piece, flight.from, Random::current().number(least, most), [panel, done, left] {
            if (--*left == 0) panel->slideOut(done);
        });
    }
}

// On a slow line the panel would cover half the lobby, and show nothing: it comes with the pieces, and before his eyes.
void place(const Ref<SharedPuzzle>& panel, const Action& done) {
    logPieces("lobby_2");
    int32_t count = std::min(PuzzlePlacing::piecesInHand(), gapsIn(panel->puzzleRow()));
    Server::PuzzlesMultiConvert(count, [panel, done](const ServerRequest& reply) {
        if (!panel) return done();
        List pieces = reply.wasSuccessful() ? listIn(reply["pieceList"]) : List();
        Vec2 from = placeOfButton();
        if (pieces.size() > 1) logPieces("lobby_3");
        std::vector<Flight> flights;
        for (size_t i = 1; i < pieces.size(); ++i)
            flights.push_back({PuzzlePieces::Cell::of(Convert::integer32(pieces[i]).value_or(0)), from});
        ModalScreenTransition::whenAway([panel, flights, done] {
            if (!panel) return done();
            panel->slideIn([panel, flights, done] { flyIn(panel, flights, done); });
        });
    });
}

std::vector<Flight> flightsFromCards(const std::vector<PuzzlePieces::Cell>& pieces) {
    std::vector<Flight> flights;
    auto* table = Scene::current().findComponent<BingoCardPlacer>();
    if (!table) return flights;
    for (const Ref<SharedBingoCard>& view : table->cards())
        for (int32_t i = 0; i < view->bingoCard()->puzzlePieces() && flights.size() < pieces.size(); ++i)
            flights.push_back({pieces[flights.size()], view->object().worldRect().centre()});
    return flights;
}

// Over the lobby, but below its menu and a message that has come meanwhile.
void putOverLobby(Object& panel) {
    Object* menu = Scene::current().find("progressionLobby/menu");
    if (!menu) return panel.setSiblingIndex(0);
    panel.setParent(menu->parent());
    panel.setSiblingIndex(menu->siblingIndex());
}

// It covers offers and books, and who taps on his puzzle means none of them.
SharedPuzzle* openPanel(const TabulonRowPtr& puzzle) {
    SharedPuzzle* panel = gapsIn(puzzle) > 0 ? SharedPuzzle::Make(puzzle->getInt("type")) : nullptr;
    if (!panel) return nullptr;
    panel->object().setParent(CanvasManager::GetLayer(CanvasManager::Layer::Modal));
    panel->object().add<TapArea>();
    return panel;
}
}  // namespace

int32_t PuzzlePlacing::piecesInHand() {
    TabulonRowPtr purse = (*Game::Me())["currencies"]->get(Constants::Currencies::PuzzlePieceId);
    return purse ? purse->getInt("amount") : 0;
}

bool PuzzlePlacing::possible() {
    return piecesInHand() > 0 && mayHaveGaps(Game::Me()->puzzle()) &&
           Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::PuzzlesId);
}

void PuzzlePlacing::run(Action done) {
    logPieces("lobby_1");
    Game::Me()->activePuzzleGet(
        [done](const TabulonRowPtr& puzzle) {
            SharedPuzzle* panel = openPanel(puzzle);
            if (!panel) return done();
            putOverLobby(panel->object());
            panel->park();
            place(panel, done);
        },
        done);
}

void PuzzlePlacing::fromCards(const TabulonRowPtr& puzzle, std::vector<PuzzlePieces::Cell> pieces, Action done) {
    SharedPuzzle* panel = openPanel(puzzle);
    if (!panel) return done();
    panel->slideIn([panel = Ref(panel), pieces = std::move(pieces), done = std::move(done)] {
        logPieces("5");
        flyIn(panel, flightsFromCards(pieces), done);
    });
}
