#pragma once

#include "base/life/event.hpp"
#include "base/value/value.hpp"
#include "engine/scene/object.hpp"

// The element that a value is shown on, with what an earlier value has left there.
struct TieInElement {
    Object& object;
    ScopedConnection& tap;

    // Throws GameError when it has no such component.
    template <class T>
    T& need() const {
        T* found = object.get<T>();
        return found ? *found : throw GameError("nothing on \"" + object.name().string() + "\" can show this");
    }
};

// The ways to show a value, in the order of TieInReceiver::ApplyTo. Most throw GameError when the value or the element
// does not fit.
struct TieInEffect {
    const char* name;
    void (*apply)(TieInElement element, const Value& value);
};
const TieInEffect* findTieInEffect(size_t place);
