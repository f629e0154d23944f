#pragma once

#include "engine/motion/tween.hpp"
#include "engine/scene/component.hpp"

class Object;
class ScrollView;

// Scrolls the list around its object until the object stands first, in the middle or last. Added for one scroll; it
// takes itself off when that ends.
class ScrollToObject : public Component {
    REGISTERED_CLASS
public:
    enum class PlacementType : uint8_t { First, Center, Last };
    enum class Overshoot { Allowed, Clamped };

    // The callback runs once, when the scroll has ended; without a list around the object it never does.
    static ScrollToObject& start(Object& item, PlacementType placement, double seconds = 1, Action callback = {},
                                 Overshoot overshoot = Overshoot::Allowed);
    void scrollToSelf(PlacementType placement, double seconds, Action callback, Overshoot overshoot);
    void killScroll();  // where it is now
};
