#include "server/commands/command.hpp"
#include "server/store/secret.hpp"

// What every client asks for when it starts.
namespace {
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
        hashes.set(table.name, table.hash);
        if (call.text(table.name.string() + "_hash") != table.hash.view())
            call.instructions.add(Map{{"0", "TypeSet"}, {"table", table.name}, {"data", table.rows}});
    }
    call.reply.set("hashes", hashes);
}

void getMe(CommandCall& call) {
    call.whole.push_back({"user", call.me().id().string()});
    if (TabulonObject* club = call.world.club()) call.whole.push_back({"alliance", club->id().string()});
}

void chatKeyReset(CommandCall& call) {
    call.me().personal()->set("chat_key", makeSecret());
    call.me().personal()->set("chat_key_time", call.now);
}

const Command typesGetCachableCommand("TypesGetCachable", typesGetCachable);
const Command getMeCommand("GetMe", getMe);
const Command chatKeyResetCommand("ChatKeyReset", chatKeyReset);
const Command quiet{"EmptyRequest", "Heartbeat", "Null", "LogRunParameters", "LogAdvertisingId", "LogVendorId"};
}  // namespace
