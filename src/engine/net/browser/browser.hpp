#pragma once

#include <memory>

#include "engine/net/http.hpp"
#include "engine/net/websocket.hpp"

// The backends of a browser. It decodes the pictures that come, which then read as pages that the build has packed.
std::unique_ptr<Http> makeBrowserHttp();
WebSocket::Maker makeBrowserWebSockets();
