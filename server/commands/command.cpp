#include "server/commands/command.hpp"

#include <map>
#include <string>

#include "base/life/guard.hpp"
#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "data/ml/tabulon_ml.hpp"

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

int64_t CommandCall::number(std::string_view name) const {
    return Convert::integer(parameters[name]).value_or(0);
}

bool CommandCall::charge(const Value& cost, float level) {
    TabulonMLPtr rule = TabulonML::Make(cost, level, &me());
    if (!rule->canAfford()) return false;
    rule->charge();
    return true;
}
void CommandCall::pay(const Value& payout, float level) {
    TabulonML::Make(payout, level, &me())->pay();
}
void CommandCall::reward(const Value& payout) {
    pay(payout);
    reply.set("payout", payout.ifText() ? Json::read(payout.text()) : payout);
}

Command::Command(std::string_view name, Body body) {
    table().emplace(name, body);
}
Command::Command(std::initializer_list<std::string_view> names) {
    for (std::string_view name : names) table().emplace(name, [](CommandCall&) {});
}

bool Command::run(std::string_view name, CommandCall& call) {
    auto found = table().find(name);
    if (found == table().end()) {
        Log::message("unknown command " + printable(name));
        return true;
    }
    return guard(found->first.c_str(), [&] { found->second(call); });
}
