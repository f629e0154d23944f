/*
 * Pins down the arithmetic of transforms, rectangles and colours with small worked values.
 * Transforms are compared through the points they move, with a tolerance for rounding, while
 * rectangles must match exactly. Colours go from text to value and back, and through the packed
 * form.
 */
#include <gtest/gtest.h>

#include "base/geometry/colour.hpp"
#include "base/geometry/vec2.hpp"

TEST(Affine, combinesAndUndoes) {
    Affine parent = Affine::move({10, 20}) * Affine::turn(1.2f) * Affine::scale({2, -3});
    Affine child = Affine::move({-1, 4}) * Affine::turn(0.3f);
    Vec2 point{5, 6};
    EXPECT_LT(distance((parent * child).apply(point), parent.apply(child.apply(point))), 1e-4f);
    EXPECT_LT(distance(parent.inverse().apply(parent.apply(point)), point), 1e-4f);
    EXPECT_FALSE(Affine::scale({0, 1}).invertible());
    // The negative factor swaps left and right: x from 1 to 3 becomes -6 to -2, so the result
    // starts at -6 and its width stays positive.
    EXPECT_EQ(Affine::scale({-2, 3}).apply(Rect{1, 1, 2, 2}), (Rect{-6, 3, 4, 6}));
}

TEST(Rect, meetsAndJoins) {
    Rect a{0, 0, 10, 10}, b{5, 5, 10, 10}, far{20, 20, 1, 1};
    EXPECT_TRUE(a.contains({0, 9.9f}));
    EXPECT_FALSE(a.contains({10, 5}));
    EXPECT_EQ(a.common(b), (Rect{5, 5, 5, 5}));
    EXPECT_TRUE(a.common(far).empty());
    EXPECT_FALSE(a.overlaps(Rect{10, 0, 5, 5}));
    EXPECT_EQ(a.joined(far), (Rect{0, 0, 21, 21}));
    // An empty rectangle adds nothing, not even its corner at the origin.
    EXPECT_EQ(Rect{}.joined(b), b);
}

TEST(Colour, textsAndBytes) {
    const std::pair<const char*, const char*> cases[] = {{"#ff8000", "#FF8000"}, {"#FF800080", "#FF800080"},
                                                         {"#f80", "#FF8800"},    {"#f808", "#FF880088"},
                                                         {"Red", "#FF0000"},     {"#00000000", "#00000000"}};
    for (auto& [text, html] : cases) {
        auto colour = Colour::parse(text);
        ASSERT_TRUE(colour) << text;
        EXPECT_EQ(colour->html(), html);
        EXPECT_EQ(Colour::unpack(colour->packed()), *colour);
    }
    for (const char* broken : {"", "#", "#12", "#12345", "#gg0000", "ff8000", "nocolour"})
        EXPECT_FALSE(Colour::parse(broken)) << broken;
    // Parts are clamped to 0 to 1 and red takes the top byte: 2 gives ff, -1 gives 00, 0.5 gives
    // 80.
    EXPECT_EQ((Colour{2, -1, 0.5f, 1}).packed(), 0xff8000ffu);
}
