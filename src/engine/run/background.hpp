#pragma once

#include <functional>
#include <memory>

// Other threads, for what would hold up a frame: reading pages of pictures, for one. Whoever gives them work looks in
// later frames whether it is done. Without them, as in browsers and in tests, things are done when they are needed.
class Background {
public:
    // None when the platform has brought none.
    static Background* current();
    static void use(std::unique_ptr<Background> background);
    virtual ~Background() = default;

    // The work may read files and write into the log, and touches nothing else but what it owns.
    virtual void run(std::function<void()> work) = 0;
};
