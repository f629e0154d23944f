#pragma once

#include <deque>

#include "engine/net/websocket.hpp"
#include "net/realtime/socket_manager.hpp"

// What the realtime connection knows.
struct SocketState {
    std::string address;                // empty before the start
    std::shared_ptr<WebSocket> socket;  // none between two attempts
    std::weak_ptr<WebSocket> waitsForKey;
    SocketManager::ConnectionStateType connection = SocketManager::ConnectionStateType::NotConnected;
    int64_t heard = 0;       // frames, over all connections
    int32_t restsSince = 0;  // by the server's clock
    std::vector<SocketManager::ChatRoomPtr> rooms;
    struct Waiting {
        int32_t roomType;
        std::function<void(SocketManager::ChatRoom&)> act;
    };
    std::vector<Waiting> waiting;  // until the player is back in such a room

    int32_t msgSeq = 0;
    std::unordered_map<int32_t, SocketManager::Delivered> sendCallbacks;
    std::deque<SocketManager::P2PMessage> history;

    // For whom the connection was made. When any of it changes, it is made anew.
    Text meId, name;
    int32_t allianceId = 0;
    ScopedConnection onMyRow, onGetMe, onLanguage, onPause;

    static SocketState& current();
    SocketManager::ChatRoomPtr room(std::string_view fullName) const;
};
