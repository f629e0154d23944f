#pragma once

#include <vector>

#include "engine/services/outside.hpp"

// Asks friends on the social network for something. The network shows the player what he is about to send, to fifty
// friends at a time, and he may say no each time; the rest is not asked then.
struct AppRequests {
    Text message, data, title = {};
    bool alwaysCount = false;  // some devices say "cancelled" whatever the player did
    std::function<void(const std::vector<Text>& batch)> onBatch = {};

    void send(std::vector<Text> who, std::function<void(int32_t sent)> onEnd, int32_t sent = 0) const;
};
