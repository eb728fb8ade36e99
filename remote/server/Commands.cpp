/*
 * Holds the table of what clients can call: each entry joins a name to an engine function, the row
 * that describes its parameters, a rule for array lengths and an optional check. The checks see
 * the arguments of a call and either rewrite them or throw CallRefusal; they keep waits short and
 * files inside the server's output folder. command() compares function and row while compiling,
 * and findCommand() looks an entry up by its name at run time.
 */
#include "remote/server/Commands.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/api/PelFpga.h"
#include "engine/api/PelKbus.h"
#include "engine/api/PelKnob.h"
#include "engine/util/Pel_Util.h"
#include "foundation/portability/Release.h"
#include "platform/ByteReader.h"
#include "remote/server/Pel_Server.h"

using PelRT::Pel_Util;

namespace {

// All clients wait for the one that is served.
constexpr std::uint64_t kLongestWait = 60'000'000;  // microseconds

// The value of a text "key=value", whatever the case of its key; null when it has another one.
const char* valueOf(const char* key, const char* text) {
    const std::size_t length = std::strlen(key);
    const bool isKey = Pel_Util::strnicmp(text, key, length) == 0 && text[length] == '=';
    return isKey ? text + length + 1 : nullptr;
}

// Lets the server decide on the session before anything else is done with the arguments. When a
// key is given twice, its last value counts; a key that is absent leaves null.
void admit(EngineCall& call, Pel_Server& server) {
    const char* password = nullptr;
    const char* version = nullptr;
    for (const char* const argument : call.texts()) {
        if (const char* const value = valueOf("PASSWORD", argument)) password = value;
        if (const char* const value = valueOf("PELRT_SERVER_VERSION", argument)) version = value;
    }
    if (!server.admitSession(password, version)) throw CallRefusal("");

    // Collects all texts except datadir, because replaceTexts() takes the complete new list. The
    // password and the version stay in it.
    std::vector<std::string> kept;
    for (const char* const argument : call.texts()) {
        if (!valueOf("datadir", argument)) {
            kept.emplace_back(argument);
            continue;
        }
        server.sendMessage(PEL_MSG_WARNING,
                           "The server has device data of its own and ignores the argument datadir.\n");
    }
    call.replaceTexts(std::move(kept));
}

// Throws in every case, which is why its entry in the table can do without a function.
void refuseOldClient(EngineCall&, Pel_Server& server) {
    constexpr std::uint32_t kMessageOfOldClients = 8;
    server.sendMessage(
        kMessageOfOldClients,
        "Your client program needs to connect to different server. Client versions 7.1 and 8.1 are "
        "not supported, by server version " DORVEL_RELEASE);
    throw CallRefusal("");
}

// The null cable writes its log into the working directory.
void refuseNullLogElsewhere(const OutputFolder& folder) {
    // If the working directory can't be found, current_path() gives an empty path and the bare
    // name null_BS is looked up instead.
    std::error_code ignored;
    if (folder.find((std::filesystem::current_path(ignored) / "null_BS").native())) return;
    throw CallRefusal(
        "The server writes files in " + folder.path() +
        " only, which its environment variable DOR_PEL_SERVER_FOLDER names: the log of the null cable "
        "would lie in its working directory.\n");
}

// Replaces the value of each "file=" and "fname=" option by the path that the output folder finds
// for it, and refuses the call when there is none. Other options, and those with an empty value,
// pass unchanged.
void keepFilesInFolder(EngineCall& call, Pel_Server& server) {
    std::vector<std::string> options;
    for (const char* const option : call.texts()) {
        options.emplace_back(option);
        // Here null is no file name, so the option keeps its value and only the place of the log
        // is checked.
        if (Pel_Util::stricmp(option, "file=null") == 0) {
            refuseNullLogElsewhere(server.outputFolder());
            continue;
        }
        for (const char* const key : {"file", "fname"}) {
            const char* const name = valueOf(key, option);
            if (!name || !*name) continue;
            const auto path = server.outputFolder().find(name);
            if (!path) {
                throw CallRefusal("The server writes files in " + server.outputFolder().path() +
                                  " only, which its environment variable DOR_PEL_SERVER_FOLDER names: \"" +
                                  name + "\" is elsewhere, no plain file, or its folder is missing.\n");
            }
            // The engine gets the path that was checked, not the client's spelling of it, and the
            // key in lower case.
            options.back() = std::string(key) + '=' + *path;
        }
    }
    call.replaceTexts(std::move(options));
}

// A longer wait is shortened, not refused: number() gives a reference, so 300,000 milliseconds
// become 60,000 in the call itself.
void limitLockWait(EngineCall& call, Pel_Server&) {
    std::uint32_t& milliseconds = call.number(1);
    milliseconds = std::min<std::uint32_t>(milliseconds, kLongestWait / 1000);
}

// Takes 64 bits so that callers can pass a product that 32 bits don't hold. Exactly 60,000,000
// microseconds are still allowed.
void refuseLongWait(std::uint64_t microseconds) {
    if (microseconds <= kLongestWait) return;
    throw CallRefusal("The server waits at most a minute in one call; ask for several shorter waits.\n");
}

// With this state and this time, clocks are given wherever the TAP stands.
constexpr std::uint32_t kOnlyClocks = 0xFFFFFFFF;

// 0xFFFFFFFF as a time would be more than an hour, but together with the same value as state it
// means no time at all. With any other state it is refused like every long wait.
void checkNavigation(std::uint32_t state, std::uint32_t microseconds) {
    if (state != kOnlyClocks || microseconds != kOnlyClocks) refuseLongWait(microseconds);
}

// This one function carries many commands by name, so a navigation can also come in here. Its
// limit must match that of PelJtag_tap_navigate.
void checkTargetCommand(EngineCall& call, Pel_Server& server) {
    server.limitWork();
    if (Pel_Util::stricmp(call.text(1), "file_gotostate_and_wait") == 0) {
        // The data of this command begins with three numbers: state, clocks and microseconds.
        platform::ByteReader in(call.bytes(2));
        const std::uint32_t state = in.u32();
        // Read only to get to the time behind it.
        in.u32();  // clocks
        checkNavigation(state, in.u32());
    }
    // Its answer would be an address in the server's memory.
    if (Pel_Util::stricmp(call.text(1), "get_comm_proxy_ptr") == 0) {
        throw CallRefusal("The command get_comm_proxy_ptr works only in the process of the cable.\n");
    }
}

// The pointer serves only to deduce the parameter types; the function isn't called.
template <class Status, class... Types>
consteval bool hasParameters(Status (*)(Types...), const remote::RemoteFunction& row) {
    return remote::describes<Types...>(row);
}

// Runs only while compiling, so a mistake in the table stops the build. A name without a row does
// so too, since a constant expression can't dereference the null pointer.
template <auto function>
consteval Command command(std::string_view name, LengthRule lengths = {}, ArgumentCheck check = nullptr) {
    const remote::RemoteFunction* const row = remote::findRemoteFunction(name);
    // A throw that is reached in a consteval function is a compile error, and its text shows up
    // there.
    if (!hasParameters(function, *row)) throw "the row tells other parameters than the function has";
    return {name, row, &EngineCall::call<function>, lengths, check};
}

// Takes the name once, as function and as text, so the two can't differ. __VA_OPT__ leaves out the
// comma when an entry has neither length rule nor check.
#define ENGINE(function, ...) command<function>(#function __VA_OPT__(, ) __VA_ARGS__)

constexpr LengthRule kShift{"PelJtag_tap_shift... input buffer too small compared to 'bitCount' argument."};
// A row of its own for a name that exists only to be refused.
constexpr remote::RemoteFunction kOldSessionCreate{"Pel_createSession"};

// The order of entries has no meaning, as findCommand() goes by name. A new function needs its row
// in the remote functions first, then an entry here, with a check if it can wait long or write
// files.
constexpr Command kCommands[] = {
    ENGINE(PelJtag_session_getAPIVersion).forEverybody(),
    ENGINE(PelJtag_session_create, {}, admit).forEverybody(),
    ENGINE(PelJtag_session_destroy).forEverybody(),
    ENGINE(PelJtag_session_sendMessage),
    ENGINE(PelJtag_session_setPluginSearchPath),
    ENGINE(PelJtag_session_getPluginSearchPath),
    ENGINE(PelJtag_session_refreshTargetList),
    ENGINE(PelJtag_session_getTargetCount),
    ENGINE(PelJtag_session_getTargetXMLSizeByIndex),
    ENGINE(PelJtag_session_getTargetByIndex),
    Command{kOldSessionCreate.name, &kOldSessionCreate, nullptr, {}, refuseOldClient}.forEverybody(),

    ENGINE(PelJtag_target_open, {}, keepFilesInFolder),
    ENGINE(PelJtag_target_close),
    ENGINE(PelJtag_target_isConnected),
    ENGINE(PelJtag_target_lock, {}, limitLockWait),
    ENGINE(PelJtag_target_unlock),
    ENGINE(PelJtag_target_getLockStatus),
    ENGINE(PelJtag_target_cleanLocks),
    ENGINE(PelJtag_target_getInfo),
    ENGINE(PelJtag_target_sendCommand, {}, checkTargetCommand),
    ENGINE(PelJtag_target_setOption),
    ENGINE(PelJtag_target_getOption),
    ENGINE(PelJtag_target_flush),
    ENGINE(PelJtag_target_setPin),
    ENGINE(PelJtag_target_getPin),
    ENGINE(PelJtag_target_pulsePin, {}, [](EngineCall&, Pel_Server& server) { server.limitWork(); }),
    ENGINE(PelJtag_target_waitTime, {},
           [](EngineCall& call, Pel_Server& server) {
               // The time is already in microseconds. It is checked first, so a refused call
               // doesn't reach limitWork().
               refuseLongWait(call.number(1));
               server.limitWork();
           }),
    ENGINE(PelJtag_target_setWaitTimeAndRetries, {},
           [](EngineCall& call, Pel_Server&) {
               // What counts is the time of all tries together, and no retries count as one try.
               // The product needs 64 bits: 100,000 microseconds times 43,000 are 4,300,000,000,
               // which 32 bits would turn into 5,032,704, well below the limit.
               refuseLongWait(std::uint64_t{call.number(1)} * std::max(call.number(2), 1u));
           }),

    ENGINE(PelJtag_tap_autodetectChain),
    ENGINE(PelJtag_tap_interrogateChain),
    ENGINE(PelJtag_tap_getDeviceCount),
    ENGINE(PelJtag_tap_setDeviceCount),
    ENGINE(PelJtag_tap_getBypassCmd),
    ENGINE(PelJtag_tap_setBypassCmd),
    ENGINE(PelJtag_tap_getIRLength),
    ENGINE(PelJtag_tap_setIRLength),
    ENGINE(PelJtag_tap_getDeviceIdcode),
    ENGINE(PelJtag_tap_setDeviceIdcode),
    ENGINE(PelJtag_tap_navigate, {},
           [](EngineCall& call, Pel_Server& server) {
               // Argument 1 is the state and argument 3 the time; argument 2 isn't looked at here.
               checkNavigation(call.number(1), call.number(3));
               server.limitWork();
           }),
    ENGINE(PelJtag_tap_shiftChainIR, kShift),
    ENGINE(PelJtag_tap_shiftChainDR, kShift),
    ENGINE(PelJtag_tap_shiftDeviceIR, kShift),
    ENGINE(PelJtag_tap_shiftDeviceDR, kShift),

    ENGINE(PelJtag_file_isFileOutput),
    ENGINE(PelJtag_file_writeComment),
    ENGINE(PelJtag_file_writeHeader),
    ENGINE(PelJtag_file_scanEndState),
    ENGINE(PelJtag_file_startOperation),

    ENGINE(PelJtag_db_addDeviceData),
    ENGINE(PelJtag_db_lookupDevice),
    ENGINE(PelJtag_db_getDeviceNameForIdcode),
    ENGINE(PelJtag_db_getIRLengthForIdcode),
    ENGINE(PelJtag_db_getBypassForIdcode),
    ENGINE(PelJtag_db_parseBSDL),

    ENGINE(PelFpga_configureDevice).toItsEnd(),
    ENGINE(PelFpga_isConfigSupported).forEverybody(),
    ENGINE(PelFpga_isSysMonSupported).forEverybody(),
    // The same under the name that older clients use.
    Command{"PelFpga_getSystemMonitorCount", remote::findRemoteFunction("PelFpga_isSysMonSupported"),
            &EngineCall::call<PelFpga_isSysMonSupported>}
        .forEverybody(),
    ENGINE(PelFpga_getUserChainCount).forEverybody(),
    ENGINE(PelFpga_isConfigured),
    ENGINE(PelFpga_getUsercode),
    ENGINE(PelFpga_getConfigReg, {"PelFpga_getConfigReg() buffer too small, for shift bit count.", false}),
    ENGINE(PelFpga_getInstructionReg,
           {"PelFpga_getInstructionReg() buffer too small, for shift bit count.", false}),
    ENGINE(PelFpga_getConfigFrame),
    ENGINE(PelFpga_writeConfigFrame),
    ENGINE(PelFpga_getSysMonReg),
    ENGINE(PelFpga_setSysMonReg),
    ENGINE(PelFpga_runSysMonCommandSequence,
           {"PelFpga_runSysMonCommandSequence() array sizes do not match commandCount argument."}),

    ENGINE(PelCore_isCoresSupported).forEverybody(),
    ENGINE(PelCore_isCardmateDevice),
    ENGINE(PelCore_getCoreCount),
    ENGINE(PelCore_getCoreStatus, {"PelCore_getCoreStatus buffer too small, for shift bit count."}),
    ENGINE(PelCore_runCoreCommand, {"PelCore_runCoreCommand buffer too small."}),
    ENGINE(PelCore_runCoreCommandSequence,
           {"PelCore_runCoreCommandSequence buffer too small, for shift bit count.", false}),

    ENGINE(PelKnob_isKnobCore),
    ENGINE(PelKnob_initCore),
    ENGINE(PelKnob_terminateCore),
    ENGINE(PelKnob_getCoreInfo),
    ENGINE(PelKnob_defineSignal),
    ENGINE(PelKnob_defineBus),
    ENGINE(PelKnob_undefineName),
    ENGINE(PelKnob_writeValues),
    ENGINE(PelKnob_readValues),
    ENGINE(PelKnob_getSignalSizes, {"PelKnob_getSignalSizes has fewer names than its count says."}),
    ENGINE(PelKnob_setPortBits, {"PelKnob_setPortBits buffer too small for its bit count."}),
    ENGINE(PelKnob_getPortBits, {"PelKnob_getPortBits buffer too small for its bit count."}),

    ENGINE(PelKbus_getSlaveCount),
    ENGINE(PelKbus_getSlaveHandles),
    ENGINE(PelKbus_getBusInfo),
    ENGINE(PelKbus_getBusErrorStatus),
    ENGINE(PelKbus_clearBusErrorStatus),
    ENGINE(PelKbus_resetBus),
    ENGINE(PelKbus_broadcastSingleWrite),
    ENGINE(PelKbus_getSlaveInfo),
    ENGINE(PelKbus_resetSlave),
    ENGINE(PelKbus_testSlaveInterface),
    ENGINE(PelKbus_disableSlave),
    ENGINE(PelKbus_enableSlave),
    ENGINE(PelKbus_singleSlaveRead),
    ENGINE(PelKbus_singleSlaveWrite),
    ENGINE(PelKbus_singleSlaveReadModifyWrite),
    ENGINE(PelKbus_singleSlaveWriteAndInspect),
    ENGINE(PelKbus_burstSlaveRead),
    ENGINE(PelKbus_burstSlaveWrite),
    ENGINE(PelKbus_read),
    ENGINE(PelKbus_write),
    ENGINE(PelKbus_initialize),
    ENGINE(PelKbus_terminate),
    ENGINE(PelKbus_getRegisters),
    ENGINE(PelKbus_setRegisters),
    ENGINE(PelKbus_getParameters),
    ENGINE(PelKbus_setParameters),
    ENGINE(PelKbus_getParameterChoices),
};

// A remote function without an entry in the table stops the build. The reverse isn't asked for,
// because the table also has names that only older clients use.
static_assert(std::ranges::all_of(remote::kRemoteFunctions, [](const remote::RemoteFunction& function) {
    return std::ranges::find(kCommands, function.name, &Command::name) != std::end(kCommands);
}));

}  // namespace

// Names must match exactly, case included; an unknown one gives null. The pointer stays valid for
// the whole run, as it leads into the constant table.
const Command* findCommand(std::string_view name) {
    // Built at the first call and deliberately not destroyed, so that a lookup still works while
    // the program ends.
    static const auto& commands = *new const std::unordered_map<std::string_view, const Command*>([] {
        std::unordered_map<std::string_view, const Command*> byName;
        // The map copies neither names nor entries, which is fine because both are static. If a
        // name stood in the table twice, emplace() would keep the first.
        for (const Command& command : kCommands) byName.emplace(command.name, &command);
        return byName;
    }());
    const auto found = commands.find(name);
    return found == commands.end() ? nullptr : found->second;
}
