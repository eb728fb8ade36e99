/*
 * Carries cable commands over USB. A command travels as a request on the default pipe, and a reply
 * that fits its known length comes back in the same request and waits in reply_ until read() takes
 * it. Data and streams use the bulk pipes, for which a Claim holds the interface. A transfer that
 * leaves the cable out of step clears isConnected_, after which request() and bulk() fail without
 * touching the device. Opening picks a cable by its number or by its serial number.
 */
#include "cable/ports/usb/JtpPortUsb.h"

#include <algorithm>
#include <new>
#include <thread>
#include <utility>

#include "cable/ports/Commands.h"
#include "cable/ports/usb/CableIds.h"
#include "cable/support/Access.h"
#include "cable/support/CableData.h"
#include "cable/support/ErrorCode.h"
#include "cable/support/Messages.h"
#include "cable/support/firmware/IntelHex.h"
#include "foundation/portstd/Port_Printf.h"
#include "foundation/thread/WorkLimit.h"
#include "platform/bytes/HexDigits.h"

namespace DorCommNS {
namespace {

using namespace Jtp;
using namespace std::chrono_literals;
using platform::UsbStatus;

constexpr std::uint8_t kVendorRequest = 0x40;
constexpr std::uint8_t kCableRequest = 0xB0;
constexpr std::uint8_t kWriteMemoryRequest = 0xA0;

constexpr std::uint16_t kTypeWithoutSerialNumber = 0x0605;

// Of the microcontroller. What lies above its own memory would need a loader program in it.
constexpr unsigned kProcessorControl = 0xE600;
constexpr unsigned kInternalMemory = 0x2000;

// A command that isn't in the table has no reply of its own. The completion bit is added as a
// number, which counts the byte that confirms the command. A length of 0 makes write() send a
// request that brings nothing back.
int replyLength(std::uint8_t command) {
    static constexpr std::pair<std::uint8_t, int> kAnswering[] = {
        {kLoopback, 1},        {kLoopback | std::uint8_t{kCompletion}, 1},
        {kReadLine, 1},        {kReadLineConfirmed, 1},
        {kGetVersion, 2},      {kReadRegister, 2},
        {kGetSerialNumber, 8}, {kReadIdentity, 8}};
    const auto* const row = std::ranges::find(kAnswering, command, &std::pair<std::uint8_t, int>::first);
    return (row != std::end(kAnswering) ? row->second : 0) + (command & kCompletion);
}

platform::UsbSetup setupOf(bool reads, std::uint8_t request, std::span<const std::uint8_t, 4> words,
                           int length) {
    // Bit 7 of the first byte is the direction, so a reading request has 0xC0 there and a writing
    // one 0x40. The length goes low byte first, 0x0205 as 05 02, and is cut to 16 bits; callers
    // with a length from outside check it with isLength().
    return {static_cast<std::uint8_t>(kVendorRequest | reads << 7),
            request,
            words[0],
            words[1],
            words[2],
            words[3],
            static_cast<std::uint8_t>(length),
            static_cast<std::uint8_t>(length >> 8)};
}

// The third argument travels beside the command.
std::array<std::uint8_t, 4> wordsOf(std::uint8_t command, int argumentCount, const std::uint8_t* arguments) {
    // Missing arguments become 0 and aren't read, so `arguments` may be null when the count is 0.
    // Three arguments a, b, c give the bytes command, c, a, b.
    const auto argument = [&](int index) {
        return index < argumentCount ? arguments[index] : std::uint8_t{0};
    };
    return {command, argument(2), argument(0), argument(1)};
}

// Rounds up to an even number of bytes: 17 bits need 3 bytes and give 4, while 16 bits stay at 2.
int inWholeWords(int bits) { return (byteCount(bits) + 1) / 2 * 2; }

// The update streams have one byte for each slot. In a kStream two bytes serve 4 slots, so 10
// slots make 3 groups and 6 bytes; in the others two bytes serve 8, so 10 slots take 4 bytes.
int streamLength(std::uint8_t command, int count) {
    if (command == kUpdateStream || command == kUpdateStreamWithCapture) return count;
    return 2 * (command == kStream ? JtpPort::getNibbleCountFromBitCount(count) : byteCount(count));
}

// The length field of a USB setup packet has 16 bits.
bool isLength(int length) { return length >= 0 && length <= UINT16_MAX; }

// The library writes only into what it reads.
std::uint8_t* sent(const std::uint8_t* data) { return const_cast<std::uint8_t*>(data); }

// Records that continue each other become one.
std::vector<HexRecord> joined(const std::vector<HexRecord>& records) {
    constexpr std::size_t kLongestSegment = 4096;
    std::vector<HexRecord> segments;
    for (const HexRecord& record : records) {
        HexRecord* const last = segments.empty() ? nullptr : &segments.back();
        // Only the segment before is looked at, so records join in the order of the file: 16 bytes
        // at 0x100 are continued by a record at 0x110. A record that would make the segment longer
        // than the limit starts a new one.
        if (last && last->address + last->bytes.size() == record.address &&
            last->bytes.size() + record.bytes.size() <= kLongestSegment) {
            last->bytes.insert(last->bytes.end(), record.bytes.begin(), record.bytes.end());
        } else {
            segments.push_back(record);
        }
    }
    return segments;
}

}  // namespace

// The interface, for a scope, unless a wider one has it. Another program has it only for a moment.
class JtpPortUsb::Claim {
public:
    // A Claim inside a wider one, or without a device, owns nothing: its status is Done and its
    // end releases nothing. So methods that claim can call each other freely.
    explicit Claim(JtpPortUsb& port) : port_(port), isOwn_(port.device_ && !port.isClaimed_) {
        if (!isOwn_) return;
        // Only a busy interface is worth waiting for; other failures end the loop at once. If the
        // time runs out the status stays Busy, and the caller has to check status() before it uses
        // the interface.
        const auto end = std::chrono::steady_clock::now() + kTimeout;
        while ((status_ = port.device_->claim()) == UsbStatus::Busy &&
               std::chrono::steady_clock::now() < end) {
            std::this_thread::sleep_for(1ms);
        }
        port.isClaimed_ = status_ == UsbStatus::Done;
    }
    ~Claim() {
        // The flag is true here only if this Claim got the interface, so a failed claim is never
        // released.
        if (isOwn_ && std::exchange(port_.isClaimed_, false)) port_.device_->release();
    }

    UsbStatus status() const { return status_; }

    static Status shown(UsbStatus status) {
        if (status == UsbStatus::Gone) return kGone;
        if (status == UsbStatus::TimedOut) return kTimedOut;
        if (status == UsbStatus::Stalled) return kStalled;
        // Busy and NoPermission have no code of their own here and become kSystemError.
        return status == UsbStatus::Done ? kDone : kSystemError;
    }

private:
    JtpPortUsb& port_;
    bool isOwn_;
    UsbStatus status_ = UsbStatus::Done;
};

JtpPortUsb::JtpPortUsb() = default;
JtpPortUsb::~JtpPortUsb() = default;

bool JtpPortUsb::open(const char*, int portNumber, bool) {
    if (device_) return false;
    portNumber_ = portNumber;
    const std::vector<platform::UsbDevice> devices = findCables();
    const bool takesSeveral = !settingIs("DOR_TAMBOR_MULTIPLE_CABLE_SUPPORT", "false");
    // A wanted serial number takes precedence over the port number, so kAnyPort works here.
    // Without one, a negative number fails in the check below.
    if (takesSeveral && !wantedSerialNumber_.empty()) return attachBySerialNumber(devices);
    // With support for several cables switched off, only the first one found counts, and any port
    // number but 0 fails.
    const std::size_t count = takesSeveral ? devices.size() : std::min<std::size_t>(devices.size(), 1);
    return portNumber >= 0 && std::cmp_less(portNumber, count) &&
           attach(devices[static_cast<std::size_t>(portNumber)]);
}

bool JtpPortUsb::attachBySerialNumber(std::span<const platform::UsbDevice> devices) {
    for (int index = 0; std::cmp_less(index, devices.size()); ++index) {
        // Another program may be using a cable at a different port, so its lock is needed before
        // the cable is opened to read its number. A locked cable is passed over after about a
        // second.
        if (!lock(index, 1)) {
            CABLE_MESSAGE.issueStatus(" usb2%1d is locked.\n", index);
            continue;
        }
        // A cable without a valid number gives an empty text, which can't match because open()
        // comes here only with a wanted number that isn't empty.
        const bool isWanted = attach(devices[static_cast<std::size_t>(index)]) &&
                              equalWithoutCase(serialNumberText(), wantedSerialNumber_);
        if (!isWanted) close(false);
        // This has to come before portNumber_ changes: unlock() does nothing for the port's own
        // number, so in the other order the lock would stay.
        unlock(index);
        if (!isWanted) continue;
        portNumber_ = index;
        return true;
    }
    return false;
}

bool JtpPortUsb::attach(const platform::UsbDevice& device) {
    device_ = std::make_unique<platform::UsbDevice>(device);
    UsbStatus status = device_->open();
    if (status == UsbStatus::Done) {
        // The inner block ends the claim before close() below can destroy the device, which the
        // claim's destructor still needs for the release.
        const Claim claim(*this);
        status = claim.status() == UsbStatus::Done ? device_->resetInterface() : claim.status();
    }
    if (status == UsbStatus::NoPermission) {
        CABLE_MESSAGE.issueError(
            "No permission for the USB cable /dev/bus/usb/%03d/%03d. Give it with this line in a file of "
            "/etc/udev/rules.d, and plug the cable in again:\n"
            "SUBSYSTEM==\"usb\", ATTR{idVendor}==\"%04x\", ATTR{idProduct}==\"%04x\", TAG+=\"uaccess\"\n",
            device.bus(), device.address(), device.id().vendor, device.id().product);
    } else if (status == UsbStatus::Busy) {
        CABLE_MESSAGE.issueError("Another program or a kernel driver keeps the USB cable for itself.\n");
    }
    if (status == UsbStatus::Done && connect()) return true;
    close(false);
    return false;
}

bool JtpPortUsb::connect() {
    // Must be set before the cable type is read, because request() refuses to send anything while
    // it is false.
    isConnected_ = true;
    return isUSB2Port() && getCableType();
}

bool JtpPortUsb::isUSB2Port() {
    // Despite the name nothing is tested here: the values of the device are taken over and the
    // result is true. A packet size of 0 leaves the earlier one in place, on which
    // getShiftBitCount() depends.
    const platform::UsbDevice::Description description = device_->describe();
    CABLE_MESSAGE.issueStatus(" Cable PID = %04X.\n", device_->id().product);
    milliamperes_ = description.milliamperes;
    CABLE_MESSAGE.issueStatus(" Max current requested during enumeration is %d mA.\n", milliamperes_);
    if (description.packetSize > 0) packetSize_ = description.packetSize;
    return true;
}

// The program before may have been killed between a command and its data.
bool JtpPortUsb::resume() {
    // A connection that an earlier failure has cleared isn't brought back here; the call then just
    // reports the failure again.
    if (isConnected_ && device_) {
        const Claim claim(*this);
        isConnected_ = claim.status() == UsbStatus::Done && device_->resetInterface() == UsbStatus::Done;
    }
    return isConnected_ || failWith(kTransferFailed);
}

bool JtpPortUsb::close(bool) {
    device_.reset();
    isConnected_ = false;
    // Bytes left from this connection would otherwise be taken for the reply to a command of the
    // next one.
    reply_.clear();
    streamHeader_.clear();
    return true;
}

bool JtpPortUsb::lock(int portIndex, int tries) {
    constexpr int kTriesInSecond = 10;
    // The port's own number needs no lock from here; otherPortLock_ is only for visiting other
    // ports.
    if (portIndex == portNumber_) return true;
    otherPortLock_ =
        std::make_unique<Access>(Access::generatePortId("USB2", portIndex, Access::SHARE), Access::SHARE);
    // Each of the `tries` stands for ten attempts 100 ms apart, so 1 waits about a second. The
    // product is made in 64 bits so that a large `tries` can't overflow.
    for (std::int64_t tried = 0; tried < std::int64_t{tries} * kTriesInSecond; ++tried) {
        if (otherPortLock_->lock()) return true;
        // Waiting helps only while somebody else holds the lock. If the lock itself reports a
        // failure, or the work has to stop, the loop ends early.
        if (!otherPortLock_->failure().empty() || !Port::WorkLimit::mayGoOn()) return false;
        if (tried == 0)
            CABLE_MESSAGE.issueStatus(" Cable is LOCKED in device attach lock check. Retrying...\n");
        std::this_thread::sleep_for(1000ms / kTriesInSecond);
    }
    return false;
}

bool JtpPortUsb::unlock(int portIndex) {
    if (portIndex != portNumber_) otherPortLock_.reset();
    return true;
}

// A request with data that stalls or comes short is made again, whole: the cable can't go on with a rest.
JtpPortUsb::Status JtpPortUsb::TransferDefaultPipe(const Setup& setup, std::uint8_t* data,
                                                   std::chrono::milliseconds timeout) {
    constexpr int kTries = 10;
    // The length is taken back from the setup packet, low byte first, so it can't differ from what
    // the device is told.
    const std::size_t length = setup[6] | setup[7] << 8;
    for (int tried = 1;; ++tried) {
        const platform::UsbTransfer transfer = device_->control(setup, data, timeout);
        const bool isShort = transfer.status == UsbStatus::Done && transfer.bytes < length;
        const Status status = isShort ? kStalled : Claim::shown(transfer.status);
        // Only a stall or a short transfer is repeated, for ten attempts in all. A request without
        // data is made once, and a timeout or a lost device returns at once.
        if (status != kStalled || length == 0 || tried == kTries) return status;
        CABLE_MESSAGE.issueStatus(" Retrying transfer, retry count = %d.\n", tried);
    }
}

JtpPortUsb::Status JtpPortUsb::TransferBulk(std::uint8_t pipe, std::span<std::uint8_t> data,
                                            std::size_t& transferred) {
    const Claim claim(*this);
    // `transferred` keeps the caller's value when the interface can't be had.
    if (claim.status() != UsbStatus::Done) return Claim::shown(claim.status());
    const platform::UsbTransfer transfer = device_->bulk(pipe, data, kTimeout);
    transferred = transfer.bytes;
    return Claim::shown(transfer.status);
}

// A cable that refuses a request is still in step.
bool JtpPortUsb::request(const Setup& setup, std::uint8_t* data, const char* failure,
                         std::chrono::milliseconds timeout) {
    // While isConnected_ is false, as after close(), the device isn't touched; device_ may be null
    // then.
    const Status status = isConnected_ ? TransferDefaultPipe(setup, data, timeout) : kGone;
    if (status == kDone) return true;
    if (status != kStalled) isConnected_ = false;
    // `failure` is the format of the message and needs exactly one place, for the status.
    CABLE_MESSAGE.issueStatus(failure, status);
    return failWith(kTransferFailed);
}

JtpPortUsb::Status JtpPortUsb::bulk(std::uint8_t pipe, std::uint8_t* data, int length, bool& isShort) {
    // A negative length counts as 0, and a length of 0 succeeds on a connected cable without a
    // transfer.
    const auto size = static_cast<std::size_t>(std::max(length, 0));
    std::size_t transferred = 0;
    const Status status = !isConnected_ ? kGone
                          : size == 0   ? kDone
                                        : TransferBulk(pipe, {data, size}, transferred);
    isShort = status == kDone && transferred != size;
    // Unlike a request, a short bulk transfer isn't repeated: nobody can tell which part of the
    // stream the cable still expects, so the connection counts as lost. The status stays kDone,
    // and isShort lets the caller word its message.
    isConnected_ = isConnected_ && status == kDone && !isShort;
    return status;
}

bool JtpPortUsb::bulkWrite(const std::uint8_t* data, int length) {
    bool isShort = false;
    const Status status = bulk(kOutPipe, sent(data), length, isShort);
    if (isShort) CABLE_MESSAGE.issueStatus("write count != nBytes(%d), rc = %08lX.\n", length, status);
    if (status != kDone) CABLE_MESSAGE.issueStatus("write cmd failed %8lX.\n", status);
    // bulk() has already put both the status and a short count into isConnected_, so this one flag
    // is the result.
    return isConnected_ || failWith(kTransferFailed);
}

bool JtpPortUsb::bulkRead(std::uint8_t* data, int length) {
    bool isShort = false;
    const Status status = bulk(kInPipe, data, length, isShort);
    if (isShort) CABLE_MESSAGE.issueStatus("read count != nBytes, rc = %08lX.\n", status);
    if (status != kDone) CABLE_MESSAGE.issueStatus("read failed %8lX.\n", status);
    return isConnected_ || failWith(kTransferFailed);
}

bool JtpPortUsb::write(std::uint8_t command, int argumentCount, const std::uint8_t* arguments) {
    const int length = replyLength(command);
    // Replies nobody has read are dropped with each new command. On success the request overwrites
    // the buffer; on failure it is cleared, so that read() can't return stale bytes.
    reply_.resize(static_cast<std::size_t>(length));
    // The reply length also sets the direction: a command with a reply is sent as a reading
    // request, and its answer comes back within it.
    const Setup setup =
        setupOf(length != 0, kCableRequest, wordsOf(command, argumentCount, arguments), length);
    if (request(setup, reply_.data(), "write cmdbuffer failed %8lX.\n")) return true;
    reply_.clear();
    return false;
}

bool JtpPortUsb::writeCmdWithData(std::uint8_t command, int argumentCount, const std::uint8_t* arguments,
                                  int dataLength, const std::uint8_t* data) {
    // Here the data stage carries bytes to the cable, so there can't be a reply in the same
    // request. A later read() goes to the bulk pipe.
    reply_.clear();
    const Setup setup = setupOf(false, kCableRequest, wordsOf(command, argumentCount, arguments), dataLength);
    return isLength(dataLength) && request(setup, sent(data), "write cmdbuffer failed %8lX.\n");
}

bool JtpPortUsb::read(std::uint8_t* buffer, int length, bool) {
    // The reply of the last command comes first. Once it is used up the same call reads from the
    // bulk pipe, so a reply has to be read completely before data from there is wanted.
    if (reply_.empty()) return bulkRead(buffer, length);
    // Asking for more than is left fails as a whole and drops the rest, so that a later read()
    // doesn't start in the middle of an old reply. The connection itself stays good.
    if (length < 0 || std::cmp_greater(length, reply_.size())) {
        reply_.clear();
        CABLE_MESSAGE.issueStatus("read count != nBytes, rc = %08lX.\n", kDone);
        return failWith(kTransferFailed);
    }
    std::copy_n(reply_.begin(), length, buffer);
    reply_.erase(reply_.begin(), reply_.begin() + length);
    return true;
}

bool JtpPortUsb::write(const std::uint8_t* buffer, int length, bool isData) {
    // As a command only the first byte of the buffer is sent, and an empty buffer fails.
    return isData ? bulkWrite(buffer, length) : length > 0 && write(buffer[0], 0, nullptr);
}

bool JtpPortUsb::write(const std::uint8_t* tdi, std::uint8_t* tdo, int bitCount) {
    // One claim spans both directions, so no other program can get in between the data and its
    // answer. For 17 bits 3 bytes go out and 4 come back, because TDO arrives in whole words.
    const Claim claim(*this);
    return (!tdi || bulkWrite(tdi, byteCount(bitCount))) && (!tdo || bulkRead(tdo, inWholeWords(bitCount)));
}

bool JtpPortUsb::write(int count, const std::uint8_t* command, const std::uint8_t* data) {
    const Setup setup =
        setupOf(false, kCableRequest, std::span<const std::uint8_t, 4>(command, kRequestBytes), count);
    // The check comes before the request is sent, so a setup packet with a shortened length never
    // reaches the cable.
    return isLength(count) &&
           request(setup, sent(data), "write (count, cmdBuffer, dataBuffer) failed %8lX.\n");
}

bool JtpPortUsb::read(int count, const std::uint8_t* command, std::uint8_t* data) {
    const Setup setup =
        setupOf(true, kCableRequest, std::span<const std::uint8_t, 4>(command, kRequestBytes), count);
    return isLength(count) && request(setup, data, "read (count, cmdBuffer, dataBuffer) failed %8lX.\n");
}

int JtpPortUsb::getShiftBitCount(int shiftType) {
    if (shiftType != kReadWrite) return 0x10000;
    // With packets of 512 bytes a factor of 16 gives 8192 bits, which is 1024 bytes or two
    // packets. With 64 bytes and a factor of 2 it is 128 bits, a quarter of a packet.
    return packetSize_ * (isUpdatingCpld_ && !isHSPort() ? 2 : 16);
}

bool JtpPortUsb::runCableCommand(std::uint8_t command, int count, std::uint8_t* stream, int captureCount,
                                 std::uint8_t* captured, int checkCompletion, int extraLength,
                                 const std::uint8_t* extra) {
    constexpr int kMostSlots = 1 << 24;
    if (count <= 0 || count > kMostSlots || captureCount < 0 || captureCount > count) return false;
    // The cable is told the number of the last slot, not the count, so that 1 << 24 slots still
    // fit into three bytes. For 0x10000 slots the field is FF FF 00. A count of 0 has no such
    // number and was refused above.
    const int last = count - 1;
    const std::uint8_t field[] = {static_cast<std::uint8_t>(last), static_cast<std::uint8_t>(last >> 8),
                                  static_cast<std::uint8_t>(last >> 16)};
    // Holds the interface for the command, the stream and the answer together; the bulk transfers
    // below find it claimed and leave it so.
    const Claim claim(*this);
    streamHeader_.clear();
    if (!(extraLength != 0 ? writeCmdWithData(command, sizeof field, field, extraLength, extra)
                           : write(command, sizeof field, field))) {
        // Without the stream's clocks the target isn't in the state that later ones are meant for.
        isConnected_ = false;
        return false;
    }
    const int headerSize = static_cast<int>(streamHeader_.size());
    // The header is set against the end of the spare bytes, so that the slots follow it without a
    // gap: with 8 spare bytes and a header of 6, sending starts at byte 2. A header must not be
    // longer than bulkHeaderSize_, or it would begin before the buffer.
    std::uint8_t* const start = stream + bulkHeaderSize_ - headerSize;
    std::ranges::copy(std::exchange(streamHeader_, {}), start);
    if (!bulkWrite(start, headerSize + streamLength(command, count))) return false;

    // A capturing update stream answers with a byte for each capture and one more, the others with
    // packed bits in whole words: 20 captures come as 21 bytes or as 4.
    const int answerLength =
        command == kUpdateStreamWithCapture ? captureCount + 1 : inWholeWords(captureCount);
    if (captureCount != 0 && !bulkRead(captured, answerLength)) return false;
    std::uint8_t completion = 0;
    // The cable confirms by repeating the command byte. read() takes it from reply_ if the
    // command's own request brought it, and otherwise from the bulk pipe after the captures.
    return !checkCompletion || (read(&completion, 1, true) && completion == command);
}

bool JtpPortUsb::readWord(std::initializer_list<std::uint8_t> arguments, std::uint16_t& word) {
    std::uint8_t bytes[2] = {};
    if (!write(kReadRegister, static_cast<int>(arguments.size()), arguments.begin()) ||
        !read(bytes, sizeof bytes, true)) {
        return false;
    }
    // The low byte comes first: 05 06 is 0x0605. `word` is left as it was when the read fails.
    word = static_cast<std::uint16_t>(bytes[0] | bytes[1] << 8);
    return true;
}

bool JtpPortUsb::getCableType() {
    if (!readWord({2, 1}, cableType_)) return false;
    CABLE_MESSAGE.issueStatus("Type = 0x%04X.\n", cableType_);
    return true;
}

bool JtpPortUsb::getFirmwareRevision() { return readWord({0}, firmwareRevision_); }

bool JtpPortUsb::getElectronicSN() {
    // Cleared first, so that a failure below doesn't leave the number of an earlier read behind.
    serialNumber_ = {};
    SerialNumber bytes;
    // The type is read first, because a cable of the type without a serial number must not be
    // asked for one.
    if (!getCableType() || cableType_ == kTypeWithoutSerialNumber || !write(kGetSerialNumber, 0, nullptr) ||
        !read(bytes.data(), bytes.size(), true)) {
        return false;
    }
    if (!verifyElectronicSerialNumber(bytes)) {
        CABLE_MESSAGE.issueStatus(" Invalid ESN.\n");
        return false;
    }
    serialNumber_ = bytes;
    return true;
}

// The last byte is a CRC of the others.
bool JtpPortUsb::verifyElectronicSerialNumber(const SerialNumber& bytes) {
    constexpr unsigned kPolynomial = 0x131;
    unsigned rest = 0;
    // Divides all the bits, the CRC included, by the polynomial. When the rest outgrows 8 bits,
    // XOR takes the polynomial off and clears bit 8: 0x80 followed by a 0 bit becomes 0x100 and
    // then 0x31. An intact number leaves no rest.
    for (std::size_t bit = 0; bit < 8 * bytes.size(); ++bit) {
        rest = rest << 1 | bitAt(bytes.data(), bit);
        if (rest > UINT8_MAX) rest ^= kPolynomial;
    }
    return rest == 0;
}

std::string JtpPortUsb::serialNumberText() {
    if (!getElectronicSN()) {
        if (cableType_ == kTypeWithoutSerialNumber)
            CABLE_MESSAGE.issueStatus("ESN not available for this cable.\n");
        return {};
    }
    // A number of nothing but zeros passes the CRC, so it has to be sorted out here.
    if (serialNumber_ == SerialNumber{}) {
        CABLE_MESSAGE.issueStatus(" ESN device is not available for this cable.\n");
        return {};
    }
    std::string digits;
    // Runs from the last byte to the first and leaves out the CRC at the end: of eight bytes, 6
    // down to 0 give 14 digits.
    for (auto byte = serialNumber_.rbegin() + 1; byte != serialNumber_.rend(); ++byte)
        platform::appendHexByte(digits, *byte);
    CABLE_MESSAGE.issueStatus("ESN option: %s.\n", digits);
    return digits;
}

bool JtpPortUsb::checkElectronicSignature() {
    if (!getCableType() || !getFirmwareRevision()) return false;
    CABLE_MESSAGE.issueStatus("FW Revision = %d.\n", firmwareRevision_);
    if (const std::optional<std::string> path = newerFirmware(cableFiles(cableType_), firmwareRevision_)) {
        // The revision is read again after the download, which shows that the cable answers with
        // its new firmware and updates firmwareRevision_ for the message.
        if (!downloadFirmware(path->c_str()) || !getFirmwareRevision()) {
            CABLE_MESSAGE.issueStatus("Hex file download failed.\n");
            return false;
        }
        CABLE_MESSAGE.issueStatus("Downloaded firmware version = %d.\n", firmwareRevision_);
    }
    // The result is ignored on purpose of the check: a cable whose serial number can't be read is
    // still accepted.
    if (cableType_ != kTypeWithoutSerialNumber) getElectronicSN();
    return true;
}

bool JtpPortUsb::downloadFirmware(const char* path) {
    CABLE_MESSAGE.issueStatus("Downloading %s.\n", path);
    // Set beforehand for the case that the file can be read but a record doesn't fit.
    std::string error = "Error loading file: it reaches beyond the cable's internal memory\n";
    const std::optional<std::vector<HexRecord>> records = readIntelHex(path, false, &error);
    const auto fits = [](const HexRecord& record) {
        return record.address + record.bytes.size() <= kInternalMemory;
    };
    // All records are checked before the processor is stopped, so a file that is refused leaves
    // the cable running. A record of 16 bytes at 0x1FF0 ends exactly at 0x2000 and still fits.
    if (!records || !std::ranges::all_of(*records, fits)) {
        CABLE_MESSAGE.issueStatus("%s", error);
        return false;
    }
    // The processor is held while its memory is written, so it can't run half-loaded code. It is
    // let go only after the last segment.
    if (!ResetBit(true)) return false;
    for (HexRecord& segment : joined(*records)) {
        if (!DownLoadBuf(segment.address, segment.bytes)) return false;
    }
    return ResetBit(false);
}

bool JtpPortUsb::ResetBit(bool holdsProcessor) {
    std::uint8_t control = holdsProcessor;
    return DownLoadBuf(kProcessorControl, {&control, 1});
}

bool JtpPortUsb::DownLoadBuf(unsigned address, std::span<std::uint8_t> bytes) {
    constexpr std::size_t kBlock = 64;
    // 150 bytes go out as blocks of 64, 64 and 22, each with its own address. The two words that
    // aren't named are 0.
    for (std::size_t done = 0; done < bytes.size(); done += kBlock, address += kBlock) {
        const std::array<std::uint8_t, 4> words = {static_cast<std::uint8_t>(address),
                                                   static_cast<std::uint8_t>(address >> 8)};
        const int length = static_cast<int>(std::min(kBlock, bytes.size() - done));
        if (!request(setupOf(false, kWriteMemoryRequest, words, length), &bytes[done],
                     "DownLoadBuf: TransferDefaultPipe failed with status 0x%lx\n", 10s)) {
            return false;
        }
    }
    return true;
}

bool JtpPortUsb::setOption(const char* name, const char* value) {
    if (equalWithoutCase(name, "update_cpld")) isUpdatingCpld_ = isTrue(value);
    // Takes effect at the next open(); null or an empty value goes back to the choice by port
    // number. Names that aren't known here are ignored, and the result is still true.
    if (equalWithoutCase(name, "electronic_sn")) wantedSerialNumber_ = orEmpty(value);
    if (equalWithoutCase(name, "fast_open")) isFastOpen_ = isTrue(value);
    return true;
}

// The system resumes a suspended device before every transfer, so it always has power.
const char* JtpPortUsb::getOption(const char* name) {
    const auto is = [name](std::string_view other) { return equalWithoutCase(name, other); };
    // The text is kept in optionText_, because the pointer returned must outlive this call. The
    // next reply overwrites it.
    const auto reply = [this](std::string text) { return (optionText_ = std::move(text)).c_str(); };
    if (is("port_number")) return reply(std::to_string(portNumber_));
    if (is("power_state")) return "on";
    if (is("bulk_header_size")) return reply(std::to_string(bulkHeaderSize_));
    if (is("max_power")) return reply(std::to_string(milliamperes_));
    // Two raw bytes, not digits, with the low one first: 0x0605 gives 05 06. Either may be 0, so
    // the reader has to take two bytes instead of stopping at a zero.
    if (is("usb_cable_type"))
        return reply({static_cast<char>(cableType_), static_cast<char>(cableType_ >> 8)});
    // Asks the cable each time, so it needs an open port and replaces a waiting reply. The text is
    // empty if there is no valid number.
    if (is("electronic_sn")) return reply(serialNumberText());
    return kNotSupported;
}

}  // namespace DorCommNS

// Gives null when there is no memory, since nothrow new doesn't throw. The port belongs to the
// caller and isn't open yet.
DorCommNS::JtpPort* create_JtpPortUsb() { return new (std::nothrow) DorCommNS::JtpPortUsb; }
