#pragma once

#include <cstdint>

#include "platform/Export.h"

// Points, and rectangles and lines parallel to the axes. Their edges and ends belong to them.

template <class Coordinate>
struct DORVEL_API Util_Point {
    Coordinate x, y;

    // Whether the line from point 1 to point 2 has a point in common with the one from point 3 to point 4.
    // False, with a report, when one of them is a sloping line.
    static bool LineIntersect(int x1, int y1, int x2, int y2, int x3, int y3, int x4, int y4);
    static bool LineIntersect(const Util_Point& a1, const Util_Point& a2, const Util_Point& b1,
                              const Util_Point& b2) {
        return LineIntersect(a1.x, a1.y, a2.x, a2.y, b1.x, b1.y, b2.x, b2.y);
    }
};

// A rectangle.
template <class Coordinate>
struct Util_Extrema {
    Coordinate minX, maxX, minY, maxY;

    // Whether the rectangles have a point in common.
    bool overlap(const Util_Extrema& other) const {
        return minX <= other.maxX && other.minX <= maxX && minY <= other.maxY && other.minY <= maxY;
    }
};

using Util_Point16 = Util_Point<std::int16_t>;
using Util_Point32 = Util_Point<std::int32_t>;
using Util_Extrema16 = Util_Extrema<std::int16_t>;
using Util_Extrema32 = Util_Extrema<std::int32_t>;
