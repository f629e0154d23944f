// The end of an account: nothing stays that says who somebody was.
#include <algorithm>

#include "base/value/json.hpp"
#include "server/commands/clubs/club.hpp"
#include "server/commands/command.hpp"
#include "server/commands/letters/letters.hpp"
#include "server/commands/social/invitations.hpp"

namespace {
// Rows that bear a player's number: friends and blocks, invitations, who has left a club, who has reported whom.
bool isAboutPlayers(const Text& rowSet, const Value& keys) {
    constexpr std::string_view byOtherNames[] = {"invites", "_withdrawn"};
    return keys[0] == Value("userid") || std::ranges::count(byOtherNames, rowSet.view()) > 0;
}

void leaveTheirLists(CommandCall& call, const Text& id) {
    for (auto& [type, sets] : call.definitions.rowSets())
        for (auto& [rowSet, keys] : *sets.ifMap()) {
            if (!isAboutPlayers(rowSet, keys)) continue;
            for (const std::string& owner : call.store.objects.owners(type.view(), rowSet.view(), id.view())) {
                TabulonRowSet& rows = *call.world.object({type.string(), owner})[rowSet];
                if (TabulonRowPtr row = rows.get(id)) rows.delete_(row.get());
            }
        }
}

// What he has typed goes. A present stays, without the name of him who gave it.
void takeLettersBack(CommandCall& call, const Text& id) {
    std::string sentByHim = R"("sender":")" + id.string() + '"';
    for (const std::string& reader : call.store.objects.ownersWith("user", "messages", sentByHim)) {
        TabulonRowSet& letters = *call.world.user(reader)["messages"];
        for (TabulonRow& letter : &letters) {
            if (letter.getString("sender") != id) continue;
            if (letter.getInt("p2p") == 1) {
                letters.delete_(&letter);
                continue;
            }
            letter.set("sender", "0");
            letter.set("sender_name", "");
        }
    }
}

void leaveClubLogs(CommandCall& call, const Text& id) {
    for (const std::string& club : call.store.objects.ownersWith("alliance", "activity_log", '"' + id.string())) {
        TabulonRowSet& entries = *call.world.object({"alliance", club})["activity_log"];
        for (TabulonRow& entry : &entries) {
            Value names = Json::read(entry.getString("vars"));
            if (names["who"] == Value(id) || names["by"] == Value(id)) entries.delete_(&entry);
        }
    }
}

// The chat forgets by itself whose account has gone.
void deleteAccount(CommandCall& call) {
    call.needHimHere();
    Text id = call.me().id();
    std::optional<Club> club = Club::mine(call);
    if (club) club->leave(id);
    leavePrizesToHost(call);
    returnGifts(call);
    call.world.save();  // so that what follows finds it
    leaveTheirLists(call, id);
    if (club) club->forgetUnlessPlayedFor();  // he may have named it
    takeLettersBack(call, id);
    leaveClubLogs(call, id);
    call.world.save();
    call.store.objects.remove({"user", id.string()});
    call.store.objects.remove({"photo", id.string()});
    call.store.scores.forget("user", call.player());
    call.store.accounts.rename(call.player(), call.me().name(), "");
    call.store.accounts.removePlayer(call.player());
}
const Command deletion("DeleteAccount", deleteAccount);
}  // namespace
