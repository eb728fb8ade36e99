#pragma once

#include <cstdint>
#include <source_location>

#include "platform/Export.h"

// What went wrong in the netlist database; 0 is nothing. An operation that fails reports its code to the
// environment (RN_ENVIRONMENT::set_status) and answers null or false.
using RN_STATUS = std::uint32_t;

// Bits 8 to 15 are the class of a code.
enum : RN_STATUS {
    RN_CLASS_BITS = 0xFF00,
    RN_CLASS_NOTE = 0x100,      // not shown
    RN_CLASS_ARGUMENT = 0x200,  // an error message; the program goes on
    RN_CLASS_FATAL = 0x400,     // ends the process with 2, also after a handler
    RN_CLASS_CHECK = 0x800,     // so does this
    RN_CLASS_DATA = 0x1000,     // ends the process with 2 unless there is a handler
};

enum : RN_STATUS {
    RN_NO_STATUS = 0,

    RN_REDUNDANT = 256,
    RN_GRAFT_MISMATCH = 257,

    RN_NOT_A_MEMBER = 512,
    RN_BAD_DESIGN = 513,
    RN_BAD_BLOCK = 514,
    RN_BAD_PRIMITIVE = 515,
    RN_BAD_PARENT = 516,
    RN_BAD_OWNER = 517,
    RN_BAD_OWNER_INDEX = 518,
    RN_BAD_NETWORK = 519,
    RN_BAD_SIGNAL = 520,
    RN_BAD_PIN = 521,
    RN_BAD_CONNECTION = 522,
    RN_BAD_NAME = 523,
    RN_BAD_PROPERTY_TYPE = 524,

    RN_NEW_FAILED = 1024,
    RN_VERSION_MISMATCH = 1025,
    RN_BAD_FILE_TYPE = 1026,
    RN_TAG_OVERFLOW = 1029,
    RN_ENVIRONMENT_EXISTS = 1030,

    RN_LIBRARY_CHECK_FAILED = 2048,
    RN_DESIGN_CHECK_FAILED = 2049,
    RN_BLOCK_CHECK_FAILED = 2050,
    RN_NETWORK_CHECK_FAILED = 2051,
    RN_SIGNAL_CHECK_FAILED = 2052,
    RN_PRIMITIVE_CHECK_FAILED = 2053,
    RN_NONPRIMITIVE_CHECK_FAILED = 2054,

    RN_INVALID_DATA = 4099,
    RN_WRITE_FAILED = 4100,
};

namespace netlist {

// The word under which the netlist libraries issue their messages, and the code with which they end a
// process.
constexpr char kApplication[] = "DdmHelpers";
constexpr int kExitCode = 2;

// Hands a status to the environment, with the place that calls.
DORVEL_API void report(RN_STATUS code, std::source_location place = std::source_location::current());

// Reports the status unless the condition holds, and answers the condition.
inline bool expect(bool condition, RN_STATUS code,
                   std::source_location place = std::source_location::current()) {
    if (!condition) report(code, place);
    return condition;
}

// Ends the process as a fatal message does, where an error message has said why.
[[noreturn]] DORVEL_API void endProcess();

}  // namespace netlist
