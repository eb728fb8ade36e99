#include "cable/comm/null/NullCable.h"

#include <algorithm>

#include "cable/support/bits/Bits.h"
#include "platform/bytes/HexDigits.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;

const char* suffixOf(MODE_TYPE mode) {
    return mode == MODE_BS ? "_BS" : mode == MODE_SS ? "_SS" : mode == MODE_SM ? "_SM" : "";
}

std::string_view firstOf(const char* text, int length) {
    return {orEmpty(text), text ? static_cast<std::size_t>(std::max(length, 0)) : 0};
}

}  // namespace

bool NullCable::open(const char* portName, int portNumber, int speed, MODE_TYPE mode, bool, bool) {
    portName_ = std::string(portName) + suffixOf(mode);
    portNumber_ = portNumber;
    speed_ = speed;
    cableName_ = "NULL";
    return file_.open(portName_, ReportedFile::Start::Empty, ReportedFile::Links::Refuse) &&
           log("Opening Null Cable.\n");
}

void NullCable::close(bool) {
    log("Closing Null Cable.\n");
    file_.close();
}

bool NullCable::put(std::string_view text) {
    if (!file_.isOpen()) return true;
    file_.write(text);
    return file_.flush();
}

bool NullCable::logBytes(const std::uint8_t* data, int count) {
    constexpr int kBytesInLine = 16;
    std::string text;
    for (int i = 0; data && i < count; ++i) {
        platform::appendHexByte(text, data[i]);
        text += (i + 1) % kBytesInLine == 0 ? " \n" : " ";
    }
    return put(text + '\n');
}

int NullCable::shownBytes(int bits, const char* limitSetting, const char* traceFormat) const {
    const std::optional<int> limit = numberSetting(limitSetting);
    const int count = std::clamp(limit.value_or(INT32_MAX), 0, byteCount(bits));
    if (limit && traceFormat) trace_.print(traceFormat, count);
    return count;
}

bool NullCable::read(std::uint8_t scanMode, std::uint8_t* data, int bits) {
    const int count =
        shownBytes(bits, "DOR_TAMBOR_ENV_NULL_CABLE_READ_COUNT", "Maximum read bytes to display = %d\n");
    return log("Read. Mode = %02Xh Size = %d bits.\n", scanMode, bits) &&
           (bits == 0 || logBytes(data, count));
}

bool NullCable::write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
                      const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) {
    const int tdiBytes =
        shownBytes(bits, "DOR_TAMBOR_ENV_NULL_CABLE_WRITE_COUNT", "Maximum bytes to write = %d\n");
    const int tdoBytes = shownBytes(tdoBits, "TAMBOR_ENV_NULL_CABLE_WRITE_COUNT", nullptr);
    return log("Write -> Mode = %02X.\n", scanMode) &&
           (bits == 0 || (log("TDIDATA -> BitLength = %d.\n", bits) && logBytes(tdi, tdiBytes))) &&
           (!tdiMask || (log("TDIMASK -> BitLength = %d.\n", bits) && logBytes(tdiMask, tdiBytes))) &&
           (tdoBits == 0 || (log("TDODATA -> BitLength = %d.\n", tdoBits) && logBytes(tdo, tdoBytes))) &&
           (!tdoMask || (log("TDOMASK -> BitLength = %d.\n", tdoBits) && logBytes(tdoMask, tdoBytes)));
}

std::uint8_t NullCable::readPin(int pin) {
    log("Read Pin %d.\n", pin);
    return 0;
}

bool NullCable::pulsePin(int pin, int count) {
    trace_.print("Enter NullCable::pulsePin, pin = %d, count = %d\n", pin, count);
    log("Pulse Pin %d, Count = %d\n", pin, count);
    trace_.print("Exit NullCable::pulsePin, status = %d\n", false);
    return false;
}

bool NullCable::waitTime(TAP_STATE state, std::uint32_t microseconds, bool) {
    trace_.print("Enter NullCable::waitTime = %ld us State = %d\n", microseconds, state);
    trace_.print("Exit NullCable::waitTime\n");
    return log("WaitTime = %ld microseconds State = %d\n", microseconds, state);
}

bool NullCable::waitTime(std::uint32_t microseconds, bool) {
    trace_.print("Enter NullCable::waitTime = %ld us\n", microseconds);
    trace_.print("Exit NullCable::waitTime\n");
    return log(exitsAtWait_ ? "ClockRepeat = %ld\n" : "WaitTime = %ld microseconds\n", microseconds);
}

void NullCable::setWaitTimeAndRetries(std::uint32_t microseconds, std::uint8_t) {
    trace_.print("Enter NullCable::setWaitTime = %ld us\n", microseconds);
    log("setWaitTime = %ld microseconds\n", microseconds);
    trace_.print("Exit NullCable::setWaitTime\n");
}

void NullCable::writeComment(const char* text, int length) {
    trace_.print("Enter NullCable::writeComment\n");
    put(firstOf(text, length));
    trace_.print("Exit NullCable::writeComment\n");
}

bool NullCable::writeHeader(const char* text, int length) {
    trace_.print("Enter NullCable::writeHeader\n");
    trace_.print("Exit NullCable::writeHeader\n");
    return put(firstOf(text, length));
}

bool NullCable::startOperation(int retry) {
    trace_.print("Enter NullCable::startOperation, retry = %d\n", retry);
    trace_.print("Exit NullCable::startOperation, status = %d\n", true);
    return log("Start Operation, Retry =  %d\n", retry);
}

bool NullCable::scanEndState(SCAN_MODE scanMode, TAP_STATE state) {
    return log("Scan End State = %d, Mode = %02Xh.\n", state, scanMode);
}

bool NullCable::setCableOption(const char* key, const char* value) {
    if (equalWithoutCase(key, "exit_rti")) exitsAtWait_ = isTrue(value);
    if (equalWithoutCase(key, "vfs_over-current_fault")) hasOverCurrent_ = isTrue(value);
    if (equalWithoutCase(key, "check_pd_resistor")) hasPullDown_ = isTrue(value);
    return log("setCableOption : option = %s > value = %s\n", key, value);
}

const char* NullCable::getCableOption(const char* key) {
    if (equalWithoutCase(key, "hw_timer")) {
        log("getCableOption : Option = %s\n", key);
        return "true";
    }
    if (equalWithoutCase(key, "cable_type")) return "null";
    return textOf((equalWithoutCase(key, "vfs_over-current_fault") && hasOverCurrent_) ||
                  (equalWithoutCase(key, "check_pd_resistor") && hasPullDown_));
}

bool NullCable::navigateTAP(std::uint8_t from, std::uint8_t to) {
    return log("Navigate TAP : Start state = 0x%02X, End state = 0x%02X\n", from, to);
}

}  // namespace DorCommNS
