// Opens each story in turn, plays a short round in it and reads its book, and tells what the driver holds of textures.
#include <cstdio>

#include "data/types/type_select.hpp"
#include "engine/draw/renderer.hpp"
#include "features/progression/restoring/modal_post_game_progression_book_base.hpp"
#include "lobby/pregame/dialogs/modal_progression_pre_game.hpp"
#include "tests/journeys/support/round_journey.hpp"

// Takes three readings per story: with the pregame dialog open, in the book, and back in the
// lobby. The renderer stays open throughout, so textures kept from earlier stories count in later
// rows.
TEST_F(RoundJourney, TwelveStories) {
    begin("rich");
    auto renderer = Renderer::open({.target = Renderer::Target::Nowhere, .width = 1920, .height = 1080, .title = {}});
    ASSERT_TRUE(renderer);
    auto megabytes = [&] { return static_cast<double>(renderer->statistics().textureBytes) / (1 << 20); };

    std::puts("story  MB before  in the book  in the lobby");
    for (const Story& story : Story::all()) {
        ModalProgressionPreGame::Make({}, "pregame_" + story.key().string());
        run(3);
        double before = megabytes();
        // Set before the arrival, so that the changed row is in place when the round ends and the
        // book opens.
        TypeSelect::Select("post_games", 1)->set("steps", "[10601,10606]");
        // Story 1 gets room 1, story 2 room 11, story 12 room 111.
        arriveAfterRound({.room = 10 * story.number() - 9, .dialog = "room_" + story.key().string()});
        waitFor([&] { return dialog<ModalPostGameProgressionBookBase>(); }, 60);
        run(4);
        // Kept now, because the next two calls leave the book before the row is printed.
        double inTheBook = megabytes();
        skipToNextRound();
        backToLobby();
        std::printf("%5d  %9.1f  %11.1f  %12.1f\n", story.number(), before, inTheBook, megabytes());
    }
}
