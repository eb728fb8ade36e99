#include "cable/comm/CommManager.h"

#include <algorithm>

#include "cable/comm/files/StatementFile.h"
#include "cable/comm/stream/ScanTranslator.h"
#include "cable/support/ErrorCode.h"
#include "cable/support/Messages.h"
#include "cable/support/bits/Bits.h"
#include "cable/support/host/CPortResources.h"
#include "foundation/thread/WorkLimit.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;

const std::uint8_t* reversedCopy(std::vector<std::uint8_t>& copy, const std::uint8_t* data, int bits) {
    if (!data || bits <= 0) return nullptr;
    copy.assign(data, data + byteCount(bits));
    reverseBytes(copy.data(), byteCount(bits));
    return copy.data();
}

}  // namespace

CommManager::CommManager()
    : reversesBits_(settingIs("DOR_TAMBOR_REVERSE_BITS", "ON")),
      mirrors_(setting("DOR_TAMBOR_SHOWSVFINLOG")) {}

bool CommManager::setCable(const char* portName, int portNumber, int speed, MODE_TYPE mode, bool exclusive,
                           const char*, bool flag) {
    const bool addsLog = portNumber >= 0 && equalWithoutCase(portName, "NULL") && hasCable();
    if (!addsLog) close(false);
    if (portNumber < 0) {
        if (!fileSide_.open(portName, portNumber, speed, mode, exclusive, flag)) return false;
        state_ = State::File;
        return true;
    }
    if (!cableSide_.open(portName, portNumber, speed, mode, exclusive, flag)) return false;
    if (addsLog) return true;
    state_ = State::Cable;
    if (mirrors_) fileSide_.open(StatementFile::kMirrorName, kNewFile, speed, mode, exclusive, flag);
    if (cableSide_.needsUpdate(0)) {
        const Port::WorkLimit none;  // half an update would leave the cable useless
        cableSide_.updateCable(0);
    }
    // A Sorrel is opened anew for its update, and again behind it.
    if (!cableSide_.isOpen()) close(false);
    return hasCable();
}

void CommManager::close(bool appExit) {
    if (hasCable()) cableSide_.close(appExit);
    fileSide_.close(appExit);
    state_ = State::Closed;
}

// On the side that is open. Neither the mirror's answer counts nor its ErrorCode, which would end an update.
template <class Operation>
bool CommManager::mirrored(Operation operation) {
    const bool isDone = operation(side());
    if (hasCable() && mirrors_) {
        const unsigned error = takeLastError();
        operation(fileSide_);
        failWith(error);
    }
    return isDone;
}

bool CommManager::read(std::uint8_t scanMode, std::uint8_t* data, int bits) {
    if (!mirrored([&](CommIo& side) { return side.read(scanMode, data, bits); })) return false;
    if (data && (scanMode != BS_READ_TDO || reversesBits_)) reverseBytes(data, byteCount(bits));
    return true;
}

bool CommManager::write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
                        const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) {
    if (scanMode != SM_WRITE_BYTES && (reversesBits_ || !ScanTranslator::knows(scanMode))) {
        tdi = reversedCopy(reversed_[0], tdi, bits);
        tdiMask = reversedCopy(reversed_[1], tdiMask, bits);
        tdo = reversedCopy(reversed_[2], tdo, tdoBits);
        tdoMask = reversedCopy(reversed_[3], tdoMask, tdoBits);
    }
    return mirrored([&](CommIo& side) {
        // Most scans of a cable bring only room for TDO, whose old content a player of the mirror mustn't
        // expect.
        const bool expects = &side == &this->side() || ScanTranslator::compares(scanMode);
        return expects ? side.write(scanMode, tdi, bits, tdiMask, tdo, tdoBits, tdoMask)
                       : side.write(scanMode, tdi, bits, tdiMask, nullptr, 0, nullptr);
    });
}

bool CommManager::getInfo(CableInfo& info) {
    if (state_ != State::Closed) return side().getInfo(info);
    info.setPortName("NONE");
    return true;
}

bool CommManager::setPin(int pin, int value) {
    return mirrored([&](CommIo& side) { return side.setPin(pin, value); });
}

bool CommManager::pulsePin(int pin, int count) {
    return mirrored([&](CommIo& side) { return side.pulsePin(pin, count); });
}

bool CommManager::pulseTck(std::uint32_t count) {
    constexpr std::uint32_t kMostPulses = INT32_MAX;
    for (; count > kMostPulses; count -= kMostPulses) {
        if (!cableSide_.pulsePin(CABLE_PIN_TCK, kMostPulses)) return false;
    }
    return cableSide_.pulsePin(CABLE_PIN_TCK, static_cast<int>(count));
}

bool CommManager::waitTck(TAP_STATE state, std::uint32_t count) {
    return mirrored(
        [&](CommIo& side) { return &side == &cableSide_ ? pulseTck(count) : side.waitTck(state, count); });
}

bool CommManager::waitTck(std::uint32_t count) {
    return mirrored(
        [&](CommIo& side) { return &side == &cableSide_ ? pulseTck(count) : side.waitTck(count); });
}

bool CommManager::waitTime(TAP_STATE state, std::uint32_t microseconds, bool flag) {
    return mirrored([&](CommIo& side) { return side.waitTime(state, microseconds, flag); });
}

bool CommManager::waitTime(std::uint32_t microseconds, bool flag) {
    return mirrored([&](CommIo& side) { return side.waitTime(microseconds, flag); });
}

void CommManager::setWaitTimeAndRetries(std::uint32_t microseconds, std::uint8_t retries) {
    cableSide_.setWaitTimeAndRetries(microseconds, retries);
    fileSide_.setWaitTimeAndRetries(microseconds, retries);
}

void CommManager::writeComment(const char* text, int length) {
    mirrored([&](CommIo& side) {
        side.writeComment(text, length);
        return true;
    });
}

bool CommManager::writeHeader(const char* text, int length) {
    return mirrored([&](CommIo& side) { return side.writeHeader(text, length); });
}

bool CommManager::setCallbackFunction(ProgressFunction function) {
    progress_.setFunction(function);
    return true;
}

bool CommManager::scanEndState(SCAN_MODE scanMode, TAP_STATE state) {
    return mirrored([&](CommIo& side) { return side.scanEndState(scanMode, state); });
}

bool CommManager::setCableOption(const char* key, const char* value) {
    if (isFileOutput() || equalWithoutCase(key, "svf_no_freq_statement"))
        return fileSide_.setCableOption(key, value);
    // Without it the mirror would take every scan for one of data.
    if (equalWithoutCase(key, "set_shift_mode")) fileSide_.setCableOption(key, value);
    return cableSide_.setCableOption(key, value);
}

const char* CommManager::getCableOption(const char* key) {
    if (!equalWithoutCase(key, "class_driver_enabled")) return side().getCableOption(key);
    if (!setting("DOR_TAMBOR_USE_CLASS_DRIVER")) return "false";
    CABLE_MESSAGE.issueStatus(" CLASS DRIVER check is true in CommManager::getCableOption.\n");
    return "true";
}

bool CommManager::navigateTAP(std::uint8_t from, std::uint8_t to) {
    return mirrored([&](CommIo& side) { return side.navigateTAP(from, to); });
}

bool CommManager::isConnected(bool report) {
    if (state_ != State::Closed) return side().isConnected(report);
    if (report)
        CABLE_MESSAGE.issueStatus("Cable output is not connected. Please select the desired output cable.\n");
    return false;
}

bool CommManager::runDiagnostics() {
    if (state_ != State::Closed) return cableSide_.runDiagnostics();
    CABLE_MESSAGE.issueStatus("Cable output is not selected. Please select the desired output cable.\n");
    return false;
}

bool CommManager::getPortResources(const char* kind, std::list<PortResource*>& ports) {
    return CPortResources().getPortResources(kind, ports);
}

bool CommManager::deletePortResources(std::list<PortResource*>& ports) {
    CPortResources::deletePortResources(ports);
    return true;
}

bool CommManager::runCableCommand(std::uint8_t command, int bits, std::uint8_t* data, int readBits,
                                  std::uint8_t* readData, int acknowledge, int extraCount,
                                  const std::uint8_t* extra) {
    return hasCable() && cableSide_.runCableCommand(command, bits, data, readBits, readData, acknowledge,
                                                    extraCount, extra);
}

}  // namespace DorCommNS
