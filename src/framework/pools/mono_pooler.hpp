#pragma once

#include "base/value/text.hpp"
#include "engine/scene/object.hpp"

// Keeps objects that come and go often, such as called balls, score pops and chat lines: by their template's path, the
// one that has waited longest is used first. What is parked survives screens; what is in use belongs to its screen.
class MonoPooler {
public:
    // An active object at the top of the scene; none, and a log line, when its template cannot be had at once.
    static Object* Get(const Text& prefabPath);
    // Parks the object. One that is not poolable, or is parked already, is left alone.
    static void Return(Object* object);
    // One more, parked, as soon as its template has been loaded.
    static void Create(const Text& prefabPath);
    static int PoolSize(const Text& prefabPath);

    // What is parked hangs here, asleep.
    static Object& PoolContainer();
};
