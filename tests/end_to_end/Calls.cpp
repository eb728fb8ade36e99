// Calls every function that the engine and the client libraries have in common, on a board of two devices,
// and prints what comes of it. `both_ways` runs it in the engine and through the debug server, and compares.
//
//     Calls <host:port of the board, or auto> <design for the first device> <argument of the session>…
#include <cstdint>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <iterator>
#include <map>
#include <string>
#include <vector>

#include "engine/api/PelFpga.h"
#include "engine/api/PelKbus.h"
#include "engine/api/PelKnob.h"
#include "tests/support/SampleBsdl.h"

namespace {

using u8 = std::uint8_t;
using u32 = std::uint32_t;

// Where a call puts what it gives. All is zero before; what isn't afterwards is printed.
struct Outputs {
    u32 number[8];
    std::int32_t flag;
    char text[3][400];
    u8 bits[8][64];
    PelJtagTargetInfo info;
    PEL_CORE_INFO core;
};

u32 session;
std::string host;  // "host=…"
std::string designFile;
std::string bsdlFile;
std::vector<u8> design;
PEL_CSTR_HASH_MAP map;
PEL_CSTR_VECTOR list;
u32 reports;

u32 countReport(u32, u32, u32, u32) {
    ++reports;
    return 1;
}

// The map holds these names, without values.
PEL_CSTR_HASH_MAP* with(std::initializer_list<std::pair<const char*, const char*>> values) {
    PelContainer_hashmapCStr_clear(map);
    for (const auto& [name, value] : values) PelContainer_hashmapCStr_setCStr(map, name, value);
    return &map;
}

constexpr u32 kIdle = PELJTAG_RUN_TEST_IDLE;
constexpr PEL_CORE_REF kIo{0, 1, 1}, kSlaveBus{0, 1, 0}, kNowhere{0, 1, 7};
constexpr PEL_SLAVE_REF kPlain{0, 1, 0}, kB6Qel{0, 1, 1}, kNoSlave{0, 1, 6};
constexpr u8 kPattern[64] = {0x12, 0x34, 0x56, 0x78, 0x9A, 0xBC, 0xDE, 0xF0};
constexpr u32 kAddresses[] = {0, 1, 0x48}, kModes[] = {0, 0, 1}, kBits[] = {3, 0, 1};
constexpr const char* kSignals[] = {"led", "pair", "none"};
constexpr char kDevices[] = "00010010001101000101011001110011 5 1 1 mine\n";
constexpr char kMine[] = "00010010001101000101011001110011";

struct Call {
    const char* text;
    u32 (*run)(Outputs& out);
};
#define CALL(function, ...)                                                                    \
    {                                                                                          \
#function "(" #__VA_ARGS__ ")",                                                        \
            []([[maybe_unused]] Outputs &                                                      \
               out) { return static_cast<u32>(function(session __VA_OPT__(, ) __VA_ARGS__)); } \
    }

const Call kCalls[] = {
    {"PelJtag_session_getAPIVersion",
     [](Outputs& out) { return PelJtag_session_getAPIVersion(out.number, out.text[0], 128); }},
    CALL(PelJtag_session_sendMessage, PEL_MSG_WARNING, "careful"),
    CALL(PelJtag_session_getTargetCount, out.number),
    CALL(PelJtag_session_getTargetXMLSizeByIndex, 0, out.number),
    CALL(PelJtag_session_getTargetByIndex, 0, out.text[0], 300, out.text[1], 6, out.text[2], 300),
    CALL(PelJtag_session_getTargetByIndex, 99, nullptr, 0, nullptr, 0, nullptr, 0),

    CALL(PelJtag_db_addDeviceData, "more", kDevices, sizeof kDevices - 1),
    CALL(PelJtag_db_addDeviceData, "less", nullptr, 0),
    CALL(PelJtag_db_lookupDevice, kMine, out.text[0], 300, out.number, out.text[1], 300),
    CALL(PelJtag_db_lookupDevice, "unknown", out.text[0], 300, nullptr, nullptr, 0),
    CALL(PelJtag_db_getDeviceNameForIdcode, kMine, out.text[0], 3),
    CALL(PelJtag_db_getIRLengthForIdcode, kMine, out.number),
    CALL(PelJtag_db_getBypassForIdcode, kMine, out.text[0], 300),
    CALL(PelJtag_db_parseBSDL, "sample", kSampleBsdl, sizeof kSampleBsdl - 1, out.text[0], 300, out.number,
         out.text[1], 300, out.text[2], 300),
    CALL(PelJtag_db_parseBSDL, "broken", "entity is", 9, out.text[0], 300, out.number, out.text[1], 300,
         out.text[2], 300),
    CALL(PelJtag_db_parseBSDLFile, bsdlFile.c_str(), out.text[0], 300, out.number, out.text[1], 300,
         out.text[2], 300),

    CALL(PelJtag_target_cleanLocks),
    CALL(PelJtag_target_getInfo, &out.info),
    CALL(PelJtag_target_open, "nothing", nullptr, 0, nullptr, &out.info),
    {"PelJtag_target_open",
     [](Outputs& out) {
         const char* const argument = host.c_str();
         return PelJtag_target_open(session, host == "host=auto" ? "auto" : "dorvel_dvc", countReport, 1,
                                    &argument, &out.info);
     }},
    CALL(PelJtag_target_cleanLocks),
    CALL(PelJtag_target_getInfo, &out.info),
    CALL(PelJtag_target_isConnected, out.number),
    CALL(PelJtag_target_getLockStatus, out.number),
    CALL(PelJtag_tap_autodetectChain, PELJTAG_SCAN_DEFAULT),
    CALL(PelJtag_target_lock, 1000, out.number),
    CALL(PelJtag_target_lock, 0, nullptr),
    CALL(PelJtag_target_getLockStatus, out.number),
    CALL(PelJtag_target_setOption, "speed", "fast"),
    CALL(PelJtag_target_getOption, "speed", out.text[0], &(out.number[0] = 300)),
    CALL(PelJtag_target_sendCommand, "what", "ever", 4, out.text[0], &(out.number[0] = 300), nullptr),
    CALL(PelJtag_target_setPin, PELJTAG_TMS, 1),
    CALL(PelJtag_target_getPin, PELJTAG_TDO, out.number),
    CALL(PelJtag_target_pulsePin, PELJTAG_TCK, 3),
    CALL(PelJtag_target_waitTime, 10),
    CALL(PelJtag_target_setWaitTimeAndRetries, 10, 2),
    CALL(PelJtag_target_flush),

    CALL(PelJtag_file_isFileOutput, out.number),
    CALL(PelJtag_file_writeComment, "comment"),
    CALL(PelJtag_file_writeHeader, "header"),
    CALL(PelJtag_file_scanEndState, 0, 1),
    CALL(PelJtag_file_startOperation, 3),

    CALL(PelJtag_tap_interrogateChain, PELJTAG_SCAN_DEFAULT),
    CALL(PelJtag_tap_getIRLength, 0, out.number),
    CALL(PelJtag_tap_autodetectChain, PELJTAG_SCAN_DEFAULT),
    CALL(PelJtag_tap_getDeviceCount, out.number),
    CALL(PelJtag_tap_getIRLength, 1, out.number),
    CALL(PelJtag_tap_getIRLength, 2, out.number),
    CALL(PelJtag_tap_getBypassCmd, 0, out.text[0], 5),
    CALL(PelJtag_tap_setBypassCmd, 0, "1111"),
    CALL(PelJtag_tap_getDeviceIdcode, 1, out.text[0], 33),
    CALL(PelJtag_tap_navigate, PELJTAG_TEST_LOGIC_RESET, 5, 10),
    CALL(PelJtag_tap_navigate, 77, 0, 0),
    CALL(PelJtag_tap_shiftChainDR, PELJTAG_SHIFT_READ, kIdle, nullptr, 64, kPattern, out.bits[0], nullptr,
         nullptr),
    CALL(PelJtag_tap_shiftChainIR, PELJTAG_SHIFT_READWRITE, kIdle, countReport, 20, kPattern, out.bits[0],
         nullptr, nullptr),
    CALL(PelJtag_tap_shiftDeviceIR, 0, PELJTAG_SHIFT_READWRITE, kIdle, nullptr, 10, kPattern, out.bits[0],
         nullptr, nullptr),
    CALL(PelJtag_tap_shiftDeviceDR, 1, PELJTAG_SHIFT_READWRITE, kIdle, nullptr, 33, kPattern, out.bits[0],
         kPattern, kPattern),
    CALL(PelJtag_tap_shiftDeviceDR, 1, PELJTAG_SHIFT_WRITE, kIdle, nullptr, 33, kPattern, nullptr, nullptr,
         nullptr),
    CALL(PelJtag_tap_shiftDeviceDR, 9, PELJTAG_SHIFT_WRITE, kIdle, nullptr, 33, kPattern, nullptr, nullptr,
         nullptr),
    CALL(PelJtag_target_unlock),

    CALL(PelFpga_isConfigSupported, kMine, out.number),
    CALL(PelFpga_isSysMonSupported, kMine, out.number),
    CALL(PelFpga_getUserChainCount, kMine, out.number),
    CALL(PelFpga_isConfigured, 0, out.number),
    CALL(PelFpga_configureDevice, 0, "bit", PELFPGA_PROGRAM, design.data(), 1000, out.number, nullptr),
    CALL(PelFpga_configureDevice, 0, "bit", PELFPGA_PROGRAM | PELFPGA_CHECK_STATUS_DONE, design.data(),
         static_cast<u32>(design.size()), out.number, countReport),
    CALL(PelFpga_isConfigured, 0, out.number),
    CALL(PelFpga_configureDeviceWithFile, 0, designFile.c_str(),
         PELFPGA_PROGRAM | PELFPGA_CHECK_INSTRUCTION_DONE, out.number, countReport),
    CALL(PelFpga_getUsercode, 0, out.number),
    CALL(PelFpga_getConfigReg, 0, out.bits[0], 32, out.text[0], 300),
    CALL(PelFpga_getInstructionReg, 0, out.bits[0], 10, out.text[0], 7),
    CALL(PelFpga_setSysMonReg, 0, 0x48, 0x1234),
    CALL(PelFpga_getSysMonReg, 0, 0x48, out.number),
    CALL(PelFpga_runSysMonCommandSequence, 0, kAddresses, out.number, kModes, 3),

    CALL(PelCore_isCoresSupported, kMine, &out.flag),
    CALL(PelCore_getCoreCount, 0, 1, out.number),
    CALL(PelCore_getCoreStatus, &kSlaveBus, &out.core, out.bits[0], 64),
    CALL(PelCore_getCoreStatus, &kIo, nullptr, out.bits[0], 33),
    CALL(PelCore_getCoreStatus, &kNowhere, &out.core, out.bits[0], 64),
    CALL(PelCore_runCoreCommand, &kSlaveBus, 3, kPattern, out.bits[0], 17, countReport),
    CALL(PelCore_runCoreCommand, &kSlaveBus, 3, nullptr, nullptr, 17, nullptr),
    CALL(PelCore_runCoreCommandSequence, "0 1 1 4 1 C 5 0 1 0 0 1 10 0", out.bits[0], 32, nullptr),
    CALL(PelCore_runCoreCommandSequence, "0 1 one", out.bits[0], 32, nullptr),

    CALL(PelKnob_isKnobCore, &kIo, out.number),
    CALL(PelKnob_getCoreInfo, &kIo, with({})),
    CALL(PelKnob_getCoreInfo, &kSlaveBus, with({})),
    CALL(PelKnob_defineSignal, &kIo, "early", PELKNOB_ASYNC_OUTPUT, 0),
    CALL(PelKnob_initCore, &kIo),
    CALL(PelKnob_defineSignal, &kIo, "led", PELKNOB_ASYNC_OUTPUT, 2),
    CALL(PelKnob_defineSignal, &kIo, "", PELKNOB_ASYNC_OUTPUT, 2),
    CALL(PelKnob_defineBus, &kIo, "pair", PELKNOB_ASYNC_OUTPUT, kBits, 3),
    CALL(PelKnob_getSignalSizes, &kIo, kSignals, out.number, 2, 1),
    CALL(PelKnob_getSignalSizes, &kIo, kSignals, out.number, 3, 1),
    CALL(PelKnob_writeValues, &kIo, with({{"led", "1"}, {"pair", "5"}})),
    CALL(PelKnob_readValues, &kIo, with({{"async_in_data", ""}, {"sync_in_data", ""}})),
    CALL(PelKnob_readValues, &kIo, with({})),
    CALL(PelKnob_setPortBits, &kIo, kPattern, kPattern + 1, 6, kPattern, kPattern + 2, 2),
    CALL(PelKnob_setPortBits, &kIo, kPattern, kPattern, 60, nullptr, nullptr, 0),
    CALL(PelKnob_getPortBits, &kIo, out.bits[0], out.bits[1], nullptr, 5, out.bits[3], out.bits[4],
         out.bits[5], out.bits[6], out.bits[7], 3),

    CALL(PelKbus_getSlaveCount, 0, 1, out.number),
    CALL(PelKbus_getSlaveCount, 0, 3, out.number),
    CALL(PelKbus_getSlaveHandles, 0, 1, out.number, 6),
    CALL(PelKbus_getSlaveHandles, 0, 1, nullptr, 6),
    CALL(PelKbus_getBusInfo, 0, 1, with({})),
    CALL(PelKbus_getSlaveInfo, &kB6Qel, with({})),
    CALL(PelKbus_getSlaveInfo, &kNoSlave, with({})),
    CALL(PelKbus_testSlaveInterface, &kPlain, &(out.number[0] = 9)),
    CALL(PelKbus_disableSlave, &kPlain),
    CALL(PelKbus_enableSlave, &kPlain),
    CALL(PelKbus_broadcastSingleWrite, 0, 1, 0x100, 0x1234, &(out.number[0] = 9)),
    CALL(PelKbus_singleSlaveWrite, &kPlain, 0x101, 0x5678, nullptr),
    CALL(PelKbus_singleSlaveReadModifyWrite, &kPlain, 0x100, 0x8000, 0xFF, nullptr),
    CALL(PelKbus_singleSlaveWriteAndInspect, &kPlain, 0x102, 0x19ABC, out.number, nullptr),
    CALL(PelKbus_burstSlaveWrite, &kPlain, 0x103, 1, kAddresses, 3, nullptr),
    CALL(PelKbus_burstSlaveWrite, &kPlain, 0x103, 1, kAddresses, 0, nullptr),
    CALL(PelKbus_write, &kPlain, 0x106, 2, "abcd0012"),
    CALL(PelKbus_write, &kPlain, 0x106, 3, "abcd0012"),
    CALL(PelKbus_write, &kPlain, 0x106, 1, nullptr),
    CALL(PelKbus_read, &kPlain, 0x100, 8, out.text[0]),
    CALL(PelKbus_read, &kPlain, 0x100, 0, out.text[0]),
    CALL(PelKbus_read, &kPlain, 0x1FFFF, 2, out.text[0]),
    // A word for a slave that isn't there leaves an error on the bus.
    CALL(PelCore_runCoreCommandSequence, "0 1 0 4 0 1D 00900000 0 1 0 5 0 13 020000 0 1 0 6 0 12 0", nullptr,
         0, nullptr),
    CALL(PelKbus_singleSlaveRead, &kB6Qel, 0x100, out.number, out.number + 1),
    CALL(PelKbus_burstSlaveRead, &kPlain, 0x100, 1, out.number, 7, out.number + 7),
    CALL(PelKbus_burstSlaveRead, &kPlain, 0x100, 0, out.number, 2, nullptr),
    CALL(PelKbus_getBusErrorStatus, 0, 1, out.number, 8),
    CALL(PelKbus_getBusErrorStatus, 0, 1, out.number, 5),
    CALL(PelKbus_resetSlave, &kPlain),
    CALL(PelKbus_clearBusErrorStatus, 0, 1),
    CALL(PelKbus_resetBus, 0, 1),
    CALL(PelKbus_resetBus, 0, 3),
    CALL(PelKbus_getRegisters, &kPlain, with({})),
    CALL(PelKbus_initialize, &kPlain),
    CALL(PelKbus_setRegisters, &kPlain, with({{"MODE", "5"}, {"COUNTER", "12345678"}})),
    CALL(PelKbus_getRegisters, &kPlain, with({})),
    CALL(PelKbus_getRegisters, &kPlain, with({{"NONE", ""}, {"NEITHER", ""}})),
    // It has the index of the virtual I/O core, which goes on below.
    CALL(PelKbus_initialize, &kB6Qel),
    CALL(PelKbus_getParameterChoices, &kB6Qel, with({{"line_rate0", ""}, {"refclk_freq0", "125"}}), &list),
    CALL(PelKbus_getParameterChoices, &kB6Qel, with({{"line_rate0", ""}, {"refclk_freq0", "1"}}), &list),
    CALL(PelKbus_setParameters, &kB6Qel,
         with({{"line_rate0", "1250 FB=2, REF=1, DIVSEL=2"}, {"sysclk_freq", "50"}})),
    CALL(PelKbus_getParameters, &kB6Qel,
         with({{"refclk_freq0", "125"}, {"txoutclk1_freq", ""}, {"sysclk_freq", "50"}})),
    CALL(PelKbus_getParameters, &kB6Qel, with({{"txoutclk1_freq", ""}})),
    CALL(PelKbus_terminate, &kB6Qel),
    CALL(PelKbus_getParameters, &kB6Qel, with({})),

    CALL(PelKnob_undefineName, &kIo, "led", PELKNOB_ASYNC_OUTPUT),
    CALL(PelKnob_writeValues, &kIo, with({{"led", "1"}})),
    CALL(PelKnob_terminateCore, &kIo),

    CALL(PelJtag_tap_setDeviceCount, 3),
    CALL(PelJtag_tap_setIRLength, 2, 6),
    CALL(PelJtag_tap_setDeviceIdcode, 2, kMine),
    CALL(PelJtag_tap_getDeviceIdcode, 2, out.text[0], 10),
    CALL(PelJtag_target_close),
    CALL(PelJtag_target_close),
    CALL(PelFpga_isConfigured, 0, out.number),
};

// The port of the board isn't the same in every run.
std::string withoutPort(std::string text) {
    const std::string address = host.substr(host.find('=') + 1);
    if (const std::size_t place = text.find(address); place != std::string::npos && address != "auto") {
        text.replace(place, address.size(), "HOST");
    }
    return text;
}

void printMessage(u32 handle, u32 type, const char* text) {
    std::printf("  message %#x of %#x: %s\n", type, handle, withoutPort(text).c_str());
}

void printTexts(const char* name, const char* texts, std::size_t size, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i) {
        const char* const text = texts + i * size;
        if (*text) std::printf("  %s %zu: %s\n", name, i, withoutPort({text, strnlen(text, size)}).c_str());
    }
}

void print(const Outputs& out) {
    for (const u32& number : out.number) {
        if (number) std::printf("  number %td: %#x\n", &number - out.number, number);
    }
    if (out.flag) std::printf("  flag: %d\n", out.flag);
    if (out.core.core_type) {
        std::printf("  core: %u %u %u %u %u\n", out.core.manufacturer_id, out.core.core_type,
                    out.core.core_major_version, out.core.core_minor_version, out.core.core_revision);
    }
    printTexts("text", out.text[0], sizeof out.text[0], std::size(out.text));
    printTexts("info", out.info.target_name, sizeof out.info.target_name, 11);
    for (const auto& bits : out.bits) {
        std::string digits;
        for (const u8 byte : bits) {
            char digit[3];
            std::snprintf(digit, sizeof digit, "%02x", byte);
            digits += digit;
        }
        digits.erase(digits.find_last_not_of('0') + 1);
        if (!digits.empty()) std::printf("  bits %td: %s\n", &bits - out.bits, digits.c_str());
    }
    std::map<std::string, std::string> values;
    const char *name = nullptr, *value = nullptr;
    for (PelContainer_hashmapCStr_getFirstPair(map, &name, &value); name;
         PelContainer_hashmapCStr_getNextPair(map, &name, &value)) {
        values[name] = value;
    }
    for (const auto& [key, text] : values) std::printf("  %s = %s\n", key.c_str(), text.c_str());
    for (u32 i = 0; i < PelContainer_vectorCStr_size(list); ++i) {
        std::printf("  choice: %s\n", PelContainer_vectorCStr_getCStr(list, i));
    }
}

}  // namespace

int main(int argc, char** argv) {
    if (argc < 3) return 2;
    host = std::string("host=") + argv[1];
    designFile = argv[2];
    std::ifstream file(designFile, std::ios::binary);
    design.assign(std::istreambuf_iterator<char>(file), {});
    bsdlFile = designFile + ".bsd";
    std::ofstream(bsdlFile) << kSampleBsdl;

    map = PelContainer_hashmapCStr_new();
    list = PelContainer_vectorCStr_new();
    const u32 created = PelJtag_session_create(printMessage, static_cast<u32>(argc - 3), argv + 3, &session);
    std::printf("PelJtag_session_create: %#x, %#x\n", created, session);
    for (const Call& call : kCalls) {
        Outputs out{};
        reports = 0;
        const u32 status = call.run(out);
        std::printf("%s: %#x, %u reports\n", call.text, status, reports);
        // Only a success has outputs.
        if (!PELJTAG_FAILED(status)) print(out);
        PelContainer_hashmapCStr_clear(map);
        PelContainer_vectorCStr_clear(list);
    }
    std::printf("PelJtag_session_destroy: %#x\n", PelJtag_session_destroy(session));
    PelContainer_hashmapCStr_delete(map);
    PelContainer_vectorCStr_delete(list);
}
