// The processor's time for a scratch card, without drawing: until it lies open, and the frames in which a finger rubs
// all over it. The goals are 16 ms and 2 ms.
#include <algorithm>
#include <cstdio>

#include "bench/support/frame_time.hpp"
#include "features/minigames/games/mono_minigame.hpp"
#include "features/minigames/scratch/scratch_tile.hpp"
#include "tests/journeys/support/journey.hpp"

// For each of three cards, times the opening, then rubs in 12 strokes of 20 moves, which gives 240
// measured frames per card.
TEST_F(Journey, AScratchCardIsRubbed) {
    begin("settled");
    run(2);
    std::printf("lobby at rest: %.3f ms\n   opens  rubbing: mean  slowest\n", frameAfter([] {}));
    for (const char* card : {"Lottery", "Match", "Cherry"}) {
        std::string name = std::string("ModalMiniGameScratch") + card, id = card[0] == 'L'   ? "1"
                                                                            : card[0] == 'M' ? "2"
                                                                                             : "3";
        // The class is known only by its name here, so Make is looked up through ClassInfo and
        // called without an object, with its arguments as text. For Lottery the second one is
        // "[101]".
        double opens = frameAfter(
            [&] { (*ClassInfo::find(name)->function("Make"))(nullptr, {"8", "[" + id + "01]", "False", id, name}); });
        run(2.5);
        std::vector<double> frames;
        auto tiles = dialog<MonoMinigame>()->object().getAllBelow<ScratchTile>();
        // The two rectangles span the rubbed area, which relies on the first tile lying top left
        // and the last one bottom right.
        Rect first = tiles.front()->object().worldRect(), last = tiles.back()->object().worldRect();
        constexpr int strokes = 12, steps = 20;
        for (int i = 0; i < strokes; ++i) {
            // Strokes climb from the bottom edge in twelfths of the height; the last runs at
            // 11/12, so none follows the top edge.
            float y = last.y + (first.endY() - last.y) * static_cast<float>(i) / strokes;
            robot.finger(1, Touch::Phase::Began, {first.x, y});
            for (int step = 1; step <= steps; ++step)
                frames.push_back(frameAfter([&] {
                    // Steps count from 1, so the twentieth move lands exactly on the right edge.
                    // Only the moves are timed, not the finger's touching down or lifting.
                    robot.finger(1, Touch::Phase::Moved,
                                 {first.x + (last.endX() - first.x) * static_cast<float>(step) / steps, y});
                }));
            robot.finger(1, Touch::Phase::Ended, {last.endX(), y});
        }
        double sum = 0;
        for (double frame : frames) sum += frame;
        std::printf("%-8s %5.2f  %5.2f  %5.2f\n", card, opens, sum / static_cast<double>(frames.size()),
                    std::ranges::max(frames));
        MonoModal::CloseAll();
        run(0.5);
    }
}
