#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "server/store/database.hpp"

// Who may play: the players, the accounts of devices and other services that open them, and their sessions. It also
// keeps each reply that may have got lost, so that a post that is repeated for it is not carried out twice.
class Accounts {
public:
    explicit Accounts(Database& database) : _database(database) {}

    int64_t createPlayer();
    bool exists(int64_t player);
    void removePlayer(int64_t player);

    std::optional<int64_t> find(std::string_view platform, std::string_view userId);
    void link(std::string_view platform, std::string_view userId, int64_t player);
    std::vector<std::string> platforms(int64_t player);

    struct Session {
        int64_t id = 0, player = 0;
        static constexpr int64_t nothing = -1;  // it knows changes that an older copy of the store has not
        int64_t seen = 0;         // the device needs no change up to this one: it asks for all rows when it signs in
        bool leftBehind = false;  // he has begun to play on another device since
    };
    // Gives the credential that opens it; only its digest is kept.
    std::string open(int64_t player, int64_t seen);
    // Somebody begins to play with it. Only then does it take the place of an old one with which somebody has played.
    void visit(int64_t player, int64_t session);
    std::optional<Session> session(std::string_view credential);

    // By the post's key. Only a player's latest are kept.
    void keepReply(int64_t player, std::string_view key, std::string_view reply);
    std::optional<std::string> keptReply(int64_t player, std::string_view key);
    std::optional<std::string> lastReply(int64_t player, int64_t before = 0);  // or one that came so many before it
    // The reply to a post that has removed its player.
    void keepFarewell(std::string_view key, std::string_view reply);
    std::optional<std::string> farewell(std::string_view key);
    // Kept replies to others call him by his new name from now on; an empty one when he has gone.
    void rename(int64_t player, const Text& from, const Text& to);

private:
    void endOldSessions(int64_t player, bool visited);

    Database& _database;
};
