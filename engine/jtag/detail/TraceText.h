#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// How statuses, arguments and enumerations read in the trace log.
namespace PelRT {

const char* statusWord(std::uint32_t status);  // PEL_SUCCESS or PEL_FAILURE
const char* pointerWord(const void* pointer);  // whether there is one, not where
inline const char* textOrNull(const char* text) { return text ? text : "0 (NULL)"; }

// A "key=value" argument as it may be shown: the value of a password is hidden.
std::string withoutPassword(std::string_view argument);

// The names of the enumerators in engine/api/PelJtag.h. Other values are shown as unknown, with their number.
std::string tapStateName(std::uint32_t state);
std::string shiftModeName(std::uint32_t mode);
std::string pinName(std::uint32_t pin);
std::string scanAlgorithmName(std::uint32_t algorithm);
const char* lockStatusName(std::uint32_t status);
std::string messageTypeName(std::uint32_t type);

}  // namespace PelRT
