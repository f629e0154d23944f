#pragma once

#include "engine/layout/groups.hpp"

// Places its children on a circle or an arc.
class RadialLayoutGroup : public LayoutGroup {
    REGISTERED_CLASS
public:
    // Degrees. On a full circle the last child stands beside the first, on an arc at its end.
    enum class Spread : int { QuaterCircle = 90, SemiCircle = 180, ThreeQuaterCirle = 270, FullCircle = 360, Custom };
    enum class StartPostion : int { Right = 0, Top = 90, Left = 180, Bottom = 270, Custom };
    enum class Direction : uint8_t { Clockwise, CounterClockswise };

protected:
    LayoutWish measure(Axis) override { return {}; }
    void arrange(Axis axis) override;

private:
    float spreadAngle() const;
    float startAngle() const;

    float radius = 1;  // hundreds of units
    Spread _objectSpread = Spread::FullCircle;
    float _maxSpreadAngle = 360;  // of a custom spread
    StartPostion _startPostion = StartPostion::Right;
    float _customStartAngle = 0;
    Direction _placementDirection = Direction::Clockwise;
};
