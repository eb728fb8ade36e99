#pragma once

#include <optional>
#include <string_view>

// How the arguments of an open name a cable.
namespace PelPluginInterface {

inline constexpr std::string_view kAutoType = "auto";
inline constexpr std::string_view kFileType = "dorvel_file";
inline constexpr std::string_view kUsbType = "dorvel_vantorusb";
inline constexpr std::string_view kParallelType = "dorvel_parallel";

// From 0 on: "USB2" and "USB21" give 0, "LPT2" and "/dev/parport1" give 1. Nothing when there is no such
// port.
std::optional<int> usbPortIndex(std::string_view port);
std::optional<int> parallelPortIndex(std::string_view port);

// The cable library's name for the port: "LPT", "USB2", "USB" or "AUTO".
const char* portKind(std::string_view port);

// Whether this answer to the option "electronic_sn" is one: the null cable's word for none is "false".
bool isSerialNumber(std::string_view answer);

struct Frequency {
    int hertz;
    const char* warning;  // null unless it is the default in place of what was asked for
};
Frequency chooseFrequency(bool isUsb, std::string_view text);

}  // namespace PelPluginInterface
