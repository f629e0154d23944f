#pragma once

#include "base/value/value.hpp"

namespace SocketManager {
// Says one thing to the chat server: "c" is the kind, the rest is the message. Lost while there is no connection.
void sendFrame(const Text& kind, Map message);

// Does what the chat server says.
void receiveFrame(const Text& kind, const Map& message);
}  // namespace SocketManager
