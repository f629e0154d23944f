// Finding other players, and telling the library about those who misbehave.
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/rules/typed_words.hpp"
#include "server/commands/clubs/club.hpp"
#include "server/commands/command.hpp"
#include "server/commands/others.hpp"
#include "server/regulars/regulars.hpp"

namespace {
constexpr size_t longestReason = 500;

Value mainRow(CommandCall& call, const std::string& player) {
    return call.store.objects.columns({"user", player}, "users");
}

// Those whose names begin with the query come before those who have it further on.
void search(CommandCall& call, const std::function<bool(const std::string&)>& leavesOut = {}) {
    constexpr int64_t mostResults = 25;
    std::string query = searchable(call.text("query"));
    call.need(!query.empty());
    auto limit = static_cast<size_t>(std::clamp<int64_t>(call.number("results"), 1, mostResults));

    std::vector<std::string> players = call.store.objects.owners("user", "users", "");
    for (const Regular& regular : Regular::all())
        if (!std::ranges::count(players, std::to_string(regular.id()))) players.push_back(std::to_string(regular.id()));
    std::vector<std::tuple<size_t, std::string, std::string>> found;  // how far on, name, id
    for (const std::string& id : players) {
        Value who = mainRow(call, id);
        std::string name(who["name"].text());
        size_t at = id == query ? 0 : searchable(name).find(query);
        if (at == std::string::npos || who["account_deleted"] == Value(1) || call.me()["blocked"]->get(id)) continue;
        if (!leavesOut || !leavesOut(id)) found.emplace_back(std::min<size_t>(at, 1), name, id);
    }
    std::ranges::sort(found);
    if (found.size() > limit) found.resize(limit);

    List results;
    for (auto& [at, name, id] : found) {
        tellAbout(call, id);
        results.add(Map{{"userid", id}, {"name", name}});
    }
    call.reply.set("results", results);
}

// Members need no invitation, and not everybody wants one.
void searchRecruits(CommandCall& call) {
    Club club = Club::need(call);
    call.need(club.allows("can_recruit"));
    search(call, [&](const std::string& id) {
        Value personal = call.store.objects.columns({"user", id}, "personal");
        return club.member(id) || personal["enabled_club_invites"] == Value(1);
    });
}

// One for each who reports, the latest; what he has seen is kept with it.
void report(CommandCall& call, const std::string& about, const Map& evidence) {
    call.need(about != call.me().id() && mainRow(call, about).ifMap());
    Map row = evidence.copy();
    row.set("time", call.now);
    row.set("reason", TypedWords::start(call.text("messageReason"), longestReason));
    call.store.objects.save({"user", about}, {"_reports", call.me().id().string(), Json::write(row)});
}

const Command peopleCommands[] = {
    {"UserSearch", [](CommandCall& call) { search(call); }},
    {"AlliancesRecruitUserSearch", searchRecruits},
    {"UserReport", [](CommandCall& call) { report(call, std::string(call.text("otherUser")), {}); }},
    {"MessageReport",
     [](CommandCall& call) {
         StoredObjects::Name me{"user", call.me().id().string()};
         Value letter = call.store.objects.columns(me, "messages", call.text("messageId"));
         std::string sender = Convert::text(letter["sender"]).string();
         call.need(Convert::parseInteger(sender).value_or(0) > 0);  // else the game has written it
         report(call, sender, {{"message", letter["body"]}});
     }},
};
}  // namespace
