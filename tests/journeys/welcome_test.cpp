#include "display/connection/modal_connection_error.hpp"
#include "framework/dev/menu/modal_developer_menu.hpp"
#include "net/commands/account/session.hpp"
#include "tests/journeys/support/journey.hpp"

using WelcomeJourney = Journey;

TEST_F(WelcomeJourney, ANewPlayerIsGreetedAndKnownAgain) {
    begin();
    look("welcome", 2);
    StoredObjects::Name first = me();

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

    cutConnection();
    tapText("button_ok");
    waitFor([&] { return dialog<ModalConnectionError>(); });
    look("no connection");
    EXPECT_EQ(storedAmount(27), before);

    restoreConnection();
    server.loseNextReply("BonusCode");
    tap("retry");
    look("reward", 3);
    EXPECT_EQ(server.commands("BonusCode").size(), 2u);
    EXPECT_EQ(storedAmount(27), before + 1000);
}
