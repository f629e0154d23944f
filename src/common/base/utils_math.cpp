#include "common/base/utils_math.hpp"

#include <numbers>

#include "base/life/guard.hpp"

namespace {
constexpr float degree = std::numbers::pi_v<float> / 180;
}

Vec2 UtilsMath::PolarToCartesian(float radius, float polarAngle) {
    return Vec2{std::cos(polarAngle * degree), std::sin(polarAngle * degree)} * radius;
}

UtilsMath::Polar UtilsMath::CartesianToPolar(Vec2 point) {
    float angle = std::atan2(point.y, point.x) / degree;
    if (angle < 0) angle += 360;
    return {point.length(), angle < 360 ? angle : 0};
}

Vec2 UtilsMath::rotateVector2D(Vec2 vector, float degrees) {
    return Affine::turn(degrees * degree).apply(vector);
}

std::vector<Vec2> UtilsMath::calculateCardiodCurve(Vec2 startPosition, Vec2 endPosition, float degreeStep) {
    if (!(degreeStep > 0)) throw GameError("DegreeStep must be a positive value");
    Vec2 back = startPosition - endPosition;
    float turn = CartesianToPolar(back).angle;
    std::vector<Vec2> points{startPosition};
    for (int i = 1; static_cast<float>(i) * degreeStep <= 180; ++i) {
        float angle = static_cast<float>(i) * degreeStep;
        float radius = back.length() / 2 * (1 - std::cos(angle * degree));
        points.push_back(startPosition + PolarToCartesian(radius, angle + turn));
    }
    return points;
}
