#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/run/background.hpp"
#include "engine/run/inbox.hpp"

// The threads of phones and desktops. They take up work in the order given; what has not begun when they end is
// dropped.
class Threads : public Background {
public:
    Threads();
    ~Threads() override;
    void run(std::function<void()> work) override;

private:
    void takeWork();

    std::shared_ptr<Inbox> _inbox = Inbox::current();  // so that its last owner is never one of the threads
    std::mutex _mutex;
    std::condition_variable _changed;
    std::deque<std::function<void()>> _waiting;
    bool _ending = false;
    std::vector<std::thread> _threads;
};
