#pragma once

#include "engine/scene/object.hpp"

// Where the player was when he began something: the uppermost dialog, or else the screen. What is only ready later
// asks here whether he is still waiting for it.
class Whereabouts {
public:
    static Whereabouts now();

    bool left() const;  // what he was in has gone, or is on its way out

private:
    Ref<Object> _place;
};
