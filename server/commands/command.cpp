#include "server/commands/command.hpp"

#include <algorithm>
#include <map>
#include <string>

#include "base/life/guard.hpp"
#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/rules/reply_codes.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/hearing.hpp"

namespace {
std::multimap<std::string, Command::Body, std::less<>>& table() {
    static std::multimap<std::string, Command::Body, std::less<>> commands;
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

Value CommandCall::json(std::string_view name) const {
    return Json::read(text(name));
}

void CommandCall::refuse(int code) {
    reply.set("code", code);
    refused = true;
}

void CommandCall::need(bool condition, int code) {
    if (condition) return;
    refuse(code);
    throw Ended();
}

TypeRowPtr CommandCall::needRow(std::string_view table, std::string_view parameter) {
    TypeTablePtr rows = TypeSelect::Select(table);
    if (!rows) throw GameError("there is no table " + std::string(table));
    std::optional<int32_t> id = parameters[parameter].none() ? std::nullopt : Convert::integer32(parameters[parameter]);
    TypeRowPtr row = id ? rows->row(*id) : nullptr;
    need(row != nullptr);
    return row;
}

User& CommandCall::needPlayer(std::string_view parameter) {
    StoredObjects::Name name{"user", std::to_string(number(parameter))};
    need(!store.objects.row(name, "users", "").empty(), ReplyCode::playerGone);
    return static_cast<User&>(world.object(name));
}

void CommandCall::tell(int64_t other, const Text& cmd, const Map& more) {
    Map message = more.copy();
    message.set("cmd", cmd);
    message.set("from", std::to_string(player()));
    pushes.push_back({other, "p2p", message});
}

void CommandCall::wake(int64_t other) {
    bool asleep = std::ranges::none_of(
        pushes, [&](const Push& push) { return push.player == other && push.message["cmd"] == Value("rowsChanged"); });
    if (asleep && other != player()) pushes.push_back({other, "system", {{"cmd", "rowsChanged"}}});
}

bool CommandCall::charge(const Value& cost, float level) {
    needHimHere();
    TabulonMLPtr rule = TabulonML::Make(cost, level, &me());
    if (!rule->canAfford()) return false;
    rule->charge();
    return true;
}

bool CommandCall::takeOne(int32_t currency) {
    TabulonRowPtr purse = me()["currencies"]->get(currency);
    if (!purse || purse->getInt("amount") < 1) return false;
    purse->set("amount", purse->getInt("amount") - 1);
    return true;
}
void CommandCall::pay(const Value& payout, float level) {
    TabulonMLPtr rule = TabulonML::Make(payout, level, &me());
    rule->pay();
    announce(*this, Paid{rule});
}
void CommandCall::reward(const Value& payout) {
    pay(payout);
    reply.set("payout", payout.ifText() ? Json::read(payout.text()) : payout);
}

Command::Command(std::string_view name, Body body) {
    table().emplace(name, body);
}

std::vector<std::string> Command::names() {
    std::vector<std::string> all;
    for (auto& [name, body] : table()) all.push_back(name);
    return all;
}

bool Command::run(std::string_view name, CommandCall& call) {
    if (size_t count = table().count(name); count != 1) {
        Log::error((count == 0 ? "unknown command " : "two commands are named ") + printable(name));
        return false;
    }
    auto found = table().find(name);
    return guard(found->first.c_str(), [&] { found->second(call); });
}
