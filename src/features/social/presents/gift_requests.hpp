#pragma once

#include <functional>
#include <vector>

#include "base/value/value.hpp"

// The presents that friends on the social network have sent and that wait there. Those older than a week are taken away
// in passing, and so is what has lost its sender.
namespace GiftRequests {
inline constexpr const char* GiftRequestType = R"({"type":"gift"})";  // what marks a request as a present

struct Gift {
    Text name, senderId, picture;
    Text requestId;
    bool marked = false;  // a friend may also have sent something else
};
void Get(std::function<void(const std::vector<Gift>&)> ready);
void Remove(const Text& requestId);
}  // namespace GiftRequests
