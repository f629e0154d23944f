#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "server/chat/push.hpp"
#include "server/definitions/definitions.hpp"
#include "server/http/listener.hpp"
#include "server/store/store.hpp"

// The players who are here now: what they say in rooms and to each other, and what the server wants them to know at
// once. Whoever shows a player's chat key is that player, and is led into the rooms that are open to all and to the
// player's club.
class Chat {
public:
    Chat(Definitions& definitions, Store& store) : _definitions(definitions), _store(store) {}

    void welcome(const std::shared_ptr<Peer>& peer);

    // Tells everybody who is here, for example {"sc", "updateType"}: the tables have changed.
    void announce(const Map& message);
    void deliver(const Push& push);

private:
    struct Room;
    struct Guest {
        std::shared_ptr<Peer> peer;
        int64_t player = 0;  // not before it has shown the key
        std::vector<std::shared_ptr<Room>> rooms = {};
    };
    // Holds the lines that a newcomer is shown; gone with its last guest.
    struct Room {
        Map info;
        std::deque<Value> lines = {};
        std::vector<Guest*> guests = {};
    };

    void hear(Guest& guest, std::string_view text);
    void identify(Guest& guest, const Map& message);
    void join(Guest& guest, const Map& message);
    void depart(Guest& guest, const Map& message);
    void speak(Guest& guest, const Map& message);
    void passOn(Guest& guest, const Map& message);
    void leave(Guest& guest, const std::shared_ptr<Room>& room);
    void farewell(Guest& guest);

    // The room that a message means, in the player's own language or club; empty when it is not open to the player.
    std::string nameRoom(const Guest& guest, const Map& message) const;
    Value columns(int64_t player, const char* rowSet) const;

    Definitions& _definitions;
    Store& _store;
    std::vector<std::unique_ptr<Guest>> _guests;
    std::vector<std::weak_ptr<Room>> _rooms;
};
