/*
 * Puts statuses, pointers, arguments and enumerators into words for the trace log. Names come from
 * tables indexed by the value or from switches, and each lookup has an answer for values outside
 * its range, so odd numbers from a caller can be logged as well.
 */
#include "engine/jtag/detail/TraceText.h"

#include <algorithm>
#include <span>

#include "engine/api/PelJtag.h"
#include "foundation/portstd/Letters.h"

namespace PelRT {
namespace {

// The position is the value that tapStateName() looks up, so the order must stay that of the
// enumeration: 4 reads as PELJTAG_SHIFT_DR, 16 as PELJTAG_STATE_SIZE, and 17 is the first that
// becomes "unknown(17)".
constexpr const char* kTapStates[] = {
    "PELJTAG_TEST_LOGIC_RESET", "PELJTAG_RUN_TEST_IDLE",  "PELJTAG_SELECT_DR_SCAN", "PELJTAG_CAPTURE_DR",
    "PELJTAG_SHIFT_DR",         "PELJTAG_EXIT1_DR",       "PELJTAG_PAUSE_DR",       "PELJTAG_EXIT2_DR",
    "PELJTAG_UPDATE_DR",        "PELJTAG_SELECT_IR_SCAN", "PELJTAG_CAPTURE_IR",     "PELJTAG_SHIFT_IR",
    "PELJTAG_EXIT1_IR",         "PELJTAG_PAUSE_IR",       "PELJTAG_EXIT2_IR",       "PELJTAG_UPDATE_IR",
    "PELJTAG_STATE_SIZE"};
// The position is the value here and in the two tables below, so a new name in the middle would
// shift the ones after it.
constexpr const char* kPins[] = {"PELJTAG_TDI", "PELJTAG_TDO", "PELJTAG_TMS", "PELJTAG_TCK"};
constexpr const char* kAlgorithms[] = {"PELJTAG_SCAN_DEFAULT", "PELJTAG_SCAN_TLRSHIFT",
                                       "PELJTAG_SCAN_WALKING_ONES"};
constexpr const char* kLockStatuses[] = {"PELJTAG_NOTARGET", "PELJTAG_LOCKED_OTHER", "PELJTAG_LOCKED_ME",
                                         "PELJTAG_UNLOCKED"};

std::string unknown(std::uint32_t value) { return "unknown(" + std::to_string(value) + ')'; }

}  // namespace

const char* statusWord(std::uint32_t status) {
    return PELJTAG_FAILED(status) ? "PEL_FAILURE" : "PEL_SUCCESS";
}
// The same word stands for every address, so the traces of two runs don't differ by where memory
// happened to lie.
const char* pointerWord(const void* pointer) { return pointer ? "0xXXXXXXXX" : "NULL"; }

std::string withoutPassword(std::string_view argument) {
    constexpr std::string_view kSecret = "password";
    // Only the part before the first '=' is searched, so "note=password" is shown whole. Without
    // an '=' the key is the entire argument.
    const std::string_view key = argument.substr(0, argument.find('='));
    // Finds the word anywhere in the key and in any case: "ProxyPassword=a=b" becomes
    // "ProxyPassword=***". Only the key's letters are lowered, so kSecret must itself be in lower
    // case.
    const auto found = std::search(key.begin(), key.end(), kSecret.begin(), kSecret.end(),
                                   [](char a, char b) { return Port::lower(a) == b; });
    // A key as long as the argument means that no '=' and so no value is there to hide; a bare
    // "password" passes unchanged.
    return found == key.end() || key.size() == argument.size() ? std::string(argument)
                                                               : std::string(key) + "=***";
}

std::string tapStateName(std::uint32_t state) {
    return state < std::size(kTapStates) ? kTapStates[state] : unknown(state);
}

std::string shiftModeName(std::uint32_t mode) {
    // A switch doesn't depend on the enumerators being consecutive, as a table would.
    switch (mode) {
        case PELJTAG_SHIFT_READ:
            return "PELJTAG_SHIFT_READ";
        case PELJTAG_SHIFT_WRITE:
            return "PELJTAG_SHIFT_WRITE";
        case PELJTAG_SHIFT_READWRITE:
            return "PELJTAG_SHIFT_READWRITE";
        default:
            return unknown(mode);
    }
}

// Past the table the bare number is returned, such as "9", without the "unknown()" of
// tapStateName().
std::string pinName(std::uint32_t pin) { return pin < std::size(kPins) ? kPins[pin] : std::to_string(pin); }

std::string scanAlgorithmName(std::uint32_t algorithm) {
    return algorithm < std::size(kAlgorithms) ? kAlgorithms[algorithm] : std::to_string(algorithm);
}

const char* lockStatusName(std::uint32_t status) {
    // The result points to a literal, which outlives the call. A text with the number in it would
    // need a std::string, so an unlisted status loses its number here.
    return status < std::size(kLockStatuses) ? kLockStatuses[status] : "PELJTAG_UNKNOWN";
}

std::string messageTypeName(std::uint32_t type) {
    switch (type) {
        case PEL_MSG_ERROR:
            return "PEL_MSG_ERROR";
        case PEL_MSG_WARNING:
            return "PEL_MSG_WARNING";
        case PEL_MSG_STATUS:
            return "PEL_MSG_STATUS";
        case PEL_MSG_INFO:
            return "PEL_MSG_INFO";
        case PEL_MSG_NOISE:
            return "PEL_MSG_NOISE";
        default:
            // A type without a case of its own is shown as a debug message, with its number in
            // brackets.
            return "PEL_MSG_DEBUG(" + std::to_string(type) + ')';
    }
}

}  // namespace PelRT
