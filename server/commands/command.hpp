#pragma once

#include <optional>
#include <vector>

#include "server/http/form.hpp"
#include "server/players/player_world.hpp"
#include "server/store/store.hpp"

// One command of a client on its way through the server. Rows that it changes need no mention: they are stored, and
// travel with the reply.
struct CommandCall {
    const Map& parameters;  // the fields of its form
    PlayerWorld& world;
    Store& store;
    Definitions& definitions;
    int64_t now;  // seconds since 1970

    Map reply = {{"code", 1}};                    // begins as a plain success
    List instructions = {};                       // for the client's data, before those of the changed rows
    std::vector<StoredObjects::Name> whole = {};  // what the client gets all rows of

    User& me() { return world.me(); }
    std::string_view text(std::string_view name) const { return parameters[name].text(); }
    int64_t number(std::string_view name) const;  // 0 when it is none
    void refuse(int code = 0) { reply.set("code", code); }

    // By the game's own rules, on the player's rows. False, and nothing is taken, when the player cannot afford it.
    bool charge(const Value& cost, float level = 1);
    void pay(const Value& payout, float level = 1);
    // The same, and tells the client what it was.
    void reward(const Value& payout);
};

// A command is registered beside its code:
//     static const Command heartbeat("Heartbeat", [](CommandCall& call) { … });
class Command {
public:
    using Body = void (*)(CommandCall& call);
    Command(std::string_view name, Body body);
    // Several that only want to hear that all went well.
    explicit Command(std::initializer_list<std::string_view> names);

    // An unknown command is a plain success and a log line. False for one that failed: nothing of it may be kept.
    static bool run(std::string_view name, CommandCall& call);
};
