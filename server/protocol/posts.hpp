#pragma once

#include <functional>
#include <optional>

#include "server/chat/push.hpp"
#include "server/definitions/definitions.hpp"
#include "server/players/player_world.hpp"
#include "server/store/store.hpp"

struct CommandCall;

// Carries out the commands of one post, alone or several at once, and puts the reply together: the commands' own
// results, and all of the player's rows that have changed since the device was last told.
class Posts {
public:
    Posts(Definitions& definitions, Store& store, std::optional<Accounts::Session> session)
        : _definitions(definitions), _store(store), _session(session) {}

    // What is worth keeping of the reply, should it get lost.
    Map run(const Map& fields);
    Map finish(Map reply);
    const std::vector<Push>& pushes() const { return _pushes; }

private:
    void settle();
    Map runPart(const Map& fields);
    // Whole or not at all. The work says false when it has failed.
    struct Outcome {
        bool kept;
        Map reply;
    };
    Outcome attempt(const Map& fields, const std::function<bool(CommandCall&)>& work);

    std::vector<StoredObjects::Name> ownObjects();  // the player and the player's club
    Value visible(const StoredObjects::Name& object, const StoredObjects::Row& row) const;
    void addRows(const StoredObjects::Name& object, bool whole, List& instructions, List& rowSets);

    Definitions& _definitions;
    Store& _store;
    std::optional<Accounts::Session> _session;
    std::optional<PlayerWorld> _world;
    List _instructions, _whole;
    std::vector<Push> _pushes;
};
