#include <gtest/gtest.h>

#include "engine/motion/curve.hpp"
#include "engine/motion/ease.hpp"
#include "engine/motion/kinds/path.hpp"
#include "tests/support/print.hpp"

TEST(Ease, EveryOneLeadsFromStartToEnd) {
    for (auto& [name, number] : EnumInfo::of<Ease>()->members()) {
        SCOPED_TRACE(std::string(name));
        Easing ease(static_cast<Ease>(number));
        EXPECT_NEAR(ease(0), 0, 1e-6);
        EXPECT_NEAR(ease(1), 1, 1e-6);
        if (name.starts_with("InOut")) {
            EXPECT_NEAR(ease(0.5), 0.5, 1e-6);
        }
        for (double t = 0; t < 1; t += 0.01) EXPECT_NEAR(ease(t + 0.001), ease(t), 0.05);  // nothing jumps
    }
    EXPECT_NEAR(Easing(Ease::OutBack)(0.5), 1.0877, 1e-4);
    EXPECT_GT(Easing(Ease::OutBack, 7)(0.5), 1.7);
    EXPECT_EQ(Easing(Ease::InCubic)(0.5), 0.125);
}

TEST(Curve, ReadsKeysAndWraps) {
    Curve curve = Curve::read(
        *Json::read(R"({"keys": [[0, 0], [1, 2], [2, 0]], "after": "Repeat", "before": "PingPong"})").ifMap());
    const std::pair<double, double> cases[] = {{0, 0}, {1, 2}, {0.5, 1.25}, {2, 0}, {3, 2}, {-1, 2}, {-0.5, 1.25}};
    for (auto [time, value] : cases) EXPECT_NEAR(curve.at(time), value, 1e-9) << time;
    EXPECT_EQ(Curve::read(curve.write()).write(), curve.write());
    EXPECT_EQ(Curve().at(3), 0);

    Curve steps = Curve({{0, 1, 0, HUGE_VAL}, {1, 5, 0, 0}});
    EXPECT_EQ(steps.at(0.99), 1);
    EXPECT_EQ(steps.at(1), 5);
    EXPECT_THROW(Curve::read(Value("bent")), GameError);
}

TEST(Path, IsTravelledAtEvenSpeed) {
    Path path = Path::straight({{10, 0}, {10, 30}});
    path.setOff({0, 0});
    EXPECT_EQ(path.length(), 40);
    EXPECT_NEAR(path.at(0.5).y, 10, 1e-4);

    Path bow = Path::through({{50, 50}, {100, 0}});
    bow.setOff({0, 0});
    for (float share = 0; share < 0.95f; share += 0.05f)
        EXPECT_NEAR(distance(bow.at(share), bow.at(share + 0.05f)), bow.length() * 0.05, 0.4) << share;
    Path nowhere = Path::straight({});
    nowhere.setOff({1, 2});
    EXPECT_EQ(nowhere.at(0.5), (Vec2{1, 2}));
}
