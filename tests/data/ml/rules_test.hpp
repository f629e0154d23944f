/*
 * Gives rule tests a logged-in player on a local server, together with short helpers that write
 * rule texts and read or change the player's cells. The constructor registers table definitions
 * first, then creates the player, then fills in the starting amounts, since each step needs the
 * one before.
 */
#pragma once

#include "base/value/json.hpp"
#include "data/live/authority_server.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/ml/node.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "tests/framework/game_test.hpp"
#include "tests/support/print.hpp"

// A player with 100 coins (currency 1) and 5 gems (currency 2), and a few tables.
class RulesTest : public GameTest {
protected:
    RulesTest() {
        TypeSelect::Singleton().register_("settings", TypeTable::make("settings"));
        // Starts with no type data; a test adds the tables it needs through table().
        TypeDataLoader::load({});
        auto& server = TabulonAuthorityServer::Singleton();
        // Lists the row sets a player owns, each with the column that holds its row key.
        server.addDef("user", *read(R"({"users":[],"personal":[],"currencies":["type"],"hats":["type"],"iaps":["type"],
            "tabulon_ml_relative":["name"],"ad_placements":["type"],"missions":["type"]})")
                                   .ifMap());
        server.addDef("alliance", *read(R"({"alliances":[],"currencies":["type"]})").ifMap());
        server.becomePlayer({"42", {}});
        me = server.me();
        set("currencies", 1, "amount", 100);
        set("currencies", 2, "amount", 5);
        // Lets pending work from the setup finish before a test begins to watch.
        frames(2);
    }

    static Value read(std::string_view json) { return Json::read(json); }
    // The text is passed on unparsed, so parsing is tested too.
    static TabulonMLPtr make(std::string_view text, float level = 1) { return TabulonML::Make(Value(text), level); }
    // A cell of the currencies.
    static std::string coins(std::string_view rest, int currency = 1) {
        // The rest must be JSON members without braces or a leading comma.
        return R"({"type":"cell","rowSet":"currencies","column":"amount","rowKey":)" + std::to_string(currency) + "," +
               std::string(rest) + "}";
    }
    static std::string atLeast(int amount, int currency = 1) {
        return coins(R"("operator":">=","target":)" + std::to_string(amount), currency);
    }

    void set(const char* rowSet, const Value& key, const char* column, const Value& value) {
        // The first write to a key also creates its row.
        me->getRowSet(rowSet)->getOrCreate(key)->set(column, value);
    }
    // Reading creates a missing row as well.
    Value amount(int currency) { return (*me->getRowSet("currencies")->getOrCreate(currency))["amount"]; }
    void table(const char* name, std::string_view rows) {
        TypeSelect::Singleton().register_(name, TypeTable::make(name, *read(rows).ifMap()));
    }

    User* me = nullptr;
};
