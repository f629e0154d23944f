/*
 * Runs sentences from a type table through clubLogLine and compares the text that comes out. A
 * world with a fake clock holds the rank table, the player and a club of three; each case swaps in
 * its own sentence and writes the log entry again with the same variables.
 */
#include "features/clubs/members/club_log_line.hpp"

#include <gtest/gtest.h>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "base/value/json.hpp"
#include "common/game/session.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_select.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"

// Whatever members call themselves, the log tells what happened, and comes to an end.
TEST(ClubLog, NamesAreShownAsTheyStand) {
    World world;
    World::Enter here{world};
    Log::setQuiet(true);
    Clock::current().useFake();
    TypeSelect::Singleton().register_(
        "alliance_ranks",
        TypeTable::make("alliance_ranks", {{"1", Map{{"name", "Member"}}}, {"4", Map{{"name", "Host"}}}}));
    auto& server = TabulonAuthorityServer::Singleton();
    server.addDef("user", *Json::read(R"({"users": [], "personal": []})").ifMap());
    server.addDef("alliance",
                  *Json::read(R"({"alliances": [], "members": ["userid"], "activity_log": ["id"]})").ifMap());
    Game::setMe(server.get<User>("5"));
    auto& club = *server.get<Alliance>("10001");
    // Indexed by id - 5, so member 7 is Ann. The first name looks like a reference to her and the
    // second like a variable; a name that was expanded again after being filled in would come out
    // changed.
    const char* names[] = {"{7}", "%who% <b>", "Ann"};
    for (int id = 5; id < 8; ++id) club["members"]->create({{"name", names[id - 5]}}, id);

    const std::string own = "<color=#a8cff3><link=\"5\">" + Markup::literal("{7}") + "</link></color>",
                      other = "<color=#FFC373><link=\"6\">" + Markup::literal("%who% <b>") + "</link></color>";
    // An unknown variable vanishes, while a lone percent sign and a brace without its partner stay
    // as they are.
    const std::pair<const char*, std::string> cases[] = {
        {"{%who%} came.", own + " came."},
        {"{%who%} and {%by%}", own + " and " + other},
        {"{%who%}: %rank%", own + ": <color=#c40000>Host</color>"},
        {"%rank_before%", "Member"},
        {"%nothing% is 100% {open", " is 100% {open"},
    };
    for (auto& [sentence, shown] : cases) {
        TypeSelect::Singleton().register_("activity_log",
                                          TypeTable::make("activity_log", {{"1", Map{{"body", sentence}}}}));
        TabulonRowPtr entry = club["activity_log"]->create(
            {{"body", 1}, {"time", 0}, {"vars", R"({"who": "5", "by": "6", "rank": 4, "rank_before": 1})"}}, 1);
        std::string line = clubLogLine(*entry, club);
        // The text searched for is nine characters long, so the comparison begins right behind the
        // coloured head of the line.
        EXPECT_EQ(line.substr(line.find("</color> ") + 9), shown) << sentence;
    }
}
