#include "fx/tween/flight_paths.hpp"

#include "fx/tween/anchors.hpp"
#include "tests/framework/game_test.hpp"

class FlightPathsTest : public GameTest {
protected:
    // The point of the way that is furthest from the straight line, and the end.
    std::pair<Vec2, Vec2> fly(Vec2 from, Vec2 to) {
        Object& art = Object::make("art");
        art.setWorldPosition(from);
        ABAnimation::calculateTween(art, 2, from, to);
        Vec2 furthest = from;
        auto aside = [&](Vec2 point) {
            Vec2 way = (to - from).unit(), off = point - from;
            return std::abs(way.x * off.y - way.y * off.x);
        };
        for (int i = 0; i < 11; ++i) {
            frames();
            if (aside(art.worldPosition()) > aside(furthest)) furthest = art.worldPosition();
        }
        return {furthest, art.worldPosition()};
    }
};

TEST_F(FlightPathsTest, TheBowSuitsThePlaces) {
    auto [arch, besides] = fly({100, 100}, {500, 100});
    EXPECT_NEAR(arch.y, 250, 5) << "above";
    EXPECT_EQ(besides, (Vec2{500, 100}));

    auto [bow, above] = fly({500, 100}, {505, 500});
    EXPECT_NEAR(bow.x, 350, 6) << "to the left";
    EXPECT_EQ(above, (Vec2{505, 500}));

    auto [loop, here] = fly({100, 100}, {109.9f, 100});
    EXPECT_GT(loop.y, 160) << "up and over";
    auto [low, next] = fly({100, 100}, {110, 100});
    EXPECT_LT(low.y, 110) << "ten units are a way already";

    auto [diagonal, end] = fly({100, 100}, {500, 500});
    EXPECT_GT(diagonal.x, diagonal.y) << "across first";
    EXPECT_EQ(end, (Vec2{500, 500}));
}

TEST_F(FlightPathsTest, AThrowBetweenLevelEndsLands) {
    Object& art = Object::make("art");
    art.setWorldPosition({100, 300});
    ABAnimation::bezierTweenTransformParabola(art, 1, {500, 300}, 0.5f, ABAnimation::Mirroring::Allowed);
    seconds(0.5);
    EXPECT_GT(art.worldPosition().y, 400);
    seconds(0.7);
    EXPECT_EQ(art.worldPosition(), (Vec2{500, 300}));
}

TEST_F(FlightPathsTest, AnchorsAreForgottenWithTheirObjects) {
    using namespace ABAnimation;
    Object& ball = Object::make("ball");
    PRegister("callABall", &ball);
    EXPECT_EQ(PGetOrCreate("callABall", ball), &ball);
    ball.destroy();
    EXPECT_FALSE(PExists("callABall"));
    EXPECT_NE(PGetOrCreate("callABall", Object::make("other")), nullptr);
    PDestroy("callABall");
    EXPECT_EQ(PGet("callABall"), nullptr);
}
