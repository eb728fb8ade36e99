/*
 * Checks the touching of lines and of rectangles against tables of cases, asking each case in more
 * than one order because order must not change the answer. A separate test makes sure that a
 * sloping line is both refused and reported.
 */
#include "utilities/math/Util_Coord.h"

#include <gtest/gtest.h>

namespace {

// Each case holds whichever of the two is asked, and however a line runs.
TEST(Lines, MeetInAnyPoint) {
    using Point = Util_Point32;
    // The fourth pair shares just the point (0, 10), which is enough. The last line is a mere
    // point on the other one.
    const struct {
        Point a1, a2, b1, b2;
        bool meet;
    } cases[] = {
        {{0, 0}, {0, 10}, {-5, 10}, {5, 10}, true},  {{0, 0}, {0, 10}, {1, 5}, {5, 5}, false},
        {{0, 0}, {0, 10}, {-5, 11}, {5, 11}, false}, {{0, 0}, {0, 10}, {0, 10}, {0, 20}, true},
        {{0, 0}, {0, 10}, {0, 2}, {0, 3}, true},     {{0, 0}, {0, 10}, {1, 2}, {1, 3}, false},
        {{0, 0}, {10, 0}, {11, 0}, {20, 0}, false},  {{0, 0}, {10, 0}, {5, 0}, {5, 0}, true},
    };
    for (const auto& [a1, a2, b1, b2, meet] : cases) {
        EXPECT_EQ(Point::LineIntersect(a1, a2, b1, b2), meet);
        EXPECT_EQ(Point::LineIntersect(b2, b1, a2, a1), meet);
        EXPECT_EQ(Util_Point16::LineIntersect(b1.x, b1.y, b2.x, b2.y, a1.x, a1.y, a2.x, a2.y), meet);
    }
}

TEST(Lines, MustNotSlope) {
    testing::internal::CaptureStderr();
    // These lines do cross, at (1, 1), so false can come from the slope alone.
    EXPECT_FALSE(Util_Point16::LineIntersect({0, 0}, {2, 2}, {0, 1}, {2, 1}));
    EXPECT_NE(
        testing::internal::GetCapturedStderr().find("non-orthogonal lines\": (0, 0  2, 2) (0, 1  2, 1)"),
        std::string::npos);
}

TEST(Rectangles, OverlapInAnyPoint) {
    // The order is minX, maxX, minY, maxY: {11, 20, 0, 10} misses by one in x.
    const Util_Extrema16 middle{0, 10, 0, 10};
    const struct {
        Util_Extrema16 other;
        bool overlap;
    } cases[] = {
        {{10, 20, 10, 20}, true}, {{11, 20, 0, 10}, false}, {{0, 10, -5, -1}, false},
        {{4, 6, 4, 6}, true},     {{-5, 15, 4, 6}, true},   {{-5, 0, 5, 20}, true},
    };
    for (const auto& [other, overlap] : cases) {
        EXPECT_EQ(middle.overlap(other), overlap);
        EXPECT_EQ(other.overlap(middle), overlap);
    }
}

}  // namespace
