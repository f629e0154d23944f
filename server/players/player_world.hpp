#pragma once

#include <deque>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "base/life/world.hpp"
#include "data/user/user.hpp"
#include "server/definitions/definitions.hpp"
#include "server/store/stored_objects.hpp"

// The world in which a player's commands run, for the length of one post: the same rules as on the player's device,
// over the same tables and the player's own rows. Whatever differs from the store afterwards is what has changed, by
// whichever way.
class PlayerWorld {
public:
    // Player 0 is somebody who has not signed in.
    PlayerWorld(Definitions& definitions, StoredObjects& store, int64_t player);
    ~PlayerWorld();

    // Throws GameError when nobody is signed in.
    User& me();
    int64_t player() const { return _player; }
    TabulonObject* club();  // the player's, or none
    // Anybody's; read from the store when first asked for.
    TabulonObject& object(const StoredObjects::Name& name);
    User& user(const Text& id) { return static_cast<User&>(object({"user", id.string()})); }

    void save();
    // Whose rows were saved since it was last asked, and travel to a device: ids of users.
    std::set<int64_t> takeChanged() { return std::exchange(_changed, {}); }

private:
    struct Known {
        StoredObjects::Name name;
        TabulonObject* object;
        // As in the store: the rows of sets that nobody has asked for yet, and key → columns of the others. Only these
        // can have changed.
        std::map<std::string, std::vector<StoredObjects::Row>> unread = {};
        std::map<std::string, std::map<std::string, std::string>> read = {};

        void readInto(TabulonRowSet& rowSet);
    };
    void save(const StoredObjects::Name& object, const TabulonRowSet& rowSet,
              std::map<std::string, std::string>& stored);

    std::deque<Known> _objects;         // outlive the world, whose objects read from them
    World& _server = World::current();  // whose clock, chance and log this one shares
    World _world;
    World::Enter _here{_world};
    StoredObjects& _store;
    int64_t _player;
    std::set<int64_t> _changed;
};
