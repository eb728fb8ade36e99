/*
 * Exports the C functions that work on a scan chain and its devices. Each one hands its work to
 * exported() as a lambda, whose ExportedCall traces the arguments, refuses null pointers and finds
 * the Target behind the handle. Functions that change the chain or move bits take call.target(),
 * while those that only read what is known take call.targetToAsk(). The four shift functions build
 * one Shift value and share the template shift(), which differs between them only in the Target
 * method and an optional device index.
 */
#include "engine/api/PelJtag.h"

#include <cstring>

#include "engine/jtag/IDCode.h"
#include "engine/jtag/detail/ExportedCall.h"
#include "engine/jtag/detail/TraceText.h"

using namespace PelRT;

namespace {

// Shifts through one kind of register; `device` is the device index or nothing.
template <class... Device>
std::uint32_t shift(const char* function, std::uint32_t handle, const Shift& what,
                    std::uint32_t (Target::*registers)(const Shift&, Device...), Device... device) {
    return exported(function, handle, [&](ExportedCall& call) {
        if (Logger::logger.shouldPrintLog(3)) {
            // The fold starts from an empty string, so a chain shift adds nothing to the trace,
            // while device 1 adds ", deviceIndex=1". The level check above spares every shift from
            // building these texts when nobody reads them.
            call.arguments(", bitCount=%u%s", what.bitCount,
                           (std::string() + ... + (", deviceIndex=" + std::to_string(device))).c_str());
            Logger::logger.printLog(3, "%s() shiftMode=%s\n", function, shiftModeName(what.mode).c_str());
            Logger::logger.printLog(3, "%s() exitState=%s\n", function, tapStateName(what.exitState).c_str());
        }
        // The target is fetched before the bit count is looked at, so that a shift of zero bits
        // without an open target still fails under its own name.
        Target& target = call.target();
        // Without bits only the exit state matters. A shift of 0 bits with exit state 6 becomes
        // navigate(6, 0, 0), and its buffers may be null because the checks below are never
        // reached. The device index plays no part then. The call nests a second exported() on the
        // same handle and thread, so exported() has to allow that.
        if (what.bitCount == 0) {
            Logger::logger.printLog(1, "Warning: bitCount = 0, using PelJtag_tap_navigate() instead.\n");
            return PelJtag_tap_navigate(handle, what.exitState, 0, 0);
        }
        // The mode is a set of bits: reading and writing at once needs both buffers, and a buffer
        // that the mode does not use may be null. A mode with neither bit passes both checks and
        // is left to Target to judge.
        if (what.mode & PELJTAG_SHIFT_WRITE) call.require(what.tdi, "tdiBuf");
        if (what.mode & PELJTAG_SHIFT_READ) call.require(what.tdo, "tdoBuf");
        return (target.*registers)(what, device...);
    });
}

}  // namespace

std::uint32_t PelJtag_tap_autodetectChain(std::uint32_t handle, std::uint32_t algorithm) {
    return exported("PelJtag_tap_autodetectChain", handle, [&](ExportedCall& call) {
        // The algorithm is written to the trace by name and is not handed on to autodetect().
        call.arguments(", algorithm=%s", scanAlgorithmName(algorithm).c_str());
        return call.target().autodetect();
    });
}

std::uint32_t PelJtag_tap_interrogateChain(std::uint32_t handle, std::uint32_t algorithm) {
    return exported("PelJtag_tap_interrogateChain", handle, [&](ExportedCall& call) {
        call.arguments(", algorithm=%s", scanAlgorithmName(algorithm).c_str());
        return call.target().interrogate();
    });
}

std::uint32_t PelJtag_tap_getDeviceCount(std::uint32_t handle, std::uint32_t* count) {
    return exported("PelJtag_tap_getDeviceCount", handle, [&](ExportedCall& call) {
        call.arguments();
        call.require(count, "count");
        const std::uint32_t status = call.targetToAsk().getDeviceCount(count);
        // The caller's count is read back only after success, since a failed call need not have
        // set it.
        if (!PELJTAG_FAILED(status)) call.returning("count=%u", *count);
        return status;
    });
}

std::uint32_t PelJtag_tap_setDeviceCount(std::uint32_t handle, std::uint32_t count) {
    return exported("PelJtag_tap_setDeviceCount", handle, [&](ExportedCall& call) {
        call.arguments(", count=%u", count);
        return call.target().setDeviceCount(count);
    });
}

std::uint32_t PelJtag_tap_getBypassCmd(std::uint32_t handle, std::uint32_t deviceIndex, char* cmd_bypass,
                                       std::uint32_t bypassbufLen) {
    return exported("PelJtag_tap_getBypassCmd", handle, [&](ExportedCall& call) {
        call.arguments(", deviceIndex=%u, bypassbufLen=%u", deviceIndex, bypassbufLen);
        call.require(cmd_bypass, "cmd_bypass");
        std::string bypass;
        const std::uint32_t status = call.targetToAsk().getBypassCmd(deviceIndex, bypass);
        // The copy happens even when the status is a failure, so the caller's field then receives
        // whatever the local string holds, and not leftovers. A field that is exactly filled gets
        // no terminator: "111111" copied into 4 characters gives "1111", whereas 9 characters
        // leave room for the end of the string.
        copyField(bypass, cmd_bypass, bypassbufLen);
        // Cut to the buffer length so that the trace shows what the caller received.
        if (!PELJTAG_FAILED(status)) call.returning("cmd_bypass=%s", bypass.substr(0, bypassbufLen).c_str());
        return status;
    });
}

std::uint32_t PelJtag_tap_setBypassCmd(std::uint32_t handle, std::uint32_t deviceIndex,
                                       const char* cmd_bypass) {
    return exported("PelJtag_tap_setBypassCmd", handle, [&](ExportedCall& call) {
        call.arguments(", deviceIndex=%u, cmd_bypass=%s", deviceIndex, textOrNull(cmd_bypass));
        call.require(cmd_bypass, "cmd_bypass");
        return call.target().setBypassCmd(deviceIndex, cmd_bypass);
    });
}

std::uint32_t PelJtag_tap_getIRLength(std::uint32_t handle, std::uint32_t deviceIndex, std::uint32_t* irlen) {
    return exported("PelJtag_tap_getIRLength", handle, [&](ExportedCall& call) {
        call.arguments(", deviceIndex=%u", deviceIndex);
        call.require(irlen, "irlen");
        *irlen = 0;
        // The result was set to 0 before this line, so a caller reads 0 even if targetToAsk() ends
        // the call because no target is open.
        const std::uint32_t status = call.targetToAsk().getIRLength(deviceIndex, irlen);
        if (!PELJTAG_FAILED(status)) call.returning("irlen=%u", *irlen);
        return status;
    });
}

std::uint32_t PelJtag_tap_setIRLength(std::uint32_t handle, std::uint32_t deviceIndex, std::uint32_t irlen) {
    return exported("PelJtag_tap_setIRLength", handle, [&](ExportedCall& call) {
        call.arguments(", deviceIndex=%u, irlen=%u", deviceIndex, irlen);
        return call.target().setIRLength(deviceIndex, irlen);
    });
}

std::uint32_t PelJtag_tap_getDeviceIdcode(std::uint32_t handle, std::uint32_t deviceIndex, char* idcode,
                                          std::uint32_t idcodeLen) {
    return exported("PelJtag_tap_getDeviceIdcode", handle, [&](ExportedCall& call) {
        call.arguments(", deviceIndex=%u, idcodeLen=%u", deviceIndex, idcodeLen);
        call.require(idcode, "idcode");
        // Empties the caller's field before anything can fail, because both the missing target and
        // a failed query leave without reaching the second copy.
        copyField({}, idcode, idcodeLen);
        std::uint32_t code = 0;
        const std::uint32_t status = call.targetToAsk().getDeviceIdcode(deviceIndex, &code);
        if (PELJTAG_FAILED(status)) return status;
        // The number becomes 32 binary digits, the highest bit first: 0x5C001093 gives
        // "01011100000000000001000010010011". A caller therefore needs 33 characters to get the
        // terminator as well.
        const std::string text = IDCode(code).getIDCode();
        copyField(text, idcode, idcodeLen);
        call.returning("idcode=%s", text.substr(0, idcodeLen).c_str());
        return status;
    });
}

std::uint32_t PelJtag_tap_setDeviceIdcode(std::uint32_t handle, std::uint32_t deviceIndex,
                                          const char* idcode) {
    return exported("PelJtag_tap_setDeviceIdcode", handle, [&](ExportedCall& call) {
        call.arguments(", deviceIndex=%u, idcode=%s", deviceIndex, textOrNull(idcode));
        call.require(idcode, "idcode");
        // Fetched before the text is examined, so a missing target is reported in preference to a
        // malformed code.
        Target& target = call.target();
        // strspn() counts the leading characters that are allowed, and the character after them
        // must be the terminator. "1X1" gives 3 and passes. "0x1093" gives 4, where the '9'
        // stands, and is refused. The empty string needs its own test, since it would end at the
        // terminator too.
        if (!*idcode || idcode[std::strspn(idcode, "01Xx")]) {
            call.refuse(PELJTAG_FAILURE,
                        std::string("An identification code consists of '0', '1' and 'X': \"") + idcode +
                            "\" is none.\n");
        }
        // The target takes a plain number, in which an X counts as 0: "1X1" is handed on as binary
        // 101, which is 5.
        return target.setDeviceIdcode(deviceIndex, IDCode(idcode).getIDCode32());
    });
}

std::uint32_t PelJtag_tap_navigate(std::uint32_t handle, std::uint32_t newState, std::uint32_t clockRepeat,
                                   std::uint32_t microSeconds) {
    return exported("PelJtag_tap_navigate", handle, [&](ExportedCall& call) {
        call.arguments(", clockRepeat=%u, microSeconds=%u", clockRepeat, microSeconds);
        Logger::logger.printLog(3, "PelJtag_tap_navigate() newState=%s\n", tapStateName(newState).c_str());
        // The state is not checked here. A number such as 99 is traced and then passed on like any
        // other.
        return call.target().navigate(newState, clockRepeat, microSeconds);
    });
}

std::uint32_t PelJtag_tap_shiftChainIR(std::uint32_t handle, std::uint32_t shiftMode, std::uint32_t exitState,
                                       PelJtagProgressFunc progressFunc, std::uint32_t bitCount,
                                       const std::uint8_t* tdiBuf, std::uint8_t* tdoBuf,
                                       const std::uint8_t* tdiMask, const std::uint8_t* tdoMask) {
    // The braces fill Shift in the order of its fields. tdiBuf, tdiMask and tdoMask have the same
    // type, so the compiler would not notice if they were swapped. The inner pair ties the
    // progress function to the handle it reports for.
    return shift("PelJtag_tap_shiftChainIR", handle,
                 {shiftMode, exitState, {handle, progressFunc}, bitCount, tdiBuf, tdoBuf, tdiMask, tdoMask},
                 &Target::shiftChainIR);
}

std::uint32_t PelJtag_tap_shiftDeviceIR(std::uint32_t handle, std::uint32_t deviceIndex,
                                        std::uint32_t shiftMode, std::uint32_t exitState,
                                        PelJtagProgressFunc progressFunc, std::uint32_t bitCount,
                                        const std::uint8_t* tdiBuf, std::uint8_t* tdoBuf,
                                        const std::uint8_t* tdiMask, const std::uint8_t* tdoMask) {
    // Device is deduced both from the member pointer and from this trailing argument, so the two
    // must agree on std::uint32_t exactly. The chain functions pass no such argument, and the pack
    // is empty.
    return shift("PelJtag_tap_shiftDeviceIR", handle,
                 {shiftMode, exitState, {handle, progressFunc}, bitCount, tdiBuf, tdoBuf, tdiMask, tdoMask},
                 &Target::shiftDeviceIR, deviceIndex);
}

std::uint32_t PelJtag_tap_shiftChainDR(std::uint32_t handle, std::uint32_t shiftMode, std::uint32_t exitState,
                                       PelJtagProgressFunc progressFunc, std::uint32_t bitCount,
                                       const std::uint8_t* tdiBuf, std::uint8_t* tdoBuf,
                                       const std::uint8_t* tdiMask, const std::uint8_t* tdoMask) {
    return shift("PelJtag_tap_shiftChainDR", handle,
                 {shiftMode, exitState, {handle, progressFunc}, bitCount, tdiBuf, tdoBuf, tdiMask, tdoMask},
                 &Target::shiftChainDR);
}

std::uint32_t PelJtag_tap_shiftDeviceDR(std::uint32_t handle, std::uint32_t deviceIndex,
                                        std::uint32_t shiftMode, std::uint32_t exitState,
                                        PelJtagProgressFunc progressFunc, std::uint32_t bitCount,
                                        const std::uint8_t* tdiBuf, std::uint8_t* tdoBuf,
                                        const std::uint8_t* tdiMask, const std::uint8_t* tdoMask) {
    return shift("PelJtag_tap_shiftDeviceDR", handle,
                 {shiftMode, exitState, {handle, progressFunc}, bitCount, tdiBuf, tdoBuf, tdiMask, tdoMask},
                 &Target::shiftDeviceDR, deviceIndex);
}
