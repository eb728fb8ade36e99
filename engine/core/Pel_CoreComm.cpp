#include "engine/core/Pel_CoreComm.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <string_view>

#include "engine/core/HexText.h"
#include "engine/core/detail/CommandText.h"
#include "engine/fpga/Pel_IRCommand.h"
#include "engine/jtag/Sessions.h"
#include "engine/util/Pel_Exception.h"
#include "engine/util/Pel_Util.h"
#include "foundation/portability/process/UT_TIME.h"

namespace PelRT {
namespace {

constexpr std::uint32_t kMostDataBits = 1u << 27;
constexpr std::uint32_t kCommandWordBits = 17;
constexpr unsigned char kStartByte = 0xA9;  // begins the data behind a command word
constexpr std::uint32_t kAnswerDelay = 10;  // clocks from that to the answer, and one for each device

constexpr char kBadCommand[] = "Bad core command sequence.";

void check(std::uint32_t status) {
    if (PELJTAG_FAILED(status)) throw Pel_AbortException();
}

[[noreturn]] void fail(std::uint32_t session, const char* message) {
    PelJtag_session_sendMessage(session, PEL_MSG_ERROR, message);
    throw Pel_AbortException();
}

void goToIdle(std::uint32_t session) { check(PelJtag_tap_navigate(session, PELJTAG_RUN_TEST_IDLE, 0, 0)); }

// Writes to the data register of the device, from bit 0 on.
void write(std::uint32_t session, std::uint32_t device, const unsigned char* bits, std::uint32_t count,
           PelJtagProgressFunc progress) {
    check(PelJtag_tap_shiftDeviceDR(session, device, PELJTAG_SHIFT_WRITE, PELJTAG_RUN_TEST_IDLE, progress,
                                    count, bits, nullptr, nullptr, nullptr));
}

// The user's choice when the library is loaded.
const bool isFastReadOn = [] {
    const char* const choice = std::getenv("DOR_PEL_CORE_FAST_READ");
    return !choice || Pel_Util::stricmp(choice, "false") != 0;
}();

// Shifts the buffer through the whole chain and back into itself. Cables read faster than they exchange, so a
// long shift whose end brings only zeros is read from there on.
void exchange(std::uint32_t session, Pel_ByteBuffer& buffer, std::uint32_t bitCount,
              PelJtagProgressFunc progress) {
    constexpr std::uint32_t kExchangedBits = 1024;
    unsigned char* const bits = buffer.uPtr();
    const auto isZero = [](unsigned char byte) { return byte == 0; };
    const bool isSplit = bitCount > kExchangedBits && isFastReadOn &&
                         std::all_of(bits + kExchangedBits / 8, bits + buffer.getSize(), isZero);
    check(PelJtag_tap_shiftChainDR(session, PELJTAG_SHIFT_READWRITE,
                                   isSplit ? PELJTAG_SHIFT_DR : PELJTAG_RUN_TEST_IDLE, progress,
                                   isSplit ? kExchangedBits : bitCount, bits, bits, nullptr, nullptr));
    if (!isSplit) return;
    unsigned char* const rest = bits + kExchangedBits / 8;
    check(PelJtag_tap_shiftChainDR(session, PELJTAG_SHIFT_READ, PELJTAG_RUN_TEST_IDLE, progress,
                                   bitCount - kExchangedBits, rest, rest, nullptr, nullptr));
}

}  // namespace

std::size_t Pel_CoreComm::dataSize(std::uint32_t session, std::uint32_t bitCount) {
    if (bitCount > kMostDataBits) fail(session, kBadCommand);
    return (bitCount + 7) / 8;
}

void Pel_CoreComm::command(std::uint32_t session, const PEL_CORE_REF& core, std::uint32_t command,
                           bool isRead, Pel_ByteBuffer& data, std::uint32_t bitCount,
                           PelJtagProgressFunc progress) {
    const std::size_t size = dataSize(session, bitCount);
    if (isRead) requireAnswers(session);
    if (data.getSize() < size) data.insertBytes(data.getSize(), size - data.getSize());
    data.removeBytesAtEnd(data.getSize() - size);

    Pel_IRCommand::selectUserChain(session, core.deviceIndex, core.userRegNumber);
    goToIdle(session);
    const unsigned char word[] = {static_cast<unsigned char>((command & 0x30) << 2),
                                  static_cast<unsigned char>((command & 0x0F) | core.coreIndex << 4), 0};
    write(session, core.deviceIndex, word, kCommandWordBits, nullptr);

    data.insertBytes(0, 1);
    *data.uPtr() = kStartByte;
    if (isRead) {
        std::uint32_t devices = 0;
        check(PelJtag_tap_getDeviceCount(session, &devices));
        const std::uint32_t delay = kAnswerDelay + devices;
        data.insertBytes(data.getSize(), delay / 8 + 1);
        exchange(session, data, bitCount + delay, progress);
        // A dead line already has ones where the hub is still silent, so real answers aren't asked about.
        // Zeros are what most registers hold, but no status word.
        if (*data.uPtr() != 0 || command == CORE_STATUS_COMMAND) {
            Pel_IRCommand::confirm(session, core.deviceIndex, Pel_IRCommand::BYPASS,
                                   {data.uPtr(), (bitCount + delay) / 8});
        }
        data.shiftBitsDown(static_cast<std::int32_t>(delay));
        data.removeBytesAtEnd(data.getSize() - size);
        if (bitCount % 8 != 0) data.setBits(bitCount, 8 - bitCount % 8, 0);
    } else {
        write(session, core.deviceIndex, data.uPtr(), bitCount + 8, progress);
    }
    goToIdle(session);
}

void Pel_CoreComm::getCoreStatus(std::uint32_t session, const PEL_CORE_REF& core, PEL_CORE_INFO* info,
                                 Pel_ByteBuffer& status, std::uint32_t bitCount) {
    if (info) *info = {};
    status.clear();
    command(session, core, CORE_STATUS_COMMAND, true, status, bitCount, nullptr);
    if (!info) return;
    const auto field = [&](std::uint32_t position, std::uint32_t length) {
        return position + length <= bitCount ? status.getBits(position, length) : 0;
    };
    *info = {.manufacturer_id = field(8, 8),
             .core_type = field(16, 8),
             .core_major_version = field(28, 4),
             .core_minor_version = field(24, 4),
             .core_revision = field(32, 8)};
}

void Pel_CoreComm::getQuorlStatus(std::uint32_t session, std::uint32_t deviceIndex, std::uint32_t userChain,
                                  Pel_ByteBuffer& status) {
    getCoreStatus(session, {deviceIndex, userChain, QUORL_CORE_INDEX}, nullptr, status,
                  QUORL_STATUS_WORD_BITLEN);
}

bool Pel_CoreComm::isValidQuorlCore(Pel_ByteBuffer& status) {
    if (status.getSize() < QUORL_STATUS_WORD_BITLEN / 8) return false;
    const auto isFilled = [&](std::size_t byte) {
        const std::uint32_t value = status.getBits(8 * byte, 8);
        return value != 0x00 && value != 0xFF;
    };
    return status.getBits(0, 2) == 1 && isFilled(1) && isFilled(3);
}

std::uint32_t Pel_CoreComm::getCoreCount(std::uint32_t session, std::uint32_t deviceIndex,
                                         std::uint32_t userChain) {
    Pel_ByteBuffer status;
    getQuorlStatus(session, deviceIndex, userChain, status);
    if (!isValidQuorlCore(status)) return 0;
    const std::uint32_t majorVersion = status.getBits(28, 4);
    return status.getBits(majorVersion >= 10 ? 60 : 40, 4);
}

void Pel_CoreComm::commandSequence(std::uint32_t session, const char* text, unsigned char* readData,
                                   std::uint32_t readDataBits, PelJtagProgressFunc progress) {
    std::size_t room = (std::size_t{readDataBits} + 7) / 8;
    for (std::string_view rest = text ? text : ""; !rest.empty();) {
        const auto next = CommandText::take(rest);
        if (!next) fail(session, kBadCommand);
        const bool isNegative = next->data.front() == '8' || next->data.front() == '9';
        auto data = bytesOfHexText(next->data, dataSize(session, next->bitCount), isNegative);
        if (!data) fail(session, kBadCommand);
        command(session, next->core, next->command, next->isRead, *data, next->bitCount, progress);
        if (!next->isRead || !readData) continue;
        if (data->getSize() > room) fail(session, "Core command sequence readData buffer too small.");
        std::memcpy(readData, data->uPtr(), data->getSize());
        readData += data->getSize();
        room -= data->getSize();
    }
}

bool Pel_CoreComm::isCardmateDevice(std::uint32_t session, std::uint32_t deviceIndex) {
    constexpr std::uint32_t kControllerChain = 2;
    constexpr unsigned char kController[] = {0x07, 0x00, 0x00};
    requireAnswers(session);
    goToIdle(session);
    Pel_IRCommand::selectUserChain(session, deviceIndex, kControllerChain);
    UT_DELAY::Millidelay(1);
    unsigned char answer[std::size(kController)] = {};
    check(PelJtag_tap_shiftDeviceDR(session, deviceIndex, PELJTAG_SHIFT_READ, PELJTAG_RUN_TEST_IDLE, nullptr,
                                    8 * sizeof answer, answer, answer, nullptr, nullptr));
    Pel_IRCommand::shiftIR(session, deviceIndex, Pel_IRCommand::BYPASS);
    return std::equal(std::begin(answer), std::end(answer), kController);
}

}  // namespace PelRT
