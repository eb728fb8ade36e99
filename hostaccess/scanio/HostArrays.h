#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "hostaccess/api/GxHost.h"
#include "hostaccess/common/Status.h"

// Reading and filling the strings and arrays of the host. An error code of the host is thrown as it is.
namespace hostaccess {

// None for a null handle or block. A negative count fails with HVSCANIO_BAD_ARGUMENT.
template <class Block>
auto elementsOf(Block* const* handle) {
    using Elements = std::span<std::remove_extent_t<decltype(Block::elements)>>;
    if (!handle || !*handle) return Elements();
    require((*handle)->count >= 0, HVSCANIO_BAD_ARGUMENT);
    return Elements(&(*handle)->elements[0], static_cast<std::size_t>((*handle)->count));
}

std::string textOf(GxHostString string);

// Makes the array one of so many zeros, or an empty one when it fails.
std::span<std::uint32_t> resizeToZeros(GxHostWordArray array, std::uint32_t count);

// Makes the array one of new strings with these texts, or an empty one when it fails.
void store(GxHostStringArray array, const std::vector<std::string>& texts);

}  // namespace hostaccess
