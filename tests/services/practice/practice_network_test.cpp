/*
 * Lets two worlds stand for two devices and carries a practice card from one to the other. The
 * same reader must come back there, a wrong card must be refused, and a login already in the
 * settings must win.
 */
#include "services/practice/practice_network.hpp"

#include <gtest/gtest.h>

#include <optional>

#include "base/life/world.hpp"
#include "engine/files/settings.hpp"

TEST(PracticeNetwork, ACardIsTheSameReaderOnEachDeviceAndNobodyGuessesOne) {
    World desktop, browser;
    // Declared after both worlds, so it ends before they do. emplace leaves the first before it
    // enters the second.
    std::optional<World::Enter> here(desktop);
    std::string card = PracticeNetwork::card().string();
    Value reader = PracticeNetwork::logIn({})["user"];

    here.emplace(browser);
    EXPECT_NE(PracticeNetwork::logIn({})["user"], reader) << "a new device has a card of its own";
    PracticeNetwork::logOut();
    std::string slip = card;
    // Changes only the last digit, 4 to 5 or 9 to 0, so a single slip must be noticed.
    slip.back() = slip.back() == '9' ? '0' : static_cast<char>(slip.back() + 1);
    for (const std::string& wrong : {std::string(), std::string("Robin"), std::string("1"), slip, card + "1"})
        EXPECT_FALSE(PracticeNetwork::takeCard(wrong)) << wrong;
    EXPECT_TRUE(PracticeNetwork::takeCard(" " + card + "."));
    EXPECT_EQ(PracticeNetwork::logIn({})["user"], reader);
    PracticeNetwork::logOut();
    EXPECT_EQ(PracticeNetwork::card(), card) << "it is filled in the next time";

    Settings::current().set("practice_login", R"({"user": "practice-social"})");
    EXPECT_EQ(PracticeNetwork::logIn({})["user"], Value("practice-social")) << "who is logged in stays who he is";
}
