#pragma once

#include "base/life/event.hpp"
#include "engine/scene/object.hpp"

class MonoModal;

// Where the player was when he began something: the uppermost dialog, or else the screen. What is only ready later
// asks here whether he is still waiting for it.
class Whereabouts {
public:
    static Whereabouts now();

    bool left() const;  // what he was in has gone, or is on its way out
    // At once, or when he has closed whatever he has opened since: for what he has not asked for.
    void whenBack(const Action& call) const;

private:
    Ref<Object> _place;
    std::vector<Ref<MonoModal>> _open;
};
