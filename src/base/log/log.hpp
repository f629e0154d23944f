#pragma once

#include <string_view>

#include "base/life/event.hpp"

class World;

enum class LogKind { Error, Assertion, Warning, Message, Exception };

// The engine's log. It always writes; what the game wants to say only to developers goes through its own helpers.
namespace Log {
void write(LogKind kind, std::string_view text);
inline void error(std::string_view text) {
    write(LogKind::Error, text);
}
inline void warning(std::string_view text) {
    write(LogKind::Warning, text);
}
inline void message(std::string_view text) {
    write(LogKind::Message, text);
}
// "there is no table shop_items": an error, once for each thing, however often it is asked for.
void missing(std::string_view kind, std::string_view name);

// Raised for every line, after it was written. A handler's own lines do not raise it again.
Event<LogKind, std::string_view>& onLine();

// Tests: lines go only to the handlers.
void setQuiet(bool quiet);

// Lets a world write into the log of another one, which must live longer.
void share(World& from, World& to);
}  // namespace Log
