#include "base/log/log.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "net/wire/secrets.hpp"
#include "server/commands/command.hpp"
#include "server/commands/others.hpp"
#include "server/commands/profile.hpp"
#include "server/commands/social/invitations.hpp"
#include "server/store/secret.hpp"

// What every client asks for when it starts.
namespace {
// By this the chat finds out whether they have changed while nobody could tell his game.
void noteTables(CommandCall& call) {
    call.me().personal()->set("tables", call.definitions.digest());
}

// The tables that the client does not have as they are now.
void typesGetCachable(CommandCall& call) {
    for (auto& [type, sets] : call.definitions.rowSets()) {
        Map known;
        for (auto& [name, keys] : *sets.ifMap())
            if (!name.view().starts_with('_')) known.set(name, keys);
        call.instructions.add(Map{{"0", "ObjDef"}, {"object", type}, {"rowSets", known}});
    }
    call.instructions.add(Map{{"0", "DeviceObjDef"}, {"object", "user"}, {"rowSets", Map{{"users", List()}}}});

    Map hashes;
    for (const Definitions::Table& table : call.definitions.tables()) {
        if (table.secret()) continue;
        hashes.set(table.name, table.hash);
        if (call.text(table.name.string() + "_hash") != table.hash.view())
            call.instructions.add(Map{{"0", "TypeSet"}, {"table", table.name}, {"data", table.rows}});
    }
    call.reply.set("hashes", hashes);
    if (call.player()) noteTables(call);
}

void getMe(CommandCall& call) {
    call.whole.push_back({"user", call.me().id().string()});
    if (TabulonObject* club = call.world.club()) call.whole.push_back({"alliance", club->id().string()});
    if (call.definitions.setting("maintenance") == Value(1)) call.reply.set("maintenance", 1);
}

void resetChatKey(CommandCall& call) {
    call.me().personal()->set("chat_key", makeSecret());
    call.me().personal()->set("chat_key_time", call.now);
}

void chatKeyReset(CommandCall& call) {
    call.needHimHere();
    resetChatKey(call);
}

// Begins a visit. Whoever still plays on another device, or on another page, learns that it goes on here.
void logSession(CommandCall& call) {
    TabulonRowPtr sessions = call.me()["stats"]->getOrCreate("sessions");
    sessions->set("c", sessions->getInt("c") + 1);
    call.me().personal()->set("last_session", call.now);
    noteTables(call);          // which his game has asked for before anybody knew who plays
    translateGivenName(call);  // who began long ago has an English one
    call.store.accounts.visit(call.player(), call.session);
    resetChatKey(call);  // nor does the old one open anything when his connection comes back
    call.pushes.push_back({call.player(), "system", {{"cmd", "sessionExpired"}}});
}

void fetchObject(CommandCall& call) {
    std::string id(call.text("id"));
    if (call.text("type") == "alliance") return tellAboutClub(call, {"alliance", id});
    call.need(call.text("type") == "user");
    call.need(!tellAbout(call, id).empty());
}

// Sent for the sake of the post: it shows that the session holds, and its reply brings the time and all changed rows.
void keepInTouch(CommandCall& call) {
    call.need(call.player() > 0);  // a game whose account has just gone is still there
}

// What a client has written, fit for one line of the log.
std::string lineOf(std::string_view text) {
    std::string line = Secrets::hide(text.substr(0, 300));
    for (char& c : line)
        if (static_cast<unsigned char>(c) < ' ') c = ' ';
    return line;
}

void logRunParameters(CommandCall& call) {
    Log::message("a client was opened with: " + lineOf(call.text("runParameters")));
    rememberInvitation(call, call.text("runParameters"));
}

// Whoever watches the server while trying the game sees at once what went wrong there.
void errorLog(CommandCall& call) {
    std::string where(call.json("details")["stackTrace"].text());
    Log::warning("a client reports: " + lineOf(call.text("command")) +
                 (where.empty() ? "" : " in " + lineOf(Strings::replace(where, "\n", " < "))));
}

const Command startCommands[] = {
    {"TypesGetCachable", typesGetCachable},
    {"GetMe", getMe},
    {"ChatKeyReset", chatKeyReset},
    {"LogSession", logSession},
    {"FetchObject", fetchObject},
    {"ErrorLog", errorLog},
    {"LogRunParameters", logRunParameters},
    {"EmptyRequest", keepInTouch},
    {"Heartbeat", keepInTouch},
    {"Null", keepInTouch},
};
}  // namespace
