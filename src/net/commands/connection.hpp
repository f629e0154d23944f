#pragma once

#include "net/pipeline/server_command.hpp"

// What the connection to the server sends on its own account.
namespace ServerBase {
inline const Command<> EmptyRequest("EmptyRequest");  // carries what waits for a request
inline const Command<> ChatKeyReset("ChatKeyReset");

// Asks for the tables that have changed: the hash of each that is here, by its name.
void TypesGetCachable(const Map& cacheMap, Callback callback = {});

// An error report, completed with what is known of the device and the screen.
void ErrorLog(std::string_view command, int32_t value, const Map& details = {}, Callback callback = {});
}  // namespace ServerBase

namespace Server {
inline const Command<> Heartbeat("Heartbeat");
}
