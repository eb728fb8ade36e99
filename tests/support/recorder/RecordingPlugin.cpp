/*
 * A plug-in for the engine that drives no hardware but reports to a RecordedTarget in the same
 * process. The functions at the end create the plug-in and hand it the engine's callbacks;
 * openTarget() then finds the test's record by the address in its arguments. Most operations end
 * in note(), which writes the call down and looks up the status to return. Shifts pass through
 * shift() first, where the test, or a plain echo, supplies TDO.
 */
#include <cstdio>
#include <cstring>
#include <memory>
#include <string_view>
#include <type_traits>

#include "engine/api/PelPlugin.h"
#include "platform/bytes/HexDigits.h"
#include "tests/support/recorder/RecordedTarget.h"

namespace {

// Shared by all plug-in objects of this library. Its pointers are null until
// PelPlugin_setCallbacks() fills them, which is why say() and log() test them.
PelPluginCallbacks callbacks{};

class RecordingPlugin final : public PelPluginInterface::PelPlugin {
    using u8 = std::uint8_t;
    using u32 = std::uint32_t;
    using Progress = const PelPluginProgress*;

public:
    u32 initializeTarget(u32, const char* const*) override { return note("initializeTarget"); }
    // The record is switched before note() runs, so the open itself already appears in the test's
    // calls and can be made to fail through its statuses. When several arguments carry the key,
    // the last one counts.
    u32 openTarget(u32 argc, const char* const* argv, Progress progress) override {
        for (u32 i = 0; i < argc; ++i) {
            constexpr std::string_view kKey = "recorder=";
            if (std::string_view(argv[i]).starts_with(kKey)) {
                // Decimal, because RecordedTarget::argument() prints the pointer that way.
                record_ =
                    reinterpret_cast<RecordedTarget*>(std::strtoull(argv[i] + kKey.size(), nullptr, 10));
            }
        }
        if (progress->progressFunc) progress->progressFunc(progress->handle, 1, 1, 2);
        const u32 status = note("openTarget", argc ? argv[argc - 1] : "");
        if (PELJTAG_FAILED(status)) say(PEL_MSG_ERROR, "The recorder does not open.\n");
        return status;
    }
    u32 closeTarget() override {
        const u32 status = note("closeTarget");
        if (PELJTAG_FAILED(status)) say(PEL_MSG_ERROR, "The recorder does not close.\n");
        return status;
    }
    bool isOpened() override { return true; }
    // The answer and the status are separate: onQuestion decides what is written to the caller,
    // while an entry for "isConnected" in statuses decides what is returned.
    u32 isConnected(u32* connected) override {
        *connected = !record_->onQuestion || record_->onQuestion();
        return note("isConnected");
    }

    u32 scanJTAGChain() override {
        // A scan forgets the lengths and leaves one 0 for each idcode, so both vectors have the
        // same size afterwards.
        record_->irLengths.assign(record_->idcodes.size(), 0);
        return note("scanJTAGChain");
    }
    u32 fileScanJTAGChain(const char* path) override { return note("fileScanJTAGChain", path); }
    u32 targetScanJTAGChain() override { return note("targetScanJTAGChain"); }
    u32 getDeviceCount() override { return static_cast<u32>(record_->idcodes.size()); }
    u32 setDeviceCount(u32 count) override {
        constexpr u32 kMostDevices = 255;  // as for every plug-in
        // 255 devices are accepted; 256 are refused before anything is changed or recorded.
        if (count > kMostDevices) return PELJTAG_FAILURE;
        // Added devices start with idcode 0 and length 0; a smaller count drops the last ones.
        record_->idcodes.resize(count);
        record_->irLengths.resize(count);
        return note("setDeviceCount", count);
    }
    // A device beyond the chain answers 0. Questions of this kind are not recorded, so they don't
    // clutter the calls that a test compares.
    u32 getIRLength(u32 device) override {
        return device < record_->irLengths.size() ? record_->irLengths[device] : 0;
    }
    u32 setIRLength(u32 device, u32 length) override {
        // A device beyond the chain changes nothing, yet the call is still recorded.
        if (device < record_->irLengths.size()) record_->irLengths[device] = length;
        return note("setIRLength", device, length);
    }
    u32 getDeviceID(u32 device) override {
        return device < record_->idcodes.size() ? record_->idcodes[device] : 0;
    }
    u32 setDeviceID(u32 device, u32 idcode) override {
        if (device < record_->idcodes.size()) record_->idcodes[device] = idcode;
        return note("setDeviceID", device, idcode);
    }
    u32 getTargetInfo(PelJtagTargetInfo* info) override {
        std::strcpy(info->target_name, "recorder");
        info->target_flags = record_->targetFlags;
        return note("getTargetInfo");
    }
    void setSessionHandle(u32 handle) override { handle_ = handle; }
    void setProgressFunction(PelJtagProgressFunc) override {}

    u32 lockTarget(u32 milliseconds) override { return note("lockTarget", milliseconds); }
    u32 unlockTarget() override { return note("unlockTarget"); }
    u32 cleanLocks() override { return note("cleanLocks"); }
    u32 setLockFlag(u8 locked) override { return note("setLockFlag", locked); }

    u32 getTAPState() override { return 0; }
    u32 initializeTAP() override { return note("initializeTAP"); }
    u32 navigateTAP(u32 state, u32 clocks, u32 microseconds) override {
        return note("navigateTAP", state, clocks, microseconds);
    }
    u32 navigateTAP(u32 state, u32 clocks) override { return note("navigateTAP", state, clocks); }

    // Shifts through the chain pass device 0, which is also the number of the first device; the
    // operation's name tells the two apart.
    u32 readChainIR(bool ones, u8* tdo, const u8*, u32 bits, u32 exit, Progress) override {
        return read("readChainIR", 0, ones, tdo, bits, exit);
    }
    u32 writeChainIR(const u8* tdi, const u8*, u32 bits, u32 exit, Progress) override {
        // The null TDO marks a write: shift() then has nowhere to echo to, and onShift must not
        // store an answer.
        return shift("writeChainIR", 0, tdi, nullptr, bits, exit);
    }
    u32 shiftChainIR(const u8* tdi, u8* tdo, const u8* tdiMask, const u8* tdoMask, u32 bits, u32 exit,
                     Progress) override {
        return shift("shiftChainIR", 0, tdi, tdo, bits, exit, tdiMask, tdoMask);
    }
    u32 readChainDR(bool ones, u8* tdo, const u8*, u32 bits, u32 exit, Progress) override {
        return read("readChainDR", 0, ones, tdo, bits, exit);
    }
    u32 writeChainDR(const u8* tdi, const u8*, u32 bits, u32 exit, Progress) override {
        return shift("writeChainDR", 0, tdi, nullptr, bits, exit);
    }
    u32 shiftChainDR(const u8* tdi, u8* tdo, const u8* tdiMask, const u8* tdoMask, u32 bits, u32 exit,
                     Progress) override {
        return shift("shiftChainDR", 0, tdi, tdo, bits, exit, tdiMask, tdoMask);
    }
    u32 readDeviceIR(u32 device, bool ones, u8* tdo, const u8*, u32 bits, u32 exit, Progress) override {
        return read("readDeviceIR", device, ones, tdo, bits, exit);
    }
    u32 writeDeviceIR(u32 device, const u8* tdi, const u8*, u32 bits, u32 exit, Progress) override {
        return shift("writeDeviceIR", device, tdi, nullptr, bits, exit);
    }
    u32 shiftDeviceIR(u32 device, const u8* tdi, u8* tdo, const u8* tdiMask, const u8* tdoMask, u32 bits,
                      u32 exit, Progress) override {
        return shift("shiftDeviceIR", device, tdi, tdo, bits, exit, tdiMask, tdoMask);
    }
    u32 readDeviceDR(u32 device, bool ones, u8* tdo, const u8*, u32 bits, u32 exit, Progress) override {
        return read("readDeviceDR", device, ones, tdo, bits, exit);
    }
    u32 writeDeviceDR(u32 device, const u8* tdi, const u8*, u32 bits, u32 exit, Progress) override {
        return shift("writeDeviceDR", device, tdi, nullptr, bits, exit);
    }
    u32 shiftDeviceDR(u32 device, const u8* tdi, u8* tdo, const u8* tdiMask, const u8* tdoMask, u32 bits,
                      u32 exit, Progress) override {
        return shift("shiftDeviceDR", device, tdi, tdo, bits, exit, tdiMask, tdoMask);
    }

    u32 flush() override { return note("flush"); }
    u32 setPin(u32 pin, u32 value) override { return note("setPin", pin, value); }
    // The value depends on the pin, so that a mix-up shows: pin 2 reads as 102.
    u32 getPin(u32 pin, u32* value) override {
        *value = pin + 100;
        return note("getPin", pin);
    }
    u32 pulsePin(u32 pin, u32 count) override { return note("pulsePin", pin, count); }
    u32 waitTime(u32 microseconds) override { return note("waitTime", microseconds); }
    u32 setWaitTimeAndRetries(u32 microseconds, u32 retries) override {
        return note("setWaitTimeAndRetries", microseconds, retries);
    }

    // Gives back its input; "say" sends it to the session as a message, "log" puts it into the trace log as a
    // refusal.
    u32 sendCommand(const char* command, const void* in, u32 inLength, void* out, u32* outLength,
                    Progress) override {
        // Built with its length, so zero bytes survive in the input and the echo; as message text
        // it ends at the first one.
        const std::string input(static_cast<const char*>(in), inLength);
        if (std::strcmp(command, "say") == 0) say(PEL_MSG_STATUS, input.c_str());
        if (std::strcmp(command, "log") == 0) log(1, "%s (%zu)\n", input.c_str(), input.size());
        // *outLength is the room on entry and the number of bytes copied on return: 5 bytes of
        // input with room for 3 give 3. No terminator is added, and without outLength nothing is
        // copied.
        if (outLength) *outLength = static_cast<u32>(input.copy(static_cast<char*>(out), *outLength));
        return note("sendCommand", command, input);
    }
    u32 setOption(const char* key, const char* value) override {
        record_->options[key] = value;
        return note("setOption", key, value);
    }
    u32 getOption(const char* key, char* value, u32* length) override {
        // A key that was never set gets an empty entry in options by being asked for. A value that
        // is too long is cut to fit with its terminator, and *length stays as it was.
        if (value && *length) std::snprintf(value, *length, "%s", record_->options[key].c_str());
        return note("getOption", key);
    }

    u32 isFileOutput(u32* isFile) override {
        *isFile = 0;
        return note("isFileOutput");
    }
    u32 writeComment(const char* text) override { return note("writeComment", text); }
    u32 writeHeader(const char* text) override { return note("writeHeader", text); }
    u32 scanEndState(u32 mode, std::int32_t state) override { return note("scanEndState", mode, state); }
    u32 startOperation(u32 retry) override { return note("startOperation", retry); }

private:
    // Writes the call as text, so note("setPin", 2, 1) adds "setPin(2, 1)", and returns the status
    // that the test has set under that name, or success. While isRecording is false it returns
    // success without looking at statuses.
    template <class... Arguments>
    u32 note(const char* operation, const Arguments&... arguments) {
        if (!record_->isRecording) return PELJTAG_SUCCESS;
        std::string text;
        [[maybe_unused]] const auto add = [&](const auto& argument) {
            if (!text.empty()) text += ", ";
            // Numbers must go through to_string: appended directly, the u8 of setLockFlag() would
            // become a character with that code.
            if constexpr (std::is_integral_v<std::remove_cvref_t<decltype(argument)>>)
                text += std::to_string(argument);
            else
                text += argument;
        };
        (add(arguments), ...);
        record_->calls.push_back(operation + ('(' + text + ')'));
        const auto status = record_->statuses.find(operation);
        return status == record_->statuses.end() ? PELJTAG_SUCCESS : status->second;
    }

    // Spells out the constant that the engine asks for as real TDI bytes, so that reads take the
    // same path as other shifts: 12 bits of ones become the two bytes ff ff.
    u32 read(const char* operation, u32 device, bool ones, u8* tdo, u32 bits, u32 exit) {
        const std::vector<u8> tdi((bits + 7) / 8, ones ? 0xFF : 0);
        return shift(operation, device, tdi.data(), tdo, bits, exit);
    }

    u32 shift(const char* operation, u32 device, const u8* tdi, u8* tdo, u32 bits, u32 exit,
              const u8* tdiMask = nullptr, const u8* tdoMask = nullptr) {
        // Leaves before onShift and the echo, so TDO keeps whatever the caller had in it.
        if (!record_->isRecording) return PELJTAG_SUCCESS;
        // Copies TDI first. The answer may then overwrite the caller's buffer, even if TDI and TDO
        // are the same, and the record still shows what was shifted in.
        const RecordedShift shift{operation, device,  bits,   exit, {tdi, tdi + (bits + 7) / 8},
                                  tdo,       tdiMask, tdoMask};
        if (record_->onShift) {
            record_->onShift(shift);
        } else if (tdo) {
            // Echoes whole bytes and ignores the masks.
            std::memmove(tdo, shift.tdi.data(), shift.tdi.size());
        }
        std::string digits;
        // The first byte holds the lowest bits, so going backwards makes the digits read as one
        // number: ff 0f becomes 0fff.
        for (auto byte = shift.tdi.rbegin(); byte != shift.tdi.rend(); ++byte)
            platform::appendHexByte(digits, *byte, platform::kLowerHexDigits);
        // The status is looked up after the answer was given, so a shift that is set to fail has
        // still filled TDO.
        return note(operation, device, std::to_string(bits) + " bits", "tdi " + digits,
                    "exit " + std::to_string(exit));
    }

    void say(u32 type, const char* text) {
        if (callbacks.sessionMessage) callbacks.sessionMessage(handle_, type, text);
    }
    // The engine's callback takes a va_list, so the variable arguments are packed here and
    // released after the call.
    static void log(u32 level, const char* format, ...) {
        std::va_list arguments;
        va_start(arguments, format);
        if (callbacks.log) callbacks.log(level, format, arguments);
        va_end(arguments);
    }

    // Used until openTarget() is given a record, and for good if it never is.
    RecordedTarget own_;
    // Not owned, and closeTarget() doesn't reset it: the test's record must outlive the last call
    // to the plug-in. EngineTest keeps to this by destroying its sessions before its members go.
    RecordedTarget* record_ = &own_;
    u32 handle_ = 0;
};

}  // namespace

PelPluginInterface::PelPlugin* PelPlugin_create() { return new RecordingPlugin; }
void PelPlugin_destroy(PelPluginInterface::PelPlugin* plugin) { delete plugin; }
void PelPlugin_loaded() {}
void PelPlugin_unloaded() {}
// Copies the table, so the engine's own need not stay alive.
void PelPlugin_setCallbacks(const PelPluginCallbacks* table) { callbacks = *table; }
std::uint32_t PelPlugin_getPelPluginVersion() {
    const char* const other = std::getenv("RECORDER_VERSION");
    // Lets a test pose as a plug-in of another version. Base 0 accepts decimal and hexadecimal, so
    // "0x10" is 16.
    return other ? static_cast<std::uint32_t>(std::strtoul(other, nullptr, 0)) : kPelPluginVersion;
}
