#pragma once

#include "base/value/json.hpp"
#include "data/live/tabulon.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "tests/framework/game_test.hpp"
#include "tests/support/print.hpp"

// A world whose tables are written in the test.
class CommonTest : public GameTest {
protected:
    // Rows by key: {"12": {"name": "speed", "value": 3}}. From the first one on all tables count as loaded.
    void table(const char* name, const char* json) {
        if (!TypeDataLoader::Loaded()) TypeDataLoader::load({});
        TypeSelect::Singleton().register_(name, TypeTable::make(name, *Json::read(json).ifMap()));
    }
    // Whoever is signed in, with these columns.
    void player(const Map& columns) {
        TabulonAuthority& server = Tabulon::GetAuthority(Tabulon::AuthorityType::Server);
        server.addDef("user", {{"users", List()}, {"personal", List()}});
        auto* user = server.get<User>("1");
        user->setNativeData({{"users", Map{{"", columns}}}, {"personal", Map{{"", columns}}}});
        Game::setMe(user);
    }
};
