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
    void link(std::string_view platform, std::string_view userId, int64_t player);  // leaves an earlier player
    std::vector<std::string> platforms(int64_t player);

    struct Session {
        int64_t id = 0, player = 0;
        int64_t seen = 0;  // the newest change of its player's objects that has reached it
    };
    // Gives the credential that opens it; only its digest is kept. Old sessions of the player end.
    std::string open(int64_t player, int64_t seen);
    std::optional<Session> session(std::string_view credential);
    void setSeen(int64_t session, int64_t change);

    // `post` is what a repeated post has in common with the first.
    void keepReply(int64_t session, std::string_view post, std::string_view reply);
    std::optional<std::string> keptReply(int64_t session, std::string_view post);
    void forgetReply(int64_t session, std::string_view post);
    // Those of all posts that the next one has waited for. The others begin with `outOfTurn`.
    void forgetEarlierReplies(int64_t session);
    static constexpr const char* outOfTurn = "now ";

private:
    Database& _database;
};
