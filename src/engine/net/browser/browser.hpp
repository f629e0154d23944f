#pragma once

#include <memory>

#include "engine/net/http.hpp"
#include "engine/net/websocket.hpp"

// The backends of a browser. It decodes the pictures and sounds that come: those then read as pages that the build has
// packed, these as PageSound.
std::unique_ptr<Http> makeBrowserHttp();
WebSocket::Maker makeBrowserWebSockets();
