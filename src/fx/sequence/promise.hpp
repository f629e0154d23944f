#pragma once

#include <memory>

#include "base/life/event.hpp"

// A call that somebody waits for, such as the rest of a dialog behind an animation. It comes exactly once: when it is
// made, or in the frame after the last of its holders has gone without making it. So whatever is destroyed in the
// middle of a motion, nobody waits for ever.
class Promise {
public:
    Promise(Action call = {});

    void operator()() const;  // the first time only
    void drop() const;        // nobody waits any more
    explicit operator bool() const;

private:
    struct Call;
    std::shared_ptr<Call> _call;
};
