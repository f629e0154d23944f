/*
 * Follows players through their first starts, with and without a connection. Each test begins a
 * session, cuts or restores the connection where needed, and compares what the screen shows with
 * what the server has stored.
 */
#include "common/localization/localizations.hpp"
#include "data/types/type_select.hpp"
#include "display/connection/modal_connection_error.hpp"
#include "framework/root/game.hpp"
#include "tests/journeys/support/journey.hpp"

using WelcomeJourney = Journey;

TEST_F(WelcomeJourney, ANewPlayerIsGreetedAndKnownAgain) {
    begin();
    look("welcome", 2);
    StoredObjects::Name first = me();

    // The player must be recognized from what the device kept, so the name is compared across the
    // restart.
    restart(day);
    look("next day");
    EXPECT_EQ(me(), first);
}

TEST_F(WelcomeJourney, ADeveloperRedeemsACodeOnceThoughTheConnectionFails) {
    begin("dev");
    int64_t before = storedAmount(27);
    tap("developer");
    look("developer menu");
    tapText("a bonus code");
    look("code");

    // Cut before the code is sent, so the amount must stay as it was.
    cutConnection();
    tapText("button_save");
    waitFor([&] { return dialog<ModalConnectionError>(); });
    look("no connection");
    EXPECT_EQ(storedAmount(27), before);

    restoreConnection();
    // The server carries out the command but its answer gets lost, so the game has to send it
    // again. Two commands arrive, yet the bonus of 1000 is added once.
    server.loseNextReply("BonusCode");
    tap("retry");
    run(1);
    tap("retry");
    look("reward", 2);
    EXPECT_TRUE(shows("title_for_you"));
    EXPECT_EQ(server.commands("BonusCode").size(), 2u);
    EXPECT_EQ(storedAmount(27), before + 1000);
}

TEST_F(WelcomeJourney, AStartWithoutConnectionGoesOnWhenThereIsOne) {
    // Without a connection the start can't finish, so begin must not wait for it.
    begin({.online = false, .waits = false});
    waitFor([&] { return dialog<ModalConnectionError>(); });
    look("no connection");
    EXPECT_TRUE(Scene::current().find("startUpView(Clone)"));
    restoreConnection();
    tap("retry");
    waitFor([] { return Game::Context(); });
    look("welcome");
    EXPECT_FALSE(Scene::current().find("startUpView(Clone)"));
}

TEST_F(WelcomeJourney, AStartWithoutConnectionSpeaksThePlayersLanguage) {
    begin({.waits = false});
    ASSERT_TRUE(waitFor([] { return Game::Context(); }));
    // The choice has to survive the restart, because no server can tell the language then.
    Localizations2::SetLanguage(TypeSelect::Select("languages")->firstWhere("code", "de")->id(), {});
    run(1);
    cutConnection();
    restart();
    waitFor([&] { return dialog<ModalConnectionError>(); });
    look("no connection");
    EXPECT_TRUE(shows("Keine Verbindung"));
}
