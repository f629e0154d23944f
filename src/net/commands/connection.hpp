#pragma once

#include "net/commands/server_command.hpp"

// What the connection to the server sends on its own account: for tables, live objects and texts, and to report faults.
namespace ServerBase {
inline const Command<> EmptyRequest("EmptyRequest");  // carries what waits for a request
inline const Command<> ChatKeyReset("ChatKeyReset", Way::InPassing);

// Asks for the tables that have changed: the hash of each that is here, by its name.
void TypesGetCachable(const Map& cacheMap, Callback callback = {});

// An error report, completed with what is known of the device and the screen.
void ErrorLog(std::string_view command, int32_t value, const Map& details = {}, Callback callback = {});

// Today's game never sends these.
inline const Command<> Null("Null");
inline const Command<Text> ClearCache("ClearCache", {"version"});
inline const Command<Text, int32_t> TypesRequest("TypesRequest", {"table", "typeId"}, Way::Batched);
inline const Command<Text, Text> FetchObject("FetchObject", {"id", "type"});
inline const Command<Text> TabulonBank("TabulonBank", {"bank"});
inline const Command<Text, Text> LocalizationTranslations("LocalizationTranslations", {"language", "hash"});
}  // namespace ServerBase

namespace Server {
inline const Command<> Heartbeat("Heartbeat", Way::InPassing);
}
