#include "engine/run/inbox.hpp"

#include <mutex>
#include <vector>

#include "base/life/guard.hpp"
#include "base/life/world.hpp"

struct Inbox::Queue {
    std::mutex mutex;
    std::vector<std::function<void()>> letters;
};

namespace {
struct Holder {
    std::shared_ptr<Inbox> inbox = std::make_shared<Inbox>();
};
PerWorld<Holder> holder;
}  // namespace

std::shared_ptr<Inbox> Inbox::current() {
    return holder->inbox;
}

Inbox::Inbox() : _queue(std::make_unique<Queue>()) {}
Inbox::~Inbox() = default;

void Inbox::post(std::function<void()> call) {
    std::lock_guard lock(_queue->mutex);
    _queue->letters.push_back(std::move(call));
}

void Inbox::deliver() {
    std::vector<std::function<void()>> letters;
    {
        std::lock_guard lock(_queue->mutex);
        letters.swap(_queue->letters);
    }
    for (auto& letter : letters) guard("delivery", letter);
}
