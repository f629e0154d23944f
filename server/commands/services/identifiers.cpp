#include "base/codec/bytes.hpp"
#include "base/value/json.hpp"
#include "server/commands/command.hpp"

// By which ids outside services know a player. They are kept in a row set that never leaves the server.
namespace {
void keepIdentifier(CommandCall& call, const char* kind, std::string_view id) {
    constexpr size_t longest = 500;
    call.need(id.size() <= longest);
    call.me()["_identifiers"]->getOrCreate(kind)->set("value", id);
}

// Not the social network's: they open the player's game or his account there, and this server has no use for them.
void savePlatformKeys(CommandCall& call) {
    Value keys = Json::read(Bytes::fromBase64(call.text("payload")).value_or(""));
    call.need(keys.ifMap());
    if (TabulonRowPtr kept = call.me()["_identifiers"]->get("fb_uid"))  // by an earlier server
        call.me()["_identifiers"]->delete_(kept.get());
    for (const char* kind : {"android_notif_token", "android_notif_id", "tamberlane_id"})
        if (keys[kind].ifText()) keepIdentifier(call, kind, keys[kind].text());
}

const Command identifierCommands[] = {
    {"InstallAttributionMap",
     [](CommandCall& call) { keepIdentifier(call, "attribution", call.text("attributionId")); }},
    {"LogAdvertisingId", [](CommandCall& call) { keepIdentifier(call, "advertising", call.text("adId")); }},
    {"LogVendorId", [](CommandCall& call) { keepIdentifier(call, "vendor", call.text("vendor_id")); }},
    {"PESaveKeys", savePlatformKeys},
};
}  // namespace
