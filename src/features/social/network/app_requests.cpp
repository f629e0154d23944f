/*
 * Sends requests batch by batch: each answer starts the next send() with the remaining ids and the
 * running total. With 120 ids the batches are 50, 50 and 20; refusing the second ends with
 * onEnd(50), unless alwaysCount is set.
 */
#include "features/social/network/app_requests.hpp"

#include <algorithm>

#include "data/types/read_as.hpp"
#include "engine/services/people/social.hpp"

void AppRequests::send(std::vector<Text> who, std::function<void(int32_t sent)> onEnd, int32_t sent) const {
    constexpr std::ptrdiff_t atATime = 50;
    if (who.empty()) return onEnd(sent);
    auto rest = who.begin() + std::min(atATime, std::ssize(who));
    std::vector<Text> batch(who.begin(), rest);
    who.erase(who.begin(), rest);

    Map request{
        {"message", message}, {"title", title}, {"data", data}, {"to", ConvertType<std::vector<Text>>::write(batch)}};
    // The lambda copies this object, because the caller's may be a temporary that is gone before
    // the answer comes.
    SocialService::invite(request, [requests = *this, batch, who, onEnd, sent](const Value& answer) {
        if (answer["to"].none() && !requests.alwaysCount) return onEnd(sent);
        if (requests.onBatch) requests.onBatch(batch);
        requests.send(who, onEnd, sent + static_cast<int32_t>(batch.size()));
    });
}
