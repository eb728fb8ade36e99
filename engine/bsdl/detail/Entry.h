#pragma once

#include <utility>

#include "cable/support/exception/TamborException.h"

// The entry of a list, or DorCommNS::OutOfRangeException for an index that it doesn't have.
template <class List>
auto& entry(List& list, int index) {
    if (index < 0 || std::cmp_greater_equal(index, list.size())) {
        throw DorCommNS::OutOfRangeException(PORT_ORIGIN("Pel"));
    }
    return list[index];
}
