#pragma once

#include "base/log/log.hpp"
#include "base/value/value.hpp"

// Sends the client's errors to the game server: everything that the log calls an error, and what features report
// themselves. At most ten for each screen, never the same twice in a row, and nothing that the setting "ignored_errors"
// names. Each says where it happened, and the last lines of the log go with it.
namespace ErrorReporting {
void Initialize();  // once, by the start-up

void ErrorOccured(std::string_view condition, LogKind type = LogKind::Error, int32_t errorCode = -1,
                  std::string_view stackTrace = {}, const Map& data = {});
bool ShouldNotSendCommand(std::string_view condition);
List LogHistory();  // the oldest line first; at most ten
}  // namespace ErrorReporting
