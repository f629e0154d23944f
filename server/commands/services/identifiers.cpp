#include "server/commands/command.hpp"

// By which ids outside services know a player. They are kept in a row set that never leaves the server.
namespace {
void keepIdentifier(CommandCall& call, const char* kind, std::string_view parameter) {
    constexpr size_t longest = 200;
    call.need(call.text(parameter).size() <= longest);
    call.me()["_identifiers"]->getOrCreate(kind)->set("value", call.text(parameter));
}

const Command identifierCommands[] = {
    {"InstallAttributionMap", [](CommandCall& call) { keepIdentifier(call, "attribution", "attributionId"); }},
    {"LogAdvertisingId", [](CommandCall& call) { keepIdentifier(call, "advertising", "adId"); }},
    {"LogVendorId", [](CommandCall& call) { keepIdentifier(call, "vendor", "vendor_id"); }},
};
}  // namespace
