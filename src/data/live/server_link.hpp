#pragma once

#include <functional>
#include <memory>
#include <string>

#include "base/value/value.hpp"

// The data's way to the game server. The request pipeline brings it; without one the game runs on what it has.
class ServerLink {
public:
    using Reply = std::function<void(const Value& reply)>;  // the whole reply; none when it was not JSON

    static ServerLink* current();  // or none
    static void use(std::unique_ptr<ServerLink> link);

    virtual ~ServerLink() = default;
    virtual bool reachable() = 0;
    // The hash of each table that is there. The reply's instructions have been applied when it arrives.
    virtual void typesGetCachable(const Map& hashes, Reply reply) = 0;
    // The platforms' credentials, as Base64 of their JSON. The reply's instructions are not applied.
    virtual void signIn(const std::string& payload, Reply reply) = 0;
    // The device player's data, for a build with cloud save.
    virtual void cloudSave() {}
};
