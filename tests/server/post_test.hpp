#pragma once

#include <gmock/gmock.h>

#include "base/codec/bytes.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "base/time/random.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "engine/files/desktop_folder.hpp"
#include "net/wire/signature.hpp"
#include "server/practice_game.hpp"
#include "tests/server/fresh_database.hpp"
#include "tests/support/print.hpp"

// The practice server without a game: single posts, as they travel, on the fake clock. Player 1 has signed in.
struct PostTest : testing::Test {
    World world;
    World::Enter here{world};
    DesktopFolder home{"."};
    std::string database = freshDatabase();
    std::optional<PracticeGame> game;
    std::string credential;

    PostTest() {
        Log::setQuiet(true);
        Clock::current().useFake(1'800'000'000);
        Random::current().seed(1);
        restart();
        signIn("lamp");
    }
    void restart() {
        // The first test of a program reads the tables for all.
        static DesktopFolder sources(".");
        static const Definitions tables(sources);
        game.emplace(tables, database);
    }
    // With an account of the social network before it, and whom that has opened on this device before. Gives who plays.
    int64_t signIn(const char* device, const char* account = "", int64_t before = 0) {
        Map credentials;
        if (*account) credentials.set("Facebook", Map{{"isLoggedIn", 1}, {"userId", account}});
        if (*device) credentials.set("DeviceID", Map{{"isLoggedIn", 1}, {"userId", device}});
        if (before) credentials.set("player", before);
        Question question{"/authPE.php", {{{"payload", Bytes::toBase64(Json::write(credentials))}}, {}}};
        Value reply = Json::read(game->answer(question).body);
        credential = reply["auth"].text();
        return Convert::integer(reply["userId"]).value_or(0);
    }

    Value post(Map fields, std::string key = {}, int64_t knownChange = 0) {
        fields.set("auth", credential);
        fields.set("sig", Signature::make(fields));
        return Json::read(game->answer({"/index.php", {fields, {}}, std::move(key), std::to_string(knownChange)}).body);
    }
    int64_t code(Map fields) { return post(std::move(fields))["code"].integer(); }

    // The columns that a reply brings of a row.
    static Value told(const Value& reply, std::string_view rowSet, std::string_view key = "") {
        for (const Value& each : *reply["ins"].ifList())
            if (each["meta"]["row_set"].text() == rowSet && each["meta"]["key"].text() == key) return each["data"];
        return {};
    }
    // Columns of a row of player 1, as if the past had left them so.
    void give(const char* set, const char* key, const char* columns) {
        game->store().objects.save({"user", "1"}, {set, key, columns});
    }
    // Rows of whoever is signed in; `change` keeps the other columns of player 1's.
    Value row(const char* set, const char* key) { return told(post({{"c", "GetMe"}}), set, key); }
    void change(const char* set, const char* key, const Map& columns) {
        Value now = row(set, key);
        Map all = now.ifMap() ? now.ifMap()->copy() : Map();
        for (auto& [column, value] : columns) all.set(column, value);
        give(set, key, Json::write(all).c_str());
    }
    // How many tokens a row of the tables pays today.
    double tokensIn(std::string_view table, std::string_view id, std::string_view column = "payout") {
        double sum = 0;
        const Value rule = Json::read(game->definitions().rows(table)[id][column].text());
        for (const Value& cell : *rule.ifList())
            if (cell["rowKey"].text() == "27") sum += cell["target"].number();
        return sum;
    }
    double tokens() { return told(post({{"c", "GetMe"}}), "currencies", "27")["amount"].number(); }
};
