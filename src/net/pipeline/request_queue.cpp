#include "net/pipeline/request_queue.hpp"

#include <algorithm>

#include "common/game/deferred.hpp"
#include "common/settings/config.hpp"
#include "net/pipeline/batch_request.hpp"

namespace {
constexpr size_t mostTogether = 200;  // after hours without a connection; the server carries out 500 of a post
PerWorld<RequestQueue> queue;
}  // namespace

RequestQueue& RequestQueue::current() {
    return *queue;
}

void RequestQueue::add(std::shared_ptr<ServerRequest> request) {
    _waiting.push_back(std::move(request));
    if (Config::BatchServerRequests())
        Game::WaitOneFrame([] { current().runNext(); });  // by then all of this frame's are here
    else
        runNext();
}

void RequestQueue::runNext() {
    if (_busy || _stopped || _waiting.empty()) return;
    _busy = true;

    std::vector<std::shared_ptr<ServerRequest>> together;
    auto fits = [&](const auto& next) {
        return std::ranges::all_of(together, [&](const auto& each) { return next->mayTravelWith(*each); });
    };
    do {
        together.push_back(std::move(_waiting.front()));
        _waiting.pop_front();
    } while (Config::BatchServerRequests() && !_waiting.empty() && together.size() < mostTogether &&
             fits(_waiting.front()));

    bool inPassing = std::ranges::all_of(together, &ServerRequest::inPassing);
    if (together.size() > 1)
        std::make_shared<BatchServerRequest>(std::move(together))->run();
    else
        together.front()->run();
    if (inPassing) release();
}

void RequestQueue::release() {
    _busy = false;
    runNext();
}

void RequestQueue::stop() {
    _stopped = true;
}

void RequestQueue::goOn() {
    _stopped = false;
    runNext();
}
