#pragma once

#include <cstdint>
#include <string_view>

// The kinds of users that hold a device, and the texts by which they know of each other.
namespace hostaccess {

// For the attributes of an open.
const char* ownerText(std::uint32_t attributes);

// The code for a download that this owner stands in the way of.
std::int32_t refusalBy(std::string_view ownerText);

}  // namespace hostaccess
