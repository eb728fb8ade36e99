#include "cable/plugins/dvc/DVCSocket.h"

#include "cable/plugins/base/ShiftProgress.h"
#include "platform/bytes/BitCopy.h"
#include "platform/settings/Truth.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <new>
#include <utility>

static_assert(std::endian::native == std::endian::little, "numbers go to the server as they are in memory");

namespace PelPluginInterface {
namespace {

constexpr std::uint32_t kLeastVectorBytes = 32;
constexpr std::uint32_t kMostVectorBytes = 16 << 20;  // whatever a server could take

// For the other devices of the longest chain.
constexpr std::array<std::uint8_t, platform::bytesOfBits(JtagChain::kMostDevices)> kPadding{};

std::span<const std::uint8_t> bytesOf(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

std::span<const std::uint8_t> bytesOf(const std::uint32_t& number) {
    return {reinterpret_cast<const std::uint8_t*>(&number), sizeof number};
}

}  // namespace

DVCSocket::~DVCSocket() {
    if (isOpened()) closeTarget();
}

std::uint32_t DVCSocket::openTargetImpl(std::uint32_t argc, const char* const* argv,
                                        const PelPluginProgress*) {
    if (socket_.isOpen()) {
        sendMessage(PEL_MSG_ERROR, "Socket already opened!\n");
        return PELJTAG_FAILURE;
    }
    const char* type = findKey(argc, argv, "type");
    if (!type || !*type) {
        sendMessage(PEL_MSG_ERROR, "Invalid Target Type Argument\n");
        return PELJTAG_FAILURE;
    }
    server_ = {};
    if (!connect(findKey(argc, argv, "host"))) {
        sendMessage(PEL_MSG_ERROR, "Could not open socket\n");
        return PELJTAG_FAILURE;
    }
    sendMessage(PEL_MSG_INFO, "Socket opened successfully\n");
    if (agree(argc, argv) && !PELJTAG_FAILED(initializeTAP())) return PELJTAG_SUCCESS;
    closeTargetImpl();
    return PELJTAG_FAILURE;
}

bool DVCSocket::connect(const char* host) {
    const auto address = DVCHost::parse(host ? host : "");
    if (!address) return explain("connect(): cannot connect\n", std::string(host) + " names no port");
    socket_ = platform::Socket::connect(address->name, address->port, patience_.command, mayGoOn);
    return socket_.isOpen() ||
           explain("connect(): cannot connect\n", address->name + ":" + std::to_string(address->port) + ": " +
                                                      std::strerror(socket_.error()));
}

// Settles with the server how long vectors may be and how fast it clocks.
bool DVCSocket::agree(std::uint32_t argc, const char* const* argv) {
    const char* unchecked = findKey(argc, argv, "disableversioncheck");
    if (unchecked && platform::meansTrue(unchecked)) {
        sendMessage(PEL_MSG_DEBUG, "Version Check Disabled.");
    } else {
        if (!askInfo()) return false;
        const std::string version = std::to_string(server_.major) + "." + std::to_string(server_.minor);
        sendMessage(PEL_MSG_INFO, ("Connected to DVC Version: " + version + "\n").c_str());
        sendMessage(PEL_MSG_INFO,
                    ("Max Packet Byte Size: " + std::to_string(server_.vectorBytes) + "\n").c_str());
    }
    if (server_.vectorBytes < kLeastVectorBytes) {
        sendMessage(PEL_MSG_ERROR,
                    "Max packet byte size retrieved from DVC server is too small, requires a size "
                    "greater or equal to 32\n");
        return false;
    }
    if (const char* size = findKey(argc, argv, "maxpacketsize"); size && *size) {
        server_.vectorBytes = leadingNumber(size);
        sendMessage(PEL_MSG_INFO,
                    ("Override Max Packet Size: " + std::to_string(server_.vectorBytes) + "\n").c_str());
        if (server_.vectorBytes < kLeastVectorBytes) {
            sendMessage(PEL_MSG_ERROR,
                        "Override max packet byte Size is too small, use a size greater or equal to 32\n");
            return false;
        }
    }
    const char* period = findKey(argc, argv, "tckperiod");
    if (period && *period && !platform::isDigit(*period)) {
        sendMessage(PEL_MSG_ERROR, "The argument tckperiod is a number of nanoseconds\n");
        return false;
    }
    return setTckPeriod(period ? leadingNumber(period) : 0);
}

bool DVCSocket::askInfo() {
    printLog(5, "%s\n", "getinfo:");
    if (!send({bytesOf("getinfo:")}, patience_.command)) return false;
    const auto end = std::chrono::steady_clock::now() + patience_.command;
    constexpr std::size_t kLongestInfo = 128;
    std::string info;
    while (info.find('\n') == std::string::npos) {
        if (info.size() >= kLongestInfo) return breakOff("Invalid info string\n");
        std::array<char, kLongestInfo> piece;
        const auto left = std::chrono::ceil<platform::Timeout>(end - std::chrono::steady_clock::now());
        const std::size_t received = socket_.receiveSome(piece.data(), kLongestInfo - info.size(),
                                                         std::max(left, platform::Timeout::zero()));
        printLog(5, "recv(): read %d bytes\n", static_cast<int>(received));
        if (received == 0) return lose("recv() failed\n");
        info.append(piece.data(), received);
    }
    info.resize(info.find('\n'));
    printLog(5, "getinfo: %s\n", info.c_str());
    const auto server = DVCServerInfo::parse(info);
    if (!server) return breakOff("Invalid info string\n");
    server_ = *server;
    return true;
}

bool DVCSocket::setTckPeriod(std::uint32_t nanoseconds) {
    using namespace std::chrono_literals;
    slowestClock_ =
        std::clamp<std::chrono::microseconds>(std::chrono::microseconds(nanoseconds / 1000), 10us, 1s);
    if (nanoseconds == 0) return true;
    printLog(5, "%s\n", "settck:");
    std::uint32_t answer = 0;
    if (!send({bytesOf("settck:"), bytesOf(nanoseconds)}, patience_.command) ||
        !receive(&answer, sizeof answer, patience_.command)) {
        sendMessage(PEL_MSG_ERROR, "Unable to set TCK period\n");
        return false;
    }
    sendMessage(PEL_MSG_INFO, ("Requested TCK period: " + std::to_string(nanoseconds) +
                               "\nReceived TCK period: " + std::to_string(answer) + "\n")
                                  .c_str());
    return true;
}

// A server above version 1.0 wants to know that the connection ends.
void DVCSocket::sayGoodbye() {
    if (!socket_.isOpen() || std::pair(server_.major, server_.minor) <= std::pair(1u, 0u)) return;
    printLog(5, "%s\n", "close:");
    std::uint8_t answer = 0;
    if (!send({bytesOf("close:")}, patience_.command) || !receive(&answer, sizeof answer, patience_.command))
        return;
    printLog(5, "result: %u\n", answer);
    if (answer == 0) printLog(5, "Close Not Supported\n");
}

std::uint32_t DVCSocket::closeTargetImpl() {
    sayGoodbye();
    socket_.close();
    return PELJTAG_SUCCESS;
}

std::uint32_t DVCSocket::isConnectedImpl(std::uint32_t* connected) {
    if (!connected) return PELJTAG_INVALID_ARGUMENT;
    *connected = socket_.isOpen() && !socket_.isClosedByPeer();
    return PELJTAG_SUCCESS;
}

std::uint32_t DVCSocket::gotoTLR() { return navigateTAPImpl(PELJTAG_TEST_LOGIC_RESET, 0); }

std::uint32_t DVCSocket::navigateTAPImpl(std::uint32_t state, std::uint32_t clocks) {
    if (state >= PELJTAG_STATE_SIZE) {
        printLog(1, "<PelPlugin> There is no TAP state %u\n", state);
        return PELJTAG_INVALID_ARGUMENT;
    }
    // Further clocks must stay in the state: with TMS 1 in Test-Logic-Reset, with TMS 0 in the others.
    const std::uint8_t staying = state == PELJTAG_TEST_LOGIC_RESET ? 0xFF : 0x00;
    if (clocks > 0 && nextTapState(state, staying) != state) {
        printLog(1, "<PelPlugin> The TAP can't stay in %s for further clocks\n", tapStateName(state));
        return PELJTAG_INVALID_ARGUMENT;
    }
    const TapPath path = tapPath(m_tap.state(), state);
    const std::uint64_t total = std::uint64_t{path.clocks} + clocks;
    // About a second at a time, but the whole path.
    const auto slice = std::max<std::uint64_t>(std::chrono::seconds(1) / slowestClock_, path.clocks);
    const std::uint64_t most = std::min({total, clocksPerExchange(), slice});
    std::vector<std::uint8_t> tms(platform::bytesOfBits(most), staying), tdi(tms.size()), tdo(tms.size());
    tms[0] = path.tms | staying;
    for (std::uint64_t done = 0; done < total;) {
        const auto now = static_cast<std::uint32_t>(std::min(total - done, most));
        const std::size_t size = platform::bytesOfBits(now);
        if (!exchange(Bytes(tms).first(size), Bytes(tdi).first(size), tdo.data(), now))
            return PELJTAG_FAILURE;
        tms[0] = staying;
        done += now;
        m_tap.setState(state);
        if (done < total && !mayGoOn()) return giveUp();
    }
    return PELJTAG_SUCCESS;
}

std::uint32_t DVCSocket::shiftChainIRImpl(const std::uint8_t* tdi, std::uint8_t* tdo, const std::uint8_t*,
                                          const std::uint8_t*, std::uint32_t bits, std::uint32_t exitState,
                                          const PelPluginProgress* progress) {
    return shiftRegister(tdi, tdo, bits, exitState, PELJTAG_SHIFT_IR, progress);
}

std::uint32_t DVCSocket::shiftChainDRImpl(const std::uint8_t* tdi, std::uint8_t* tdo, const std::uint8_t*,
                                          const std::uint8_t*, std::uint32_t bits, std::uint32_t exitState,
                                          const PelPluginProgress* progress) {
    return shiftRegister(tdi, tdo, bits, exitState, PELJTAG_SHIFT_DR, progress);
}

std::uint32_t DVCSocket::shiftRegister(const std::uint8_t* tdi, std::uint8_t* tdo, std::uint32_t bits,
                                       std::uint32_t exitState, std::uint32_t shiftState,
                                       const PelPluginProgress* progress) {
    if ((!tdi && !tdo && bits > 0) || exitState >= PELJTAG_STATE_SIZE) return PELJTAG_INVALID_ARGUMENT;
    if (!tdi) {
        std::memset(tdo, 0, platform::bytesOfBits(bits));
        tdi = tdo;
    }
    if (m_tap.state() != shiftState) {
        const std::uint32_t status = navigateTAPImpl(shiftState, 0);
        if (PELJTAG_FAILED(status)) return status;
    }
    const bool leave = exitState != shiftState;
    if (bits > 0 && !transfer(tdi, tdo, bits, leave, progress)) return abandonShift(exitState);
    return m_tap.state() == exitState ? PELJTAG_SUCCESS : navigateTAPImpl(exitState, 0);
}

std::uint32_t DVCSocket::readDeviceDRImpl(std::uint32_t device, bool tdiOnes, std::uint8_t* tdo,
                                          const std::uint8_t* tdoMask, std::uint32_t bits,
                                          std::uint32_t exitState, const PelPluginProgress* progress) {
    if (!tdo || tdiOnes || !goesInParts(device, bits)) {
        return PelPluginBase::readDeviceDRImpl(device, tdiOnes, tdo, tdoMask, bits, exitState, progress);
    }
    std::memset(tdo, 0, bits / 8);
    platform::copyBits(tdo, bits - bits % 8, kPadding.data(), 0, bits % 8);
    return shiftInParts(drPadding(device, exitState, true), tdo, tdo, bits, exitState, progress);
}

std::uint32_t DVCSocket::writeDeviceDRImpl(std::uint32_t device, const std::uint8_t* tdi,
                                           const std::uint8_t* tdiMask, std::uint32_t bits,
                                           std::uint32_t exitState, const PelPluginProgress* progress) {
    if (!tdi || !goesInParts(device, bits)) {
        return PelPluginBase::writeDeviceDRImpl(device, tdi, tdiMask, bits, exitState, progress);
    }
    return shiftInParts(drPadding(device, exitState, false), tdi, nullptr, bits, exitState, progress);
}

std::uint32_t DVCSocket::shiftDeviceDRImpl(std::uint32_t device, const std::uint8_t* tdi, std::uint8_t* tdo,
                                           const std::uint8_t* tdiMask, const std::uint8_t* tdoMask,
                                           std::uint32_t bits, std::uint32_t exitState,
                                           const PelPluginProgress* progress) {
    if (!tdi || !tdo || !goesInParts(device, bits)) {
        return PelPluginBase::shiftDeviceDRImpl(device, tdi, tdo, tdiMask, tdoMask, bits, exitState,
                                                progress);
    }
    return shiftInParts(drPadding(device, exitState, true), tdi, tdo, bits, exitState, progress);
}

bool DVCSocket::goesInParts(std::uint32_t device, std::uint32_t bits) const {
    return bits > clocksPerExchange() && chain().irLengthsKnown() && device < chain().count();
}

// A shift to one device that needs several exchanges anyway goes out as padding, data and padding. So the
// caller's bits neither move nor need a second buffer.
std::uint32_t DVCSocket::shiftInParts(const ChainPadding& padding, const std::uint8_t* tdi, std::uint8_t* tdo,
                                      std::uint32_t bits, std::uint32_t exitState,
                                      const PelPluginProgress* progress) {
    const auto pad = [this](std::uint32_t count, std::uint32_t end) {
        return count == 0 ? PELJTAG_SUCCESS
                          : shiftRegister(kPadding.data(), nullptr, count, end, PELJTAG_SHIFT_DR, nullptr);
    };
    const std::uint32_t afterData = padding.behind > 0 ? std::uint32_t{PELJTAG_SHIFT_DR} : exitState;
    const std::uint8_t last = tdo ? tdo[(bits - 1) / 8] : 0;
    std::uint32_t status = pad(padding.before, PELJTAG_SHIFT_DR);
    if (!PELJTAG_FAILED(status)) {
        status = shiftRegister(tdi, tdo, bits, afterData, PELJTAG_SHIFT_DR, progress);
    }
    status = PELJTAG_FAILED(status) ? abandonShift(exitState) : pad(padding.behind, exitState);
    // The spare bits of the last byte stay the caller's.
    if (tdo && bits % 8 != 0) platform::copyBits(tdo, bits, &last, bits % 8, 8 - bits % 8);
    return status;
}

// Fails, but ends the scan where it was meant to end, so that the next one doesn't continue it.
std::uint32_t DVCSocket::abandonShift(std::uint32_t exitState) {
    if (socket_.isOpen() && m_tap.state() != exitState) navigateTAPImpl(exitState, 0);
    return PELJTAG_FAILURE;
}

// Shifts from Shift-DR or Shift-IR, straight from the caller's buffer and into it; `tdo` may be null or
// `tdi`. A caller who wants to stop leaves the TAP there, and fails if he lacks bits of TDO.
bool DVCSocket::transfer(const std::uint8_t* tdi, std::uint8_t* tdo, std::uint32_t bits, bool leave,
                         const PelPluginProgress* progress) {
    ShiftProgress caller(progress, bits);
    const std::uint64_t most = std::min<std::uint64_t>(bits, clocksPerExchange());
    std::vector<std::uint8_t> tms(platform::bytesOfBits(most)), unwanted(tdo ? 0 : tms.size());
    for (std::uint32_t done = 0; done < bits;) {
        if (!mayGoOn()) return !PELJTAG_FAILED(giveUp());
        const auto now = static_cast<std::uint32_t>(std::min<std::uint64_t>(bits - done, most));
        const std::size_t size = platform::bytesOfBits(now);
        if (leave && done + now == bits) tms[size - 1] = static_cast<std::uint8_t>(1 << ((now - 1) % 8));
        std::uint8_t* answer = tdo ? tdo + done / 8 : unwanted.data();
        printLog(6, "counter=%u, sending %u bits\n", bits - done, now);
        dumpBuffer(6, "TMS:", tms.data(), now);
        dumpBuffer(6, "TDI:", tdi + done / 8, now);
        if (!exchange(Bytes(tms).first(size), {tdi + done / 8, size}, answer, now)) return false;
        dumpBuffer(6, "TDO:", answer, now);
        done += now;
        if (caller.reach(done) || done == bits) continue;
        if (tdo) sendMessage(PEL_MSG_ERROR, "The shift was stopped before all bits were read.\n");
        return !tdo;
    }
    if (leave) m_tap.setState(m_tap.state() + 1);  // Exit1
    return true;
}

// Clocks the chain: bit i of each vector belongs to clock i.
bool DVCSocket::exchange(Bytes tms, Bytes tdi, std::uint8_t* tdo, std::uint32_t clocks) {
    const auto clocking = std::chrono::ceil<platform::Timeout>(clocks * slowestClock_);
    const platform::Timeout timeout = patience_.shift + clocking;
    constexpr std::string_view kCommand = "shift:";
    printLog(5, "shift:%u  (sending buflen=%u)\n", clocks,
             static_cast<std::uint32_t>(kCommand.size() + sizeof clocks + tms.size() + tdi.size()));
    return send({bytesOf(kCommand), bytesOf(clocks), tms, tdi}, timeout) && receive(tdo, tms.size(), timeout);
}

std::uint64_t DVCSocket::clocksPerExchange() const {
    constexpr std::uint32_t kReserved = 4;  // part of the size that a server names, but not of a vector
    // With a slow clock less goes at once, for a server that falls silent is waited for so much longer.
    constexpr std::chrono::seconds kLongest(10);
    const auto vectorBytes = std::min(server_.vectorBytes - kReserved, kMostVectorBytes);
    return 8 * std::min<std::uint64_t>(vectorBytes, kLongest / slowestClock_ / 8);
}

bool DVCSocket::send(std::initializer_list<Bytes> parts, platform::Timeout timeout) {
    return socket_.send(parts, timeout) || lose("send() failed\n");
}

bool DVCSocket::receive(void* data, std::size_t size, platform::Timeout timeout) {
    if (!socket_.receive(data, size, timeout)) return lose("recv() failed\n");
    printLog(5, "recv(): read %d bytes\n", static_cast<int>(size));
    return true;
}

bool DVCSocket::lose(const char* message) {
    if (!socket_.isOpen()) return explain(message, "the connection is gone; open the target again");
    const int error = socket_.error();
    socket_.close();
    return explain(message, error ? std::strerror(error) : "the server closed the connection");
}

bool DVCSocket::explain(const char* message, const std::string& reason) {
    sendMessage(PEL_MSG_ERROR, message);
    sendMessage(PEL_MSG_ERROR, ("Virtual cable: " + reason + "\n").c_str());
    return false;
}

// After a failure nobody knows which bytes belong to which command, so the connection is of no more use.
bool DVCSocket::breakOff(const char* message) {
    sendMessage(PEL_MSG_ERROR, message);
    socket_.close();
    return false;
}

}  // namespace PelPluginInterface

PelPluginInterface::PelPlugin* PelPlugin_create() { return new (std::nothrow) PelPluginInterface::DVCSocket; }
