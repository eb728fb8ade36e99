/*
 * Decides whether two lines parallel to the axes touch by turning each into a flat rectangle and
 * asking overlap. Sloping lines are reported and count as not touching.
 */
#include "utilities/math/Util_Coord.h"

#include <algorithm>

#include "foundation/portability/messages/ut_assert.h"
#include "foundation/portability/text/Port_String.h"

template <class Coordinate>
bool Util_Point<Coordinate>::LineIntersect(int x1, int y1, int x2, int y2, int x3, int y3, int x4, int y4) {
    // A line whose ends coincide passes: it is a single point.
    const bool areParallelToAxes = (x1 == x2 || y1 == y2) && (x3 == x4 || y3 == y4);
    if (!areParallelToAxes) {
        const auto ends = Port::StringBase<char>::doFormat("(%d, %d  %d, %d) (%d, %d  %d, %d)", x1, y1, x2,
                                                           y2, x3, y3, x4, y4);
        ut_assert_failed(__FILE__, __LINE__, "LineIntersect - non-orthogonal lines", ends.c_str());
        return false;
    }
    // Such a line is a rectangle without width.
    const Util_Extrema32 a{std::min(x1, x2), std::max(x1, x2), std::min(y1, y2), std::max(y1, y2)};
    // The ends may come in either order, but overlap needs each minimum before its maximum.
    const Util_Extrema32 b{std::min(x3, x4), std::max(x3, x4), std::min(y3, y4), std::max(y3, y4)};
    return a.overlap(b);
}

// The body is visible in this file alone, so another coordinate type needs its own instantiation
// here.
template struct Util_Point<std::int16_t>;
template struct Util_Point<std::int32_t>;
