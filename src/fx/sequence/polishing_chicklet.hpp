#pragma once

#include "engine/scene/object.hpp"
#include "fx/sequence/vector3.hpp"

// Lets an item of a scrolled list grow, turn or shift as it comes near a hot spot: books that swell in the middle of
// the shelf.
class PolishingChicklet : public Component {
    REGISTERED_CLASS
public:
    enum class HotSpot : uint8_t { TrayLeft, TrayMid };  // the lower left corner or the middle of the scroll view
    enum class ApplyTo : uint8_t { Scale, LocalRotation, LocalPosition };
    enum class Ease : uint8_t { Linear, Sqrt, Pow };
    enum class Axis : uint8_t { Horizontal, Vertical };

protected:
    void onStarted() override;
    void onFrame() override;

private:
    float offset() const;  // from the hot spot, eased: -1 … 1

    // Authored.
    HotSpot _hotSpot = HotSpot::TrayLeft;
    ApplyTo _applyTo = ApplyTo::Scale;
    Vector3 _vector3Min, _vector3Max;  // far away and at the hot spot; for turns: on the one side and on the other
    float _distanceThresold = 0;       // where "far away" begins, in units of the design
    Ease _ease = Ease::Pow;

    Axis _axis = Axis::Horizontal;
    Ref<Object> _host;
};
