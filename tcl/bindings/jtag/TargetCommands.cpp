#include <algorithm>

#include "engine/api/PelJtag.h"
#include "tcl/bindings/jtag/detail/ArgumentVector.h"
#include "tcl/bindings/jtag/detail/Subcommands.h"
#include "tcl/bindings/jtag/runtime/Callbacks.h"

namespace bindings {
namespace {

// A list of the record's fields.
struct TargetInfoOut : Parameter {
    PelJtagTargetInfo info{};

    auto values() { return std::tuple(&info); }
    void give(Invocation& call) {
        for (const char* const text :
             {info.target_name, info.plugin_name, info.fw_ver, info.driver_ver, info.plugin_ver, info.vendor,
              info.frequency, info.port, info.full_name, info.target_uid, info.rawinfo}) {
            call.addResult(newTextIn(text, sizeof info.target_name));
        }
        call.addResult(newNumber(info.target_flags));
    }
};

// What goes to a plug-in's own command: bytes with their number, or a text, which has the length 0. The
// length that the script states is not needed.
struct CommandInput : Parameter {
    static constexpr int kWords = 2;
    static constexpr int kOptionalWords = 1;
    std::vector<std::uint8_t> bytes;
    const void* input = nullptr;
    std::uint32_t length = 0;

    void read(Invocation& call) {
        const int word = call.next();
        call.getUIntArg(call.next());
        if (call.hasOption("-textinput")) {
            input = call.getCStrArg(word);
            return;
        }
        bytes = call.bytesAndZero(word);
        length = static_cast<std::uint32_t>(bytes.size() - 1);
        if (length > 0) input = bytes.data();  // else it would pass for a text
    }
    auto values() const { return std::tuple(input, length); }
};

// A buffer of the size that the word says, and a length that the function changes to that of its answer.
struct AnswerBuffer : Parameter {
    static constexpr int kWords = 1;
    std::string buffer;
    std::uint32_t length = 0;

    void makeRoom(std::uint32_t size) {
        length = size;
        buffer.resize(size);
    }
    auto values() { return std::tuple(buffer.data(), &length); }
};

// As much of the answer as there was room for, and how much that is.
struct CommandAnswerOut : AnswerBuffer {
    static constexpr int kOptionalWords = 1;

    void read(Invocation& call) { makeRoom(call.count(call.next(), kMostBytes)); }
    void give(Invocation& call) {
        const std::string_view answer = std::string_view(buffer).substr(0, length);
        const auto size = static_cast<int>(answer.size());
        const auto* const bytes = reinterpret_cast<const unsigned char*>(answer.data());
        call.addResult(call.hasOption("-textoutput") ? newText(answer) : Tcl_NewByteArrayObj(bytes, size));
        call.addResult(Tcl_NewIntObj(size));
    }
};

// As much of the value as there was room for, and the length of all of it. Its zero byte always has room.
struct OptionValueOut : AnswerBuffer {
    void read(Invocation& call) { makeRoom(std::max(1u, call.count(call.next(), kMostBytes))); }
    void give(Invocation& call) {
        call.addResult(newTextIn(buffer.data(), buffer.size()));
        call.addResult(newNumber(length));
    }
};

// Never fails: the lock status says what came of it.
std::uint32_t lockTarget(std::uint32_t handle, std::uint32_t msWait, std::uint32_t* lockStatus) {
    if (PELJTAG_FAILED(PelJtag_target_lock(handle, msWait, lockStatus)) && *lockStatus == PELJTAG_NOTARGET) {
        // A failure at the debug server brings no status along. Its reason has been told already.
        const Silence silence;
        PelJtag_target_getLockStatus(handle, lockStatus);
    }
    return PELJTAG_SUCCESS;
}

constexpr Command kCommands[] = {
    {"::pelorin::peljtag_target open handle targetName progressCallBackFunc args...",
     call<PelJtag_target_open, Session, Text, Progress, ArgumentVector, TargetInfoOut>},
    {"::pelorin::peljtag_target close handle", call<PelJtag_target_close, Session>},
    {"::pelorin::peljtag_target is_connected handle", call<PelJtag_target_isConnected, Session, NumberOut>},
    {"::pelorin::peljtag_target lock handle msWait", call<lockTarget, Session, Number, NumberOut>},
    {"::pelorin::peljtag_target unlock handle", call<PelJtag_target_unlock, Session>},
    {"::pelorin::peljtag_target get_lock_status handle",
     call<PelJtag_target_getLockStatus, Session, NumberOut>},
    {"::pelorin::peljtag_target clean_locks handle", call<PelJtag_target_cleanLocks, Session>},
    {"::pelorin::peljtag_target flush handle", call<PelJtag_target_flush, Session>},
    {"::pelorin::peljtag_target set_pin handle pin value",
     call<PelJtag_target_setPin, Session, Number, Number>},
    {"::pelorin::peljtag_target get_pin handle pin", call<PelJtag_target_getPin, Session, Number, NumberOut>},
    {"::pelorin::peljtag_target pulse_pin handle pin count",
     call<PelJtag_target_pulsePin, Session, Number, Number>},
    {"::pelorin::peljtag_target wait_time handle us", call<PelJtag_target_waitTime, Session, Number>},
    {"::pelorin::peljtag_target set_wait_time_and_retries handle us retries",
     call<PelJtag_target_setWaitTimeAndRetries, Session, Number, Number>},
    {"::pelorin::peljtag_target send_command handle cmd inbuf inbuflen outbuflen progressFunc "
     "(optional: -textinput -textoutput)",
     call<PelJtag_target_sendCommand, Session, Text, CommandInput, CommandAnswerOut, Progress>},
    {"::pelorin::peljtag_target set_option handle key value",
     call<PelJtag_target_setOption, Session, Text, Text>},
    {"::pelorin::peljtag_target get_option handle key valueLen",
     call<PelJtag_target_getOption, Session, Text, OptionValueOut>},
    {"::pelorin::peljtag_target get_cable_info handle", call<PelJtag_target_getInfo, Session, TargetInfoOut>,
     "get_info"},
};

}  // namespace

std::span<const Procedure> targetSubcommands() { return kSubcommandsOf<kCommands>; }

}  // namespace bindings
