#pragma once

#include <cstdint>

#include "platform/Export.h"
#include "remote/protocol/Packet.h"

// Calls a function at the debug server that the process is connected to. Its arguments and outputs follow in
// order, each as a tag and a value, and PEL_ARG_END stands last:
//
//     Pel_command(session, "PelJtag_tap_getIRLength", PEL_ARG_IN | PEL_ARG_UINT32, deviceIndex,
//                 PEL_ARG_OUT | PEL_ARG_UINT32, &length, PEL_ARG_END);
//
// A tag is a direction and a type. Behind an array, in any direction, stands its length as
// PEL_ARG_IN | PEL_ARG_UINT32; the server receives it by itself only where the array isn't sent. Numbers are
// given by value when they only go in, everything else by pointer. Write nullptr for no pointer, never 0.
//
// The answer is 0, the server's status when that is a failure, or 0x80000000 with a message that tells why.
// Outputs change on success only. There is room for 99 arguments; each text of an array counts as one.
//
// The functions of the engine's C interface are called more easily through RemoteCall.h.
inline constexpr std::uint32_t PEL_ARG_IN = 0x4000, PEL_ARG_OUT = 0x8000,
                               PEL_ARG_INOUT = PEL_ARG_IN | PEL_ARG_OUT;
inline constexpr std::uint32_t PEL_ARG_END = 0x0FFF;

// The types are those of remote::WireType, PEL_ARG_HASH_MAP and PEL_ARG_VECTOR with a PelContainerStream*,
// under these further names,
inline constexpr std::uint32_t PEL_ARG_UINT8_ARRAY = remote::PEL_ARG_BYTES;
inline constexpr std::uint32_t PEL_ARG_ULL64 = remote::PEL_ARG_UINT64;
inline constexpr std::uint32_t PEL_ARG_DOUBLE64 = remote::PEL_ARG_DOUBLE;
// and three that only go in:
inline constexpr std::uint32_t PEL_ARG_CSTR = 0x65;
inline constexpr std::uint32_t PEL_ARG_CSTR_ARRAY =
    0x66;  // as many texts as the PEL_ARG_UINT32 before it says
inline constexpr std::uint32_t PEL_ARG_PROGRESS =
    0xFE;  // a PelJtagProgressFunc: hears how the server gets on

DORVEL_API std::uint32_t Pel_command(std::uint32_t session, const char* function, ...);

// Hands a message to the function that the session was created with; without one, prints it.
DORVEL_API void Pel_clientMessage(std::uint32_t session, std::uint32_t type, const char* text);
