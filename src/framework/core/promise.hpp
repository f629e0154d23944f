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
    explicit operator bool() const;

private:
    struct Call;

public:
    // Does not hold it: for whoever must be able to call it off.
    class Handle {
    public:
        void drop() const;  // nobody waits any more

    private:
        friend class Promise;
        std::weak_ptr<Call> _call;
    };
    Handle handle() const;

private:
    std::shared_ptr<Call> _call;
};
