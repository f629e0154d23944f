// Friends and blocks. Each relation is a row on either side; a regular's side is not kept.
#include <algorithm>
#include <ranges>

#include "common/rules/feature_unlocks.hpp"
#include "common/rules/reply_codes.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/others.hpp"
#include "server/commands/settling.hpp"
#include "server/regulars/regulars.hpp"

namespace {
constexpr int otherIsFull = -5, playerIsFull = -6;

bool isRegular(User& user) {
    return user.getInt("regular") == 1;
}

Text stateWith(User& one, const char* rowSet, User& other) {
    TabulonRowPtr row = one[rowSet]->get(other.id());
    return row ? row->getString("state") : Text();
}

// An empty state takes the row away.
void setState(CommandCall& call, User& one, const char* rowSet, User& other, const Text& state) {
    if (isRegular(one)) return;
    if (state.empty()) {
        if (TabulonRowPtr row = one[rowSet]->get(other.id())) one[rowSet]->delete_(row.get());
        return;
    }
    TabulonRowPtr row = one[rowSet]->getOrCreate(other.id());
    row->set("state", state);
    row->set("time", call.now);
}

void relate(CommandCall& call, User& other, const Text& mine, const Text& his) {
    setState(call, call.me(), "friends", other, mine);
    setState(call, other, "friends", call.me(), his);
}

// What others ask of him doesn't count, or strangers could fill his list.
bool hasRoom(User& user) {
    int32_t taken = 0;
    for (TabulonRow& row : user["friends"]) taken += row.getString("state") != "Asked";
    return taken < Helpers::settingInt("max_friends", 0);
}

// Of somebody's club a list shows the name.
void introduceClub(CommandCall& call, int64_t id) {
    StoredObjects::Name club{"alliance", std::to_string(id)};
    if (TabulonObject* own = call.world.club(); id == 0 || (own && own->id() == club.id)) return;
    std::string row = call.store.objects.row(club, "alliances", "");
    if (!row.empty()) tellColumns(call, club, {"alliances", "", row}, {"name", "regular"});
}

// Sends what a list shows of somebody, and no more.
void introduce(CommandCall& call, const Text& id) {
    User& other = call.world.user(id);
    auto send = [&](const char* rowSet, const Text& key, const Map& columns) {
        Map meta{{"object", "user"}, {"object_id", id}, {"row_set", rowSet}, {"key", key}};
        call.instructions.add(Map{{"0", "update"}, {"meta", meta}, {"data", columns}});
    };
    if (!other.defaultRow()) return;
    Map shown{{"last_request", lastSeen(call, {"user", id.string()})}};
    for (const char* column : {"name", "level", "image", "alliance", "regular", "account_deleted"})
        if (const Value* value = other.defaultRow()->nativeData().find(column)) shown.set(column, *value);
    send("users", "", shown);
    introduceClub(call, shown["alliance"].integer());
    tellBan(call, {"user", id.string()});
    for (auto& [key, slot] : other["customization_slots"]->rows()) send("customization_slots", key, slot->nativeData());
}

User& needOther(CommandCall& call) {
    User& other = call.needPlayer("userId");
    call.need(&other != &call.me());
    introduce(call, other.id());
    return other;
}

User& needOtherIn(CommandCall& call, const char* rowSet, const char* state) {
    User& other = needOther(call);
    call.need(stateWith(call.me(), rowSet, other) == state, ReplyCode::settled);
    return other;
}

// Everybody knows the same ones on the practice network.
List friendsOnTheNetwork(CommandCall& call) {
    List ids;
    std::vector<std::string> accounts = call.store.accounts.platforms(call.player());
    if (std::ranges::count(accounts, "Facebook") == 0) return ids;
    for (TypeRow& row : TypeSelect::Select("practice_friends")) {
        introduce(call, row.idText());
        ids.add(row.id());
    }
    return ids;
}

// Whose account has gone leaves the lists of others too. The player sees nothing of who has blocked him, and that may
// be many.
void introduceOrForget(CommandCall& call, TabulonRowSet& relations) {
    for (TabulonRow& row : &relations) {
        Text id = row.getString("userid");
        if (call.store.objects.row({"user", id.string()}, "users", "").empty())
            relations.delete_(&row);
        else if (row.getString("state") != "Blockee")
            introduce(call, id);
    }
}

void syncFriends(CommandCall& call) {
    for (const char* rowSet : {"friends", "blocked"}) introduceOrForget(call, *call.me()[rowSet]);
    if (TabulonObject* club = call.world.club())
        for (TabulonRow& member : (*club)["members"])
            if (member.getString("userid") != call.me().id()) introduce(call, member.getString("userid"));
    call.reply.set("fb_friends", friendsOnTheNetwork(call));
}

void accept(CommandCall& call, User& other) {
    call.need(hasRoom(call.me()), playerIsFull);
    relate(call, other, "Friend", "Friend");
    call.tell(call.number("userId"), "FACC");
}

// Whoever has waited longest gives way, and may ask again: nobody has to answer everybody, but a list has an end.
void leaveRoomToAsk(CommandCall& call, User& other) {
    constexpr size_t mostWaiting = 100;
    std::vector<TabulonRowPtr> waiting = other["friends"]->toList();
    std::erase_if(waiting, [](auto& row) { return row->getString("state") != "Asked"; });
    if (waiting.size() < mostWaiting) return;
    TabulonRowPtr first = *std::ranges::min_element(waiting, {}, [](auto& row) { return row->getLong("time"); });
    User& asker = call.world.user(first->getString("userid"));
    setState(call, asker, "friends", other, "");
    setState(call, other, "friends", asker, "");
}

void ask(CommandCall& call) {
    User& other = needOther(call);
    call.need(stateWith(call.me(), "blocked", other).empty(), ReplyCode::settled);
    if (stateWith(call.me(), "friends", other) == "Asked") return accept(call, other);  // both want it
    call.need(stateWith(call.me(), "friends", other).empty(), ReplyCode::settled);
    call.need(hasRoom(call.me()), playerIsFull);
    call.need(hasRoom(other), otherIsFull);
    leaveRoomToAsk(call, other);
    relate(call, other, "Pending", "Asked");
}

void replyToRequest(CommandCall& call) {
    constexpr int yes = 1, no = 2;
    User& other = needOtherIn(call, "friends", "Asked");
    call.need(call.number("acceptValue") == yes || call.number("acceptValue") == no);
    call.number("acceptValue") == yes ? accept(call, other) : relate(call, other, "", "");
}

// Two who block each other are both "Blocked"; the block of one outlasts that of the other.
void block(CommandCall& call) {
    User& other = needOther(call);
    relate(call, other, "", "");
    setState(call, call.me(), "blocked", other, "Blocked");
    if (stateWith(other, "blocked", call.me()) != "Blocked") setState(call, other, "blocked", call.me(), "Blockee");
}

void unblock(CommandCall& call) {
    User& other = needOtherIn(call, "blocked", "Blocked");
    bool stillBlocked = stateWith(other, "blocked", call.me()) == "Blocked";
    setState(call, call.me(), "blocked", other, stillBlocked ? "Blockee" : "");
    if (!stillBlocked) setState(call, other, "blocked", call.me(), "");
}

const Command friendCommands[] = {
    {"FriendsListSync", syncFriends},
    {"FriendsListAsk", ask},
    {"FriendsListReply", replyToRequest},
    {"FriendsListCancelRequest",
     [](CommandCall& call) { relate(call, needOtherIn(call, "friends", "Pending"), "", ""); }},
    {"FriendsListUnfriend", [](CommandCall& call) { relate(call, needOtherIn(call, "friends", "Friend"), "", ""); }},
    {"FriendsListBlock2", block},
    {"FriendsListUnblock2", unblock},
};

void letRegularsAsk(CommandCall& call) {
    constexpr size_t howMany = 3;
    if (call.me().personal()->getBool("regulars_have_asked") ||
        !Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::MessagesId))
        return;
    call.me().personal()->set("regulars_have_asked", 1);
    std::vector<Regular> here = Regulars::present(call.now);
    std::ranges::sort(here, {}, [&](const Regular& regular) { return regular.chance(call.player(), "asks"); });
    bool told = false;
    for (const Regular& regular : here | std::views::take(howMany)) {
        if (!hasRoom(call.me())) return;
        User& other = call.world.user(std::to_string(regular.id()));
        if (!stateWith(call.me(), "friends", other).empty() || !stateWith(call.me(), "blocked", other).empty())
            continue;
        relate(call, other, "Asked", "");
        if (!std::exchange(told, true)) tellDeed(call, regular, "FREQ", call.now);  // for all of them
    }
}

const Settling regularsMakeFriends("friends", [](CommandCall& call, Elapsed) {
    constexpr int64_t thinkItOver = 60;
    letRegularsAsk(call);
    for (TabulonRow& row : call.me()["friends"]) {
        std::optional<Regular> regular = Regular::find(row.getLong("userid"));
        int64_t answers = row.getLong("time") + thinkItOver;
        if (!regular || row.getString("state") != "Pending" || call.now < answers) continue;
        row.set("state", "Friend");
        row.set("time", answers);
        tellDeed(call, *regular, "FACC", answers);
    }
});
}  // namespace
