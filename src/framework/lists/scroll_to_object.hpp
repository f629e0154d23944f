#pragma once

#include "engine/scene/component.hpp"

class ScrollView;

// Scrolls the list around its object until the object stands first, in the middle or last. Added for one scroll; it
// takes itself off when that ends.
class ScrollToObject : public Component {
    REGISTERED_CLASS
public:
    enum class PlacementType : uint8_t { First, Center, Last };

    // The action runs once, when the scroll has ended; without a list around the object it never does.
    static void start(Object& item, PlacementType placement, double seconds = 1, Action callback = {});
    void scrollToSelf(PlacementType placement, double seconds = 1, Action callback = {});
    void killScroll();  // stays where it is now

private:
    void scroll();
    void end();

    PlacementType _placementType = PlacementType::First;
    double _duration = 1;
    Action _callback;
    Ref<ScrollView> _scrollView;
};
