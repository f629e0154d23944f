/*
 * Places the group's members at even angles around its centre, in a single pass of arrange. The
 * values of Spread and StartPostion are the degrees themselves, except for Custom, where a field
 * gives the angle. The step between members follows from the spread and their number, and its sign
 * from the direction.
 */
#include "framework/lists/layout/radial_layout_group.hpp"

#include <cmath>

namespace {
using Spread = RadialLayoutGroup::Spread;
using Start = RadialLayoutGroup::StartPostion;
using Direction = RadialLayoutGroup::Direction;
const EnumNames<Spread> spreads("RadialLayoutGroup.Spread", {{"QuaterCircle", Spread::QuaterCircle},
                                                             {"SemiCircle", Spread::SemiCircle},
                                                             {"ThreeQuaterCirle", Spread::ThreeQuaterCirle},
                                                             {"FullCircle", Spread::FullCircle},
                                                             {"Custom", Spread::Custom}});
const EnumNames<Start> starts("RadialLayoutGroup.StartPostion", {{"Right", Start::Right},
                                                                 {"Top", Start::Top},
                                                                 {"Left", Start::Left},
                                                                 {"Bottom", Start::Bottom},
                                                                 {"Custom", Start::Custom}});
const EnumNames<Direction> directions("RadialLayoutGroup.Direction",
                                      {{"Clockwise", Direction::Clockwise},
                                       {"CounterClockswise", Direction::CounterClockswise}});
}  // namespace

const ClassInfo RadialLayoutGroup::info("RadialLayoutGroup", &LayoutGroup::info, makes<RadialLayoutGroup>(),
                                        {field("radius", &RadialLayoutGroup::radius),
                                         field("_objectSpread", &RadialLayoutGroup::_objectSpread),
                                         field("_maxSpreadAngle", &RadialLayoutGroup::_maxSpreadAngle),
                                         field("_startPostion", &RadialLayoutGroup::_startPostion),
                                         field("_customStartAngle", &RadialLayoutGroup::_customStartAngle),
                                         field("_placementDirection", &RadialLayoutGroup::_placementDirection)});

float RadialLayoutGroup::spreadAngle() const {
    // Custom has no degrees of its own: as an enumerator it counts on from FullCircle to 361, so
    // it must not reach the cast. In StartPostion it would likewise be 271.
    return _objectSpread == Spread::Custom ? _maxSpreadAngle : static_cast<float>(_objectSpread);
}
float RadialLayoutGroup::startAngle() const {
    return _startPostion == Start::Custom ? _customStartAngle : static_cast<float>(_startPostion);
}

void RadialLayoutGroup::arrange(Axis axis) {
    if (axis == Axis::Across) return;  // both at once
    std::vector<Object*> children = members();
    // A full circle has as many gaps as members, because the last gap leads back to the first; an
    // arc has one fewer. Four members stand 90 degrees apart on 360, but 30 apart on 90. Taking at
    // least 2 keeps the unsigned subtraction from wrapping when there are no members, and gives a
    // single one a step count of 1.
    size_t steps = spreadAngle() == 360 ? children.size() : std::max<size_t>(children.size(), 2) - 1;
    float step = spreadAngle() / static_cast<float>(std::max<size_t>(steps, 1));
    // Angles grow counterclockwise, with 0 at the right and 90 at the top, so clockwise needs a
    // negative step. Four members on a full circle from Top then stand at 90, 0, -90 and -180:
    // top, right, bottom, left.
    if (_placementDirection == Direction::Clockwise) step = -step;
    for (size_t i = 0; i < children.size(); ++i) {
        float angle = (startAngle() + step * static_cast<float>(i)) * 3.14159265f / 180;
        // With anchor and pivot both in the middle, the position below is the distance from the
        // group's centre to the member's centre.
        children[i]->setAnchor({0.5f, 0.5f});
        children[i]->setPivot({0.5f, 0.5f});
        // A radius of 1.5 puts the members 150 units from the centre.
        children[i]->setAnchoredPosition(Vec2{std::cos(angle), std::sin(angle)} * (radius * 100));
    }
}
