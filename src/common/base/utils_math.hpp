#pragma once

#include <vector>

#include "base/geometry/vec2.hpp"

// Small formulas for ranges, angles and paths. Angles are in degrees, from the x axis towards the y axis.
namespace UtilsMath {
// Both ends included.
template <class Number>
constexpr bool Between(Number target, Number lowerBound, Number upperBound) {
    return lowerBound <= target && target <= upperBound;
}

// From one range to another, also for what lies outside.
constexpr float Map(float value, float fromMin, float fromMax, float toMin, float toMax) {
    return (value - fromMin) / (fromMax - fromMin) * (toMax - toMin) + toMin;
}
constexpr Vec2 MapVec2(Vec2 vec, Vec2 fromMin, Vec2 fromMax, Vec2 toMin, Vec2 toMax) {
    return {Map(vec.x, fromMin.x, fromMax.x, toMin.x, toMax.x), Map(vec.y, fromMin.y, fromMax.y, toMin.y, toMax.y)};
}

Vec2 PolarToCartesian(float radius, float polarAngle);
struct Polar {
    float radius, angle;  // from 0 to just below 360
};
Polar CartesianToPolar(Vec2 point);
Vec2 rotateVector2D(Vec2 vector, float degrees);

// Half a heart: a curve from one point to another that leaves the first the wrong way round. A point for each so many
// degrees of 180; throws GameError when the step is not positive.
std::vector<Vec2> calculateCardiodCurve(Vec2 startPosition, Vec2 endPosition, float degreeStep);
}  // namespace UtilsMath
