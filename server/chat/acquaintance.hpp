#pragma once

#include "base/value/value.hpp"
#include "server/store/stored_objects.hpp"

// Whom a player's game may reach from socket to socket.
class Acquaintance {
public:
    explicit Acquaintance(StoredObjects& objects) : _objects(objects) {}

    // Either has blocked the other: they hear nothing of each other.
    bool apart(int64_t one, int64_t other) const;
    // A notice of that kind: friends and club-mates may greet each other, and say that they have written or given. From
    // others that is only passed on when it is true. That somebody asks for friendship always has to be true.
    bool mayTell(int64_t from, int64_t to, std::string_view cmd, int64_t now) const;

private:
    Value columns(int64_t player, std::string_view rowSet, std::string_view key) const;
    bool close(int64_t one, int64_t other) const;
    bool hasWritten(int64_t from, int64_t to, int64_t since) const;

    StoredObjects& _objects;
};
