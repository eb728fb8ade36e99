/*
 * Carries the cable commands of the USB port over a serial port. The base class still builds the
 * requests and streams; the overrides here turn each request into a short message of values and
 * filler bytes, or leave it as a header for the stream that follows. Opening creates the serial
 * port before connect() runs, as every transfer goes through it. Firmware goes to a loader on the
 * cable, record by record, after a handshake.
 */
#include "cable/ports/vcomm/JtpPortVcommUsb.h"

#include <cerrno>
#include <cstring>
#include <fstream>
#include <new>

#include "cable/ports/Commands.h"
#include "cable/support/Messages.h"
#include "cable/support/firmware/IntelHex.h"

namespace DorCommNS {
namespace {

constexpr char kPortSetting[] = "DOR_TAMBOR_ENV_USB2_COMM_PORT";

// Five values, each followed by a filler byte.
constexpr int kHeaderSize = 10;
constexpr std::size_t kAloneAt = 8;  // 1 unless the header travels in front of a stream
constexpr std::uint8_t kFiller = 0x80;

// What the loader takes.
constexpr std::uint8_t kDataRecord = 0x00, kEndOfDownload = 0x80;

}  // namespace

// Makes the base class keep room in front of each stream for the header that TransferDefaultPipe
// may leave.
JtpPortVcommUsb::JtpPortVcommUsb() { bulkHeaderSize_ = kHeaderSize; }

bool JtpPortVcommUsb::open(const char*, int portNumber, bool) {
    // Returns without close(), so a second open leaves the working port alone.
    if (port_ || portNumber != 0) return false;
    const char* const path = setting(kPortSetting);
    if (path) CABLE_MESSAGE.issueStatus("Setting name to %s.\n", path);
    if (!port_.emplace(orEmpty(path)).isOpen()) {
        // Saved at once, because issuing a message may change errno.
        const int error = errno;
        CABLE_MESSAGE.issueStatus("Open error -> %ld.\n", error);
        CABLE_MESSAGE.issueWarning(
            "The serial port \"%s\" can't be opened: %s. %s must name the cable's port, such as "
            "/dev/ttyACM0, and its group must have you as a member.\n",
            orEmpty(path), std::strerror(error), kPortSetting);
    } else if (connect()) {
        return true;
    }
    // Clears port_ after either failure; otherwise the next open would be refused as a second one.
    close(false);
    return false;
}

bool JtpPortVcommUsb::close(bool restore) {
    // No transfer may follow this, since TransferBulk uses port_ unchecked.
    port_.reset();
    return JtpPortUsb::close(restore);
}

int JtpPortVcommUsb::getShiftBitCount(int shiftType) {
    return shiftType == Jtp::kReadWrite ? JtpPortUsb::getShiftBitCount(shiftType) : 2048;
}

// Nothing is asked of the cable here. The fixed packet size also decides in TransferDefaultPipe
// whether a header travels alone.
bool JtpPortVcommUsb::isUSB2Port() {
    milliamperes_ = 100;
    packetSize_ = kHighSpeedPacket;
    return true;
}

JtpPortUsb::Status JtpPortVcommUsb::TransferDefaultPipe(const Setup& setup, std::uint8_t* data,
                                                        std::chrono::milliseconds) {
    std::vector<std::uint8_t> header = {setup[2], kFiller,  setup[3], kFiller, setup[4],
                                        kFiller,  setup[5], kFiller,  1,       kFiller};
    // The count less one is spread over three bytes, the highest in setup[3]: 00, 03 and FF in
    // setup[3], setup[5] and setup[4] mean 1024 slots. At four slots to a nibble that makes 10 + 2
    // * 256 = 522 bytes, more than a packet of 512, so the header waits for its stream.
    const int slots = (setup[3] << 16 | setup[5] << 8 | setup[4]) + 1;
    if (setup[2] == Jtp::kStream && kHeaderSize + 2 * getNibbleCountFromBitCount(slots) > packetSize_) {
        header[kAloneAt] = 0;
        streamHeader_ = std::move(header);
        // Nothing has been sent yet; a failure can show only when the stream goes out.
        return kDone;
    }
    header.insert(header.end(), {kFiller, kFiller});
    std::size_t transferred = 0;
    const Status status = TransferBulk(kOutPipe, header, transferred);
    if (status != kDone || !(setup[0] & kReads)) return status;
    // The answer's length stands low byte first in the setup.
    return TransferBulk(kInPipe, {data, static_cast<std::size_t>(setup[6] | setup[7] << 8)}, transferred);
}

JtpPortUsb::Status JtpPortVcommUsb::TransferBulk(std::uint8_t pipe, std::span<std::uint8_t> data,
                                                 std::size_t& transferred) {
    if (pipe & kReads ? port_->read(data, kTimeout) : port_->write(data, kTimeout)) {
        transferred = data.size();
        return kDone;
    }
    // errno still belongs to the failed read here, so this test has to come before any message.
    if (pipe & kReads && errno == ETIMEDOUT) {
        CABLE_MESSAGE.issueStatus("Read byte count is not equal to expected byte count.\n");
    }
    CABLE_MESSAGE.issueStatus("bulk tranfer failed, endpoint=%02X.\n", pipe);
    return kSystemError;
}

bool JtpPortVcommUsb::downloadFirmware(const char* path) {
    std::string error;
    const std::optional<std::vector<HexRecord>> records = readIntelHex(path, true, &error);
    // A file that parses but holds no data is refused too, before the cable is put into its
    // loader.
    if (!records || records->empty()) {
        CABLE_MESSAGE.issueStatus("Error opening fw file %s.\n", path);
        if (!records) CABLE_MESSAGE.issueStatus("%s", error);
        return false;
    }
    if (!enterLoader()) return false;
    for (const auto& [address, bytes] : *records) {
        std::vector<std::uint8_t> message = bytes;
        // Two bytes 01 02 at address 0x19B9 go out as 00 B9 19 02 01 02.
        message.insert(message.begin(),
                       {kDataRecord, static_cast<std::uint8_t>(address),
                        static_cast<std::uint8_t>(address >> 8), static_cast<std::uint8_t>(bytes.size())});
        if (!write(message.data(), static_cast<int>(message.size()), true)) return false;
        CABLE_MESSAGE.issueStatus(".");
    }
    CABLE_MESSAGE.issueStatus("\nSending end-of-download message.\n");
    return write(&kEndOfDownload, 1, true);
}

// Two bytes must come back for the handshake to count; their values are only logged. They start as
// zero so that the message is defined when no answer came.
bool JtpPortVcommUsb::enterLoader() {
    std::uint8_t answer[2] = {};
    const bool isThere = write(Jtp::kEnterLoader, 0, nullptr) && read(answer, sizeof answer, true);
    CABLE_MESSAGE.issueStatus("handshake status = %d, char0 = %02X, char1 = %02X.\n", isThere, answer[0],
                              answer[1]);
    return isThere;
}

// The buffer needs length + 1 bytes, for the closing zero. A file shorter than length is no
// failure, while a missing one gives an empty text and false.
bool JtpPortVcommUsb::getDescriptorValue(int index, const char* name, int length, char* value) {
    if (length < 0) return false;
    // On Linux "device" is a link to the USB interface, so its parent is the directory of the USB
    // device.
    const std::string path = "/sys/class/tty/ttyACM" + std::to_string(index) + "/device/../" + name;
    std::ifstream file(path, std::ios::binary);
    value[file.read(value, length).gcount()] = '\0';
    if (file.bad()) CABLE_MESSAGE.issueStatus("  Failed to read %s.\n", path);
    return file.is_open() && !file.bad();
}

}  // namespace DorCommNS

// Gives null when there is no memory for the port; otherwise the caller owns it.
DorCommNS::JtpPort* create_JtpPortVcommUsb() { return new (std::nothrow) DorCommNS::JtpPortVcommUsb; }
