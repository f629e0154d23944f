#pragma once

#include <string_view>

#include "base/value/value.hpp"

class Players;

// One command of a client on its way through the server.
struct CommandCall {
    const Map& parameters;  // the fields of its form
    Players& players;
    Map reply;  // begins as a plain success
};

// A command is registered beside its code:
//     static const Command heartbeat("Heartbeat", [](CommandCall& call) { … });
class Command {
public:
    using Body = void (*)(CommandCall& call);
    Command(std::string_view name, Body body);

    // Gives the reply. An unknown command is a plain success and a log line; one that throws is a failure.
    static Map run(std::string_view name, const Map& parameters, Players& players);
};
