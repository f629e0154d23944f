#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <vector>

// Where backends with threads of their own leave what they bring. Each frame begins by delivering it, in the order it
// came, on the game's thread. A sender keeps the shared pointer: letters to a world that has ended are thrown away.
class Inbox {
public:
    static std::shared_ptr<Inbox> current();

    Inbox();
    ~Inbox();

    // From any thread. The call must own plain data only: values, references and events belong to the game's thread.
    void post(std::function<void()> call);

    // By the frame loop: runs what is there now.
    void deliver();

private:
    struct Letter;
    std::vector<std::function<void()>> takeAll();
    std::atomic<Letter*> _newest = nullptr;
};
