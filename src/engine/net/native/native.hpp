#pragma once

#include <memory>

#include "engine/net/http.hpp"
#include "engine/net/websocket.hpp"

// The backends of phones and desktops. Each has one thread of its own, which ends with it.
std::unique_ptr<Http> makeNativeHttp();
WebSocket::Maker makeNativeWebSockets();
