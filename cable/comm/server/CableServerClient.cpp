#include "cable/comm/server/CableServerClient.h"

#include <algorithm>
#include <vector>

#include "cable/support/ErrorCode.h"
#include "cable/support/Messages.h"
#include "cable/support/bits/Bits.h"
#include "cable/support/host/CPortResources.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;
using enum ServerLink::Road;
using platform::Timeout;

enum Request : std::uint8_t {
    kLock = 1,
    kUnlock = 2,
    kOpen = 3,
    kClose = 4,
    kGetInfo = 5,
    kSetOption = 6,
    kGetOption = 7,
    kSetSpeed = 8,
    kGetPortResources = 11,
    kGetSpeedTable = 12,
    kRunDiagnostics = 16,
    kIsConnected = 17,
    kRead = 32,
    kWrite = 33,
    kReadPin = 36,
    kSetPin = 37,
    kPulsePin = 38,
    kUpdatePins = 39,
    kStartOperation = 48,
    kNavigate = 49,
    kSetWaitTimeAndRetries = 50,
    kGotoState = 52,
    kWaitTime = 53,
    kWaitTimeInState = 54,
    kWaitTck = 55,
    kRunCableCommand = 64,
    kCheck = 'p',
};

// Follows the opcode of the first request of a connection.
constexpr std::uint8_t kMode = MODE_BS;

constexpr std::int32_t kMostEntries = 1024;
constexpr std::size_t kLongestOption = 31;

constexpr Timeout kQuick{0};
// Opening and testing a cable may update it, for half an hour.
constexpr Timeout kAnyTime = platform::kNoTimeout;

Timeout timeOfWait(std::uint64_t microseconds) {
    return std::chrono::ceil<Timeout>(std::chrono::microseconds(microseconds));
}

// For what a working cable never refuses.
bool isDone(ServerLink& reply) { return reply.readBool() || failWith(kTransferFailed); }

Timeout timeOfClocks(std::int64_t count) {
    constexpr std::uint64_t kMicrosecondsOfSlowestClock = 20;
    return timeOfWait(static_cast<std::uint64_t>(std::max<std::int64_t>(count, 0)) *
                      kMicrosecondsOfSlowestClock);
}

}  // namespace

CableServerClient::CableServerClient(const std::string& host, int port, bool usesPipe,
                                     const ServerLink::Patience& patience)
    : link_(host, port, patience), host_(host), usesPipe_(usesPipe) {}

bool CableServerClient::checkServer() {
    if (connect()) return link_.ask(Socket, kQuick, kCheck, kMode).readBool();
    CABLE_MESSAGE.issueStatus(" Please run RadedEvidov in host %s.\n", host_);
    return false;
}

bool CableServerClient::lock() {
    const std::int32_t isFromAfar = !equalWithoutCase(host_, "localhost");
    return link_.ask(NewConnection, kQuick, kLock, kMode, isFromAfar, std::int32_t{usesPipe_}).readBool();
}

// The lock outlives a connection that broke, and would keep everybody from the cable.
bool CableServerClient::unlock() {
    if (!link_.isConnected() && !link_.ask(NewConnection, kQuick, kCheck, kMode).readBool()) return false;
    return link_.ask(Present, kQuick, kUnlock).readBool();
}

bool CableServerClient::resume() {
    if (speed_ > 0) setCableSpeed(speed_);
    return !isPowered_ ||
           (setCableOption("skip_cable_status_check", "true") && setCableOption("power", "true"));
}

bool CableServerClient::waitTck(std::uint32_t count) {
    return link_.ask(Present, timeOfClocks(count), kWaitTck, count).readBool();
}

bool CableServerClient::setCable(const char* portName, int portNumber, int speed, MODE_TYPE mode,
                                 bool exclusive, const char*, bool) {
    speed_ = speed;
    const bool isOpen =
        link_.ask(NewConnection, kAnyTime, kOpen, kMode, portName, portNumber, speed, mode, exclusive)
            .readBool();
    if (isOpen && usesPipe_) link_.openPipe();
    return isOpen;
}

void CableServerClient::close(bool appExit) {
    link_.ask(NewConnection, kQuick, kClose, kMode, appExit).readBool();
}

bool CableServerClient::readStatusAndBits(ServerLink& reply, std::uint8_t* data, int bits) {
    const bool status = reply.readBool();
    reply.readBytes(data, byteCount(bits));
    return status && reply.isGood();
}

bool CableServerClient::read(std::uint8_t scanMode, std::uint8_t* data, int bits) {
    if (bits < 0 || (bits > 0 && !data)) return false;
    ServerLink& reply = link_.ask(Present, timeOfClocks(bits), kRead, scanMode, bits);
    return readStatusAndBits(reply, data, bits) || failWith(kTransferFailed);
}

bool CableServerClient::getInfo(CableInfo& info) {
    ServerLink& reply = link_.ask(NewConnection, kQuick, kGetInfo, kMode);
    CableInfo told = info;
    const auto takeText = [&](void (CableInfo::*set)(const char*)) {
        if (const std::string text = reply.readText(); !text.empty()) (told.*set)(text.c_str());
    };
    const bool status = reply.readBool();
    takeText(&CableInfo::setPortName);
    told.setPortNumber(reply.readInt());
    told.setPortSpeed(reply.readInt());
    takeText(&CableInfo::setCableName);
    told.setFlags(static_cast<unsigned>(reply.readInt()));
    takeText(&CableInfo::setESN);
    takeText(&CableInfo::setAlias);
    takeText(&CableInfo::setServerName);
    if (reply.isGood()) info = told;
    return status && reply.isGood();
}

bool CableServerClient::setPin(int pin, int value) {
    return isDone(link_.ask(Present, kQuick, kSetPin, pin, value));
}

std::uint8_t CableServerClient::readPin(int pin) {
    return link_.ask(Present, kQuick, kReadPin, pin).readByte();
}

bool CableServerClient::updatePins(MODE_TYPE mode, bool flag) {
    return link_.ask(Present, kQuick, kUpdatePins, mode, flag).readBool();
}

bool CableServerClient::pulsePin(int pin, int count) {
    return isDone(link_.ask(Present, timeOfClocks(count), kPulsePin, pin, count));
}

bool CableServerClient::waitTime(TAP_STATE state, std::uint32_t microseconds, bool flag) {
    return isDone(link_.ask(Present, timeOfWait(microseconds), kWaitTimeInState, state, microseconds, flag));
}

bool CableServerClient::waitTime(std::uint32_t microseconds, bool flag) {
    return isDone(link_.ask(Present, timeOfWait(microseconds), kWaitTime, microseconds, flag));
}

void CableServerClient::setWaitTimeAndRetries(std::uint32_t microseconds, std::uint8_t retries) {
    // Each attempt waits twice, up to four times as long as at first.
    constexpr std::uint64_t kWaitsOfAttempt = 8;
    programmingTime_ = timeOfWait(kWaitsOfAttempt * microseconds * (retries + 1u));
    link_.ask(Present, kQuick, kSetWaitTimeAndRetries, microseconds, retries).readBool();
}

bool CableServerClient::write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits,
                              const std::uint8_t* tdiMask, const std::uint8_t* tdo, int tdoBits,
                              const std::uint8_t* tdoMask) {
    using Bits = ServerLink::OptionalBits;
    if (bits < 0 || tdoBits < 0) return false;
    const bool programs = scanMode == BS_START_Fenwick_PROGRAM || scanMode == BS_ATOMIC_Fenwick_PROGRAM;
    const Timeout work = timeOfClocks(std::max(bits, tdoBits)) + (programs ? programmingTime_ : kQuick);
    ServerLink& reply = link_.ask(Present, work, kWrite, scanMode, bits, Bits{tdi, bits}, Bits{tdiMask, bits},
                                  tdoBits, Bits{tdo, tdoBits}, Bits{tdoMask, tdoBits});
    return scanMode <= BS_ATOMIC_IR_SCAN ? isDone(reply) : reply.readBool();
}

bool CableServerClient::startOperation(int retry) {
    return link_.ask(Present, kQuick, kStartOperation, retry).readBool();
}

bool CableServerClient::setCableOption(const char* key, const char* value) {
    if (equalWithoutCase(orEmpty(key), "svf_no_freq_statement")) return true;
    // The serial number is told before the cable is open.
    if (equalWithoutCase(orEmpty(key), "esn"))
        return link_.ask(NewConnection, kQuick, kSetOption, kMode, key, value).readBool();
    if (equalWithoutCase(orEmpty(key), "power")) isPowered_ = isTrue(value);
    // A server may know only this word for it. The two options that take any text keep theirs.
    const bool isText =
        equalWithoutCase(orEmpty(key), "alias") || equalWithoutCase(orEmpty(key), "server_name");
    if (!isText && isTrue(value)) value = textOf(true);
    return link_.ask(Present, kQuick, kSetOption, key, value).readBool();
}

const char* CableServerClient::getCableOption(const char* key) {
    if (equalWithoutCase(orEmpty(key), "power")) return textOf(isPowered_);
    optionReply_ = link_.ask(Present, kQuick, kGetOption, key).readText().substr(0, kLongestOption);
    return optionReply_.empty() ? kNotSupported : optionReply_.c_str();
}

bool CableServerClient::navigateTAP(std::uint8_t from, std::uint8_t to) {
    return isDone(link_.ask(Present, kQuick, kNavigate, from, to));
}

bool CableServerClient::isConnected(bool report) {
    return link_.ask(Present, kQuick, kIsConnected, report).readBool();
}

bool CableServerClient::runDiagnostics() { return link_.ask(Present, kAnyTime, kRunDiagnostics).readBool(); }

bool CableServerClient::gotoState(TAP_STATE state) {
    return link_.ask(Present, kQuick, kGotoState, state).readBool();
}

int CableServerClient::setCableSpeed(int speed) {
    speed_ = speed;
    return link_.ask(Present, kQuick, kSetSpeed, speed).readInt();
}

bool CableServerClient::getPortResources(const char* kind, std::list<PortResource*>& ports) {
    ServerLink& reply = link_.ask(NewConnection, kQuick, kGetPortResources, kMode, kind);
    const bool status = reply.readBool();
    std::vector<PortResource> told;
    for (std::int32_t left = reply.readCount(kMostEntries); left > 0 && reply.isGood(); --left) {
        PortResource& port = told.emplace_back();
        port.setPortDisplayName(reply.readText());
        port.setPortName(reply.readText());
        port.setBaseStartAddress(reply.readInt());
        port.setBaseEndAddress(reply.readInt());
        port.setEcpStartAddress(reply.readInt());
        port.setEcpEndAddress(reply.readInt());
    }
    if (!reply.isGood()) return false;
    for (const PortResource& port : told) ports.push_back(new PortResource(port));
    return status;
}

bool CableServerClient::deletePortResources(std::list<PortResource*>& ports) {
    CPortResources::deletePortResources(ports);
    return true;
}

bool CableServerClient::getSpeedTable(std::list<int>& speeds, int maxSpeed) {
    ServerLink& reply = link_.ask(NewConnection, kQuick, kGetSpeedTable, kMode, maxSpeed);
    const bool status = reply.readBool();
    speeds.clear();
    for (std::int32_t left = reply.readCount(kMostEntries); left > 0 && reply.isGood(); --left)
        speeds.push_back(reply.readInt());
    if (!reply.isGood()) speeds.clear();
    return status && reply.isGood();
}

bool CableServerClient::runCableCommand(std::uint8_t command, int bits, std::uint8_t* data, int readBits,
                                        std::uint8_t* readData, int acknowledge, int, const std::uint8_t*) {
    if (bits < 0 || readBits < 0 || (bits > 0 && !data) || (readBits > 0 && !readData)) return false;
    const std::span<const std::uint8_t> stream(data, 2 * static_cast<std::size_t>(byteCount(bits)));
    return readStatusAndBits(link_.ask(Present, timeOfClocks(bits), kRunCableCommand, command, bits, stream,
                                       readBits, acknowledge),
                             readData, readBits);
}

}  // namespace DorCommNS
