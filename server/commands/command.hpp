#pragma once

#include <optional>
#include <vector>

#include "server/chat/push.hpp"
#include "server/http/form.hpp"
#include "server/players/player_world.hpp"
#include "server/store/store.hpp"

// One command of a client on its way through the server. Rows that it changes need no mention: they are stored, and
// travel with the reply. Of a command that refuses or throws, nothing is kept.
struct CommandCall {
    const Map& parameters;  // the fields of its form
    PlayerWorld& world;
    Store& store;
    Definitions& definitions;
    int64_t now;              // seconds since 1970
    int64_t session = 0;      // each start of a game has its own, and a later one a higher number
    bool leftBehind = false;  // he has begun to play on another device since
    int64_t began = now;      // what it tells of, such as a round: that also fulfils missions which have ended since

    Map reply = {{"code", 1}};                    // begins as a plain success
    List instructions = {};                       // for the client's data, before those of the changed rows
    std::vector<StoredObjects::Name> whole = {};  // what the client gets all rows of
    std::vector<Push> pushes = {};                // go out when all is stored
    bool refused = false;

    User& me() { return world.me(); }
    int64_t player() const { return world.player(); }  // 0 when nobody is signed in
    int64_t today() const { return now / 86400; }      // days since 1970; they turn at midnight UTC

    std::string_view text(std::string_view name) const { return parameters[name].text(); }
    int64_t number(std::string_view name) const;  // 0 when it is none
    Value json(std::string_view name) const;      // none when it does not read

    // The reply keeps what else was set in it, and `whole` is still sent.
    void refuse(int code = 0);
    // These refuse and end the command at once, from however deep, when they don't get what they ask for.
    struct Ended {};
    void need(bool condition, int code = 0);
    TypeRowPtr needRow(std::string_view table, std::string_view parameter);  // the definition row of that id
    User& needPlayer(std::string_view parameter);                            // a person or a regular, by id

    // Refuses what comes from a device that he has left, where the game may try again a day later what he has given up:
    // for what nobody could take back.
    void needHimHere() { need(!leftBehind); }
    // By the game's own rules, on the player's rows. False, and nothing is taken, when the player cannot afford it.
    // Nobody pays on a device that he has left.
    bool charge(const Value& cost, float level = 1);
    bool takeOne(int32_t currency);  // false when he has none
    void pay(const Value& payout, float level = 1);
    // The same, and tells the client what it was.
    void reward(const Value& payout);

    // Reaches that player's game, if it is running, as a message from this one.
    void tell(int64_t other, const Text& cmd, const Map& more = {});
    // Something has changed that may be on his screen: his game fetches it. Of his own rows it hears by itself.
    void wake(int64_t other);
};

// Announced after each payment to the player.
struct Paid {
    TabulonMLPtr rule;
};

// A command is registered beside its code:
//     static const Command heartbeat("Heartbeat", [](CommandCall& call) { … });
class Command {
public:
    using Body = void (*)(CommandCall& call);
    Command(std::string_view name, Body body);
    static std::vector<std::string> names();  // sorted; one that was taken twice stands twice

    // False for one that failed, is unknown or was registered twice: nothing of it may be kept.
    static bool run(std::string_view name, CommandCall& call);
};
