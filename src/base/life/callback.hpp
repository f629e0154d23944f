#pragma once

#include "base/life/event.hpp"

// Deferred calls hold what they need by value. These two say what should happen when that is not enough.

// Lapses with its owner.
template <class Call>
auto whileAlive(const Tracked* owner, Call call) {
    return [ref = Ref<const Tracked>(owner), call = std::move(call)](auto&&... args) mutable {
        if (ref) call(std::forward<decltype(args)>(args)...);
    };
}

// Runs at the first call only: for callers that may call twice what must be called once.
template <class Call>
auto once(Call call) {
    return [done = std::make_shared<bool>(false), call = std::move(call)](auto&&... args) mutable {
        if (std::exchange(*done, true)) return;
        if constexpr (requires { static_cast<bool>(call); })
            if (!call) return;
        call(std::forward<decltype(args)>(args)...);
    };
}
