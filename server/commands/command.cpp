#include "server/commands/command.hpp"

#include <chrono>
#include <map>
#include <string>

#include "base/life/guard.hpp"
#include "base/log/log.hpp"

namespace {
std::map<std::string, Command::Body, std::less<>>& table() {
    static std::map<std::string, Command::Body, std::less<>> commands;
    return commands;
}

// Clients choose the name, so it is shortened and kept to one line.
std::string printable(std::string_view name) {
    std::string text(name.substr(0, 60));
    for (char& c : text)
        if (c < ' ' || c > '~') c = '?';
    return text;
}
}  // namespace

Command::Command(std::string_view name, Body body) {
    table().emplace(name, body);
}

Map Command::run(std::string_view name, const Map& parameters, Players& players) {
    using namespace std::chrono;
    int64_t now = duration_cast<seconds>(system_clock::now().time_since_epoch()).count();
    CommandCall call{parameters, players, {{"code", 1}, {"time", now}}};
    auto found = table().find(name);
    if (found == table().end()) {
        Log::message("unknown command " + printable(name));
        return call.reply;
    }
    if (guard(found->first.c_str(), [&] { found->second(call); })) return call.reply;
    return {{"code", 0}, {"time", now}};
}
