#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "platform/Export.h"
#include "platform/bytes/Letters.h"
#include "platform/settings/Truth.h"

// How the cable layer reads options and environment variables: letters count in either case.
namespace DorCommNS {

using platform::equalWithoutCase;

constexpr bool beginsWith(std::string_view text, std::string_view start) {
    return equalWithoutCase(text.substr(0, start.size()), start);
}
constexpr const char* orEmpty(const char* text) { return text ? text : ""; }

// The values of options that are on or off.
constexpr bool isTrue(const char* value) { return platform::meansTrue(orEmpty(value)); }
constexpr const char* textOf(bool isOn) { return isOn ? "true" : "false"; }

// The answer to an option that an object doesn't know.
inline constexpr char kNotSupported[] = "not_supported";

// The value of an environment variable; null or nothing when it isn't set.
DORVEL_API const char* setting(const char* name);
DORVEL_API std::optional<std::int32_t> numberSetting(const char* name);
// The value of a variable that has up to four hexadecimal digits.
DORVEL_API std::optional<std::uint16_t> wordSetting(const char* name);
inline bool settingIs(const char* name, std::string_view value) {
    return equalWithoutCase(orEmpty(setting(name)), value);
}

}  // namespace DorCommNS
