#pragma once

#include <optional>
#include <string_view>

// How the arguments of an open name a cable.
namespace PelPluginInterface {

inline constexpr std::string_view kAutoType = "auto";
inline constexpr std::string_view kFileType = "dorvel_file";
inline constexpr std::string_view kUsbType = "dorvel_vantorusb";
inline constexpr std::string_view kParallelType = "dorvel_parallel";

// A port as the cable library takes it.
struct CablePort {
    const char* kind;  // "USB2", "LPT", or "AUTO" for the first cable that is found
    int index;         // from 0 on
};
// "USB2" and "USB21" are the first port for USB cables, "LPT2" and "/dev/parport1" the second parallel one. A
// USB cable may also be at "AUTO". Nothing when the text names no such port.
std::optional<CablePort> usbPort(std::string_view text);
std::optional<CablePort> parallelPort(std::string_view text);

// Whether this answer to the option "electronic_sn" is one: the null cable's word for none is "false".
bool isSerialNumber(std::string_view answer);

struct Frequency {
    int hertz;
    const char* warning;  // null unless it is the default in place of what was asked for
};
Frequency chooseFrequency(bool isUsb, std::string_view text);

}  // namespace PelPluginInterface
