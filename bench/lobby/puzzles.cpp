// The processor's time for a frame in which a piece of a puzzle is uncovered, and for opening the puzzle, without
// drawing; the goals are 2 and 16 ms. The yardstick is a frame of the lobby.
#include <cstdio>

#include "bench/support/frame_time.hpp"
#include "data/user/puzzle_pieces.hpp"
#include "engine/draw/renderer.hpp"
#include "features/puzzles/area/modal_puzzle_area.hpp"
#include "features/puzzles/book/modal_puzzle_book.hpp"
#include "features/puzzles/panel/shared_puzzle.hpp"
#include "features/puzzles/panel/shared_puzzle_only.hpp"
#include "tests/journeys/support/journey.hpp"

TEST_F(Journey, PiecesUncoverThePuzzle) {
    begin("settled");
    run(5);
    std::printf("lobby at rest: %.3f ms\n", frameAfter([] {}));
    std::printf("the dialog: %.2f ms\n", frameAfter([] { ModalPuzzleArea::Make(); }));
    waitFor([] { return Scene::current().findComponent<SharedPuzzle>(); });
    run(1);
    SharedPuzzle& panel = *Scene::current().findComponent<SharedPuzzle>();
    for (PuzzlePieces::Cell piece : PuzzlePieces::cells())
        std::printf("piece %s: %.3f ms\n", piece.key().c_str(), frameAfter([&] {
                        panel.sharedPuzzleOnly().attachPiece(piece.row, piece.column);
                        panel.animateFlash(piece);
                    }));
}

// What the driver holds; the limit is 160 MB.
TEST_F(Journey, PuzzlesNeedTextures) {
    begin("settled");
    auto renderer = Renderer::open({.target = Renderer::Target::Nowhere, .width = 1920, .height = 1080, .title = {}});
    ASSERT_TRUE(renderer);
    auto report = [&](const char* where) {
        run(3);
        std::printf("%s: %.1f MB\n", where, static_cast<double>(renderer->statistics().textureBytes) / (1 << 20));
    };
    report("lobby");
    server.setRow(me(), "currencies", "15", {{"type", 15}, {"amount", 4}});
    send("EmptyRequest");
    report("pieces arriving");
    ModalPuzzleArea::Make();
    report("puzzle");
    ModalPuzzleBook::Make();
    report("book");
    MonoModal::CloseAll();
    report("lobby again");
}
