#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string_view>
#include <type_traits>

#include "engine/api/PelContainer.h"
#include "engine/api/PelCore.h"
#include "engine/api/PelJtag.h"

// The functions of the engine's C interface that a client can call at the debug server, parameter by
// parameter. The client writes requests and reads replies by this table, the server the other way round.
namespace remote {

// What a parameter is, and how it travels. The arguments of a request follow each other in the order of the
// parameters, and so do the outputs of a reply.
enum class Parameter : std::uint8_t {
    None,  // behind the last one

    //                  C type                the request carries           the reply carries
    Session,         // uint32_t              its session field
    Messages,        // PelJtagMessageFunc
    Progress,        // PelJtagProgressFunc   UINT32: 1, or 0 for null
    Value,           // uint32_t, int32_t     UINT32
    Result,          // uint32_t*, int32_t*                                 UINT32
    OptionalResult,  // the same, may be null                               UINT32
    ErrorStatus,     // the same              UINT32: 1, or 0 for null      UINT32, 0 for null
    Text,            // const char*           BYTES
    OptionalText,    // const char*           BYTES, none for null
    CoreRef,         // const PEL_CORE_REF*   UINT32 for each field
    SlaveRef,        // const PEL_SLAVE_REF*  UINT32 for each field
    CoreInfo,        // PEL_CORE_INFO*                                      UINT32 for each field
    TargetInfo,      // PelJtagTargetInfo*    UINT32 1024 for each text     BYTES for each text, UINT32
    MapIn,           // PEL_CSTR_HASH_MAP*    HASH_MAP
    MapOut,          // PEL_CSTR_HASH_MAP*                                  HASH_MAP
    MapInOut,        // PEL_CSTR_HASH_MAP*    HASH_MAP                      HASH_MAP
    ListOut,         // PEL_CSTR_VECTOR*                                    VECTOR

    // How long the arrays below are: see lengthOf().
    Size,        // uint32_t              nothing: each array has its own length
    Count,       // uint32_t              UINT32
    BitCount,    // uint32_t              UINT32
    Capacity,    // uint32_t              UINT32, 0 when its buffer is null
    CapacityU8,  // uint32_t              UINT8, otherwise the same
    Length,      // uint32_t*             as Capacity                   UINT32

    Texts,       // const char* const*    BYTES for each text
    Names,       // const char* const*    UINT32 number of texts, then as Texts
    Data,        // const void*           BYTES
    Buffer,      // void*                                               BYTES, the whole buffer
    WordsIn,     // const uint32_t*       UINT32_ARRAY
    WordsOut,    // uint32_t*                                           UINT32_ARRAY
    WordsInOut,  // uint32_t*             UINT32_ARRAY                  UINT32_ARRAY
    BitsIn,      // const uint8_t*        BYTES
    BitsOut,     // uint8_t*              UINT32 number of bytes        BYTES
    BitsInOut,   // uint8_t*              BYTES                         BYTES
    PatternsIn,  // const uint8_t*        BYTES, for 16 clocks
    DigitsOut,   // char*                 UINT32 that nobody reads      BYTES, 4 for each word and a 0
};

// The texts of a target's information stand one behind the other, all of one size.
inline constexpr std::uint32_t kInfoText = sizeof PelJtagTargetInfo::target_name;
inline constexpr std::size_t kInfoTexts = offsetof(PelJtagTargetInfo, target_flags) / kInfoText;

struct RemoteFunction {
    std::string_view name;
    std::array<Parameter, 12> parameters{};
};

namespace detail {
using enum Parameter;

inline constexpr RemoteFunction kRemoteFunctions[] = {
    {"PelJtag_session_getAPIVersion", {OptionalResult, Buffer, Capacity}},
    {"PelJtag_session_create", {Messages, Count, Texts, Result}},
    {"PelJtag_session_destroy", {Session}},
    {"PelJtag_session_sendMessage", {Session, Value, Text}},
    {"PelJtag_session_setPluginSearchPath", {Session, Text}},
    {"PelJtag_session_getPluginSearchPath", {Session, Buffer, CapacityU8}},
    {"PelJtag_session_refreshTargetList", {Session}},
    {"PelJtag_session_getTargetCount", {Session, Result}},
    {"PelJtag_session_getTargetXMLSizeByIndex", {Session, Value, Result}},
    {"PelJtag_session_getTargetByIndex",
     {Session, Value, Buffer, Capacity, Buffer, Capacity, Buffer, Capacity}},

    {"PelJtag_target_open", {Session, Text, Progress, Count, Texts, TargetInfo}},
    {"PelJtag_target_close", {Session}},
    {"PelJtag_target_isConnected", {Session, Result}},
    {"PelJtag_target_lock", {Session, Value, OptionalResult}},
    {"PelJtag_target_unlock", {Session}},
    {"PelJtag_target_getLockStatus", {Session, Result}},
    {"PelJtag_target_cleanLocks", {Session}},
    {"PelJtag_target_getInfo", {Session, TargetInfo}},
    {"PelJtag_target_sendCommand", {Session, Text, Data, Size, Buffer, Length, Progress}},
    {"PelJtag_target_setOption", {Session, Text, Text}},
    {"PelJtag_target_getOption", {Session, Text, Buffer, Length}},
    {"PelJtag_target_flush", {Session}},
    {"PelJtag_target_setPin", {Session, Value, Value}},
    {"PelJtag_target_getPin", {Session, Value, Result}},
    {"PelJtag_target_pulsePin", {Session, Value, Value}},
    {"PelJtag_target_waitTime", {Session, Value}},
    {"PelJtag_target_setWaitTimeAndRetries", {Session, Value, Value}},

    {"PelJtag_tap_autodetectChain", {Session, Value}},
    {"PelJtag_tap_interrogateChain", {Session, Value}},
    {"PelJtag_tap_getDeviceCount", {Session, Result}},
    {"PelJtag_tap_setDeviceCount", {Session, Value}},
    {"PelJtag_tap_getBypassCmd", {Session, Value, Buffer, Capacity}},
    {"PelJtag_tap_setBypassCmd", {Session, Value, Text}},
    {"PelJtag_tap_getIRLength", {Session, Value, Result}},
    {"PelJtag_tap_setIRLength", {Session, Value, Value}},
    {"PelJtag_tap_getDeviceIdcode", {Session, Value, Buffer, Capacity}},
    {"PelJtag_tap_setDeviceIdcode", {Session, Value, Text}},
    {"PelJtag_tap_navigate", {Session, Value, Value, Value}},
    {"PelJtag_tap_shiftChainIR",
     {Session, Value, Value, Progress, BitCount, BitsIn, BitsInOut, BitsIn, BitsIn}},
    {"PelJtag_tap_shiftChainDR",
     {Session, Value, Value, Progress, BitCount, BitsIn, BitsInOut, BitsIn, BitsIn}},
    {"PelJtag_tap_shiftDeviceIR",
     {Session, Value, Value, Value, Progress, BitCount, BitsIn, BitsInOut, BitsIn, BitsIn}},
    {"PelJtag_tap_shiftDeviceDR",
     {Session, Value, Value, Value, Progress, BitCount, BitsIn, BitsInOut, BitsIn, BitsIn}},

    {"PelJtag_file_isFileOutput", {Session, Result}},
    {"PelJtag_file_writeComment", {Session, Text}},
    {"PelJtag_file_writeHeader", {Session, Text}},
    {"PelJtag_file_scanEndState", {Session, Value, Value}},
    {"PelJtag_file_startOperation", {Session, Value}},

    {"PelJtag_db_addDeviceData", {Session, Text, Data, Size}},
    {"PelJtag_db_lookupDevice", {Session, Text, Buffer, Capacity, OptionalResult, Buffer, Capacity}},
    {"PelJtag_db_getDeviceNameForIdcode", {Session, Text, Buffer, Capacity}},
    {"PelJtag_db_getIRLengthForIdcode", {Session, Text, Result}},
    {"PelJtag_db_getBypassForIdcode", {Session, Text, Buffer, Capacity}},
    {"PelJtag_db_parseBSDL",
     {Session, Text, Data, Size, Buffer, Capacity, OptionalResult, Buffer, Capacity, Buffer, Capacity}},

    {"PelFpga_configureDevice", {Session, Value, Text, Value, Data, Size, OptionalResult, Progress}},
    {"PelFpga_isConfigSupported", {Session, Text, Result}},
    {"PelFpga_isSysMonSupported", {Session, Text, Result}},
    {"PelFpga_getUserChainCount", {Session, Text, Result}},
    {"PelFpga_isConfigured", {Session, Value, Result}},
    {"PelFpga_getUsercode", {Session, Value, Result}},
    {"PelFpga_getConfigReg", {Session, Value, BitsOut, BitCount, Buffer, Capacity}},
    {"PelFpga_getInstructionReg", {Session, Value, BitsOut, BitCount, Buffer, Capacity}},
    {"PelFpga_getConfigFrame", {Session, Value, Value, Value, Buffer, Capacity, Progress}},
    {"PelFpga_writeConfigFrame", {Session, Value, Value, Value, Data, Size, Progress}},
    {"PelFpga_getSysMonReg", {Session, Value, Value, Result}},
    {"PelFpga_setSysMonReg", {Session, Value, Value, Value}},
    {"PelFpga_runSysMonCommandSequence", {Session, Value, WordsIn, WordsInOut, WordsIn, Count}},

    {"PelCore_isCoresSupported", {Session, Text, Result}},
    {"PelCore_isCardmateDevice", {Session, Value, Result}},
    {"PelCore_getCoreCount", {Session, Value, Value, Result}},
    {"PelCore_getCoreStatus", {Session, CoreRef, CoreInfo, BitsOut, BitCount}},
    {"PelCore_runCoreCommand", {Session, CoreRef, Value, BitsIn, BitsOut, BitCount, Progress}},
    {"PelCore_runCoreCommandSequence", {Session, Text, BitsOut, BitCount, Progress}},

    {"PelKnob_isKnobCore", {Session, CoreRef, Result}},
    {"PelKnob_initCore", {Session, CoreRef}},
    {"PelKnob_terminateCore", {Session, CoreRef}},
    {"PelKnob_getCoreInfo", {Session, CoreRef, MapOut}},
    {"PelKnob_defineSignal", {Session, CoreRef, Text, Value, Value}},
    {"PelKnob_defineBus", {Session, CoreRef, Text, Value, WordsIn, Size}},
    {"PelKnob_undefineName", {Session, CoreRef, Text, Value}},
    {"PelKnob_writeValues", {Session, CoreRef, MapIn}},
    {"PelKnob_readValues", {Session, CoreRef, MapInOut}},
    {"PelKnob_getSignalSizes", {Session, CoreRef, Names, WordsOut, Count, Value}},
    {"PelKnob_setPortBits", {Session, CoreRef, BitsIn, BitsIn, BitCount, PatternsIn, BitsIn, BitCount}},
    {"PelKnob_getPortBits",
     {Session, CoreRef, BitsOut, BitsOut, BitsOut, BitCount, BitsOut, BitsOut, BitsOut, BitsOut, BitsOut,
      BitCount}},

    {"PelKbus_getSlaveCount", {Session, Value, Value, Result}},
    {"PelKbus_getSlaveHandles", {Session, Value, Value, WordsOut, Capacity}},
    {"PelKbus_getBusInfo", {Session, Value, Value, MapOut}},
    {"PelKbus_getBusErrorStatus", {Session, Value, Value, WordsOut, Capacity}},
    {"PelKbus_clearBusErrorStatus", {Session, Value, Value}},
    {"PelKbus_resetBus", {Session, Value, Value}},
    {"PelKbus_broadcastSingleWrite", {Session, Value, Value, Value, Value, ErrorStatus}},
    {"PelKbus_getSlaveInfo", {Session, SlaveRef, MapOut}},
    {"PelKbus_resetSlave", {Session, SlaveRef}},
    {"PelKbus_testSlaveInterface", {Session, SlaveRef, Result}},
    {"PelKbus_disableSlave", {Session, SlaveRef}},
    {"PelKbus_enableSlave", {Session, SlaveRef}},
    {"PelKbus_singleSlaveRead", {Session, SlaveRef, Value, Result, ErrorStatus}},
    {"PelKbus_singleSlaveWrite", {Session, SlaveRef, Value, Value, ErrorStatus}},
    {"PelKbus_singleSlaveReadModifyWrite", {Session, SlaveRef, Value, Value, Value, ErrorStatus}},
    {"PelKbus_singleSlaveWriteAndInspect", {Session, SlaveRef, Value, Value, Result, ErrorStatus}},
    {"PelKbus_burstSlaveRead", {Session, SlaveRef, Value, Value, WordsOut, Capacity, ErrorStatus}},
    {"PelKbus_burstSlaveWrite", {Session, SlaveRef, Value, Value, WordsIn, Size, ErrorStatus}},
    {"PelKbus_read", {Session, SlaveRef, Value, Count, DigitsOut}},
    {"PelKbus_write", {Session, SlaveRef, Value, Value, OptionalText}},
    {"PelKbus_initialize", {Session, SlaveRef}},
    {"PelKbus_terminate", {Session, SlaveRef}},
    {"PelKbus_getRegisters", {Session, SlaveRef, MapInOut}},
    {"PelKbus_setRegisters", {Session, SlaveRef, MapIn}},
    {"PelKbus_getParameters", {Session, SlaveRef, MapInOut}},
    {"PelKbus_setParameters", {Session, SlaveRef, MapIn}},
    {"PelKbus_getParameterChoices", {Session, SlaveRef, MapIn, ListOut}},
};

}  // namespace detail

using detail::kRemoteFunctions;

// The row of a function, null when clients can't call it.
constexpr const RemoteFunction* findRemoteFunction(std::string_view name) {
    for (const RemoteFunction& function : kRemoteFunctions) {
        if (function.name == name) return &function;
    }
    return nullptr;
}

constexpr bool isLength(Parameter parameter) {
    return parameter >= Parameter::Size && parameter <= Parameter::Length;
}

// Where the length of an array stands: the next length behind it, or else the last one before it.
constexpr std::size_t lengthOf(const RemoteFunction& function, std::size_t array) {
    for (std::size_t i = array + 1; i < function.parameters.size(); ++i) {
        if (isLength(function.parameters[i])) return i;
    }
    std::size_t i = array;
    while (i > 0 && !isLength(function.parameters[i])) --i;
    return i;
}

// Bytes of an array in memory, from the length that its function is given.
constexpr std::uint64_t bytesOf(Parameter array, std::uint32_t length) {
    const std::uint64_t wide = length;
    switch (array) {
        case Parameter::WordsIn:
        case Parameter::WordsOut:
        case Parameter::WordsInOut:
            return 4 * wide;
        case Parameter::BitsIn:
        case Parameter::BitsOut:
        case Parameter::BitsInOut:
            return (wide + 7) / 8;
        case Parameter::PatternsIn:
            return 16 * ((wide + 7) / 8);
        case Parameter::DigitsOut:
            return 4 * wide + 1;
        default:
            return wide;
    }
}

template <class Type, class... Types>
inline constexpr bool kIsOneOf = (std::is_same_v<Type, Types> || ...);

template <class Type>
constexpr bool canBe(Parameter parameter) {
    switch (parameter) {
        case Parameter::None:
            return false;
        case Parameter::Messages:
            return kIsOneOf<Type, PelJtagMessageFunc>;
        case Parameter::Progress:
            return kIsOneOf<Type, PelJtagProgressFunc>;
        case Parameter::Session:
        case Parameter::Value:
        case Parameter::Size:
        case Parameter::Count:
        case Parameter::BitCount:
        case Parameter::Capacity:
        case Parameter::CapacityU8:
            return kIsOneOf<Type, std::uint32_t, std::int32_t>;
        case Parameter::Result:
        case Parameter::OptionalResult:
        case Parameter::ErrorStatus:
        case Parameter::Length:
        case Parameter::WordsOut:
        case Parameter::WordsInOut:
            return kIsOneOf<Type, std::uint32_t*, std::int32_t*>;
        case Parameter::WordsIn:
            return kIsOneOf<Type, const std::uint32_t*>;
        case Parameter::Text:
        case Parameter::OptionalText:
            return kIsOneOf<Type, const char*>;
        case Parameter::Texts:
        case Parameter::Names:
            return kIsOneOf<Type, const char* const*>;
        case Parameter::CoreRef:
            return kIsOneOf<Type, const PEL_CORE_REF*>;
        case Parameter::SlaveRef:
            return kIsOneOf<Type, const PEL_SLAVE_REF*>;
        case Parameter::CoreInfo:
            return kIsOneOf<Type, PEL_CORE_INFO*>;
        case Parameter::TargetInfo:
            return kIsOneOf<Type, PelJtagTargetInfo*>;
        case Parameter::MapIn:
        case Parameter::MapOut:
        case Parameter::MapInOut:
            return kIsOneOf<Type, PEL_CSTR_HASH_MAP*>;
        case Parameter::ListOut:
            return kIsOneOf<Type, PEL_CSTR_VECTOR*>;
        case Parameter::Data:
        case Parameter::BitsIn:
        case Parameter::PatternsIn:
            return kIsOneOf<Type, const void*, const std::uint8_t*>;
        case Parameter::Buffer:
        case Parameter::DigitsOut:
        case Parameter::BitsOut:
        case Parameter::BitsInOut:
            return kIsOneOf<Type, void*, char*, std::uint8_t*>;
    }
    return false;
}

// Whether the row describes a C function with these parameters. Both ends let the compiler ask this for every
// function that they name:
//     static_assert(describes<std::uint32_t, std::uint32_t>(*findRemoteFunction("PelJtag_target_waitTime")));
template <class... Types>
constexpr bool describes(const RemoteFunction& function) {
    constexpr std::size_t kCount = sizeof...(Types);
    std::size_t i = 0;
    const bool fits = (canBe<Types>(function.parameters[i++]) && ...);
    return fits && (kCount == function.parameters.size() || function.parameters[kCount] == Parameter::None);
}

}  // namespace remote
