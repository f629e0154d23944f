#include "engine/run/inbox.hpp"

#include <atomic>

#include "base/life/guard.hpp"
#include "base/life/world.hpp"

// A chain, the newest letter first. Senders only ever add to its end that everybody sees, so nobody waits for a lock.
struct Inbox::Letter {
    std::function<void()> call;
    std::unique_ptr<Letter> older;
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

Inbox::Inbox() = default;

Inbox::~Inbox() {
    takeAll();
}

void Inbox::post(std::function<void()> call) {
    auto* letter = new Letter{std::move(call), nullptr};
    Letter* newest = _newest.load();
    do {
        letter->older.release();
        letter->older.reset(newest);
    } while (!_newest.compare_exchange_weak(newest, letter));
}

std::vector<std::function<void()>> Inbox::takeAll() {
    std::vector<std::function<void()>> calls;
    for (std::unique_ptr<Letter> letter(_newest.exchange(nullptr)); letter; letter = std::move(letter->older))
        calls.push_back(std::move(letter->call));
    std::reverse(calls.begin(), calls.end());
    return calls;
}

void Inbox::deliver() {
    for (auto& call : takeAll()) guard("delivery", call);
}
