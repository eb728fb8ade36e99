#include "engine/fpga/detail/FpgaDevice.h"

#include "engine/fpga/detail/FamilyTable.h"
#include "engine/jtag/IDCode.h"
#include "engine/jtag/Sessions.h"
#include "engine/util/Pel_Exception.h"
#include "foundation/portstd/Port_Printf.h"

namespace PelRT {
namespace {

void check(std::uint32_t status) {
    if (PELJTAG_FAILED(status)) throw Pel_AbortException();
}

}  // namespace

// Fails unless the device is in the chain.
std::uint32_t FpgaDevice::chainLength() const {
    std::uint32_t count = 0;
    check(PelJtag_tap_getDeviceCount(session_, &count));
    if (index_ >= count) {
        fail(Port::formatted("There is no device %u among the %u of the chain.", index_, count));
    }
    return count;
}

std::uint32_t FpgaDevice::idcode() const {
    chainLength();
    char text[128] = "";
    check(PelJtag_tap_getDeviceIdcode(session_, index_, text, sizeof text));
    return IDCode(text).getIDCode32();
}

std::uint32_t FpgaDevice::algorithmId() const { return familyTableLookup(familyOf(session_, idcode())); }

std::vector<std::uint32_t> FpgaDevice::irLengths() const {
    std::vector<std::uint32_t> lengths(chainLength());
    for (std::uint32_t i = 0; i < lengths.size(); ++i) {
        check(PelJtag_tap_getIRLength(session_, i, &lengths[i]));
        if (lengths[i] != 0) continue;
        fail(
            Port::formatted("The length of device %u's instruction register is not known. "
                            "PelJtag_tap_setIRLength sets it.",
                            i));
    }
    return lengths;
}

bool FpgaDevice::isReachable() const {
    std::uint32_t isConnected = 0;
    return !PELJTAG_FAILED(PelJtag_target_isConnected(session_, &isConnected)) && isConnected != 0;
}

void FpgaDevice::reset(std::uint32_t clocks) const {
    check(PelJtag_tap_navigate(session_, PELJTAG_TEST_LOGIC_RESET, clocks, 0));
}
void FpgaDevice::idle(std::uint32_t clocks) const {
    check(PelJtag_tap_navigate(session_, PELJTAG_RUN_TEST_IDLE, clocks, 0));
}

void FpgaDevice::load(std::uint32_t instruction) const {
    Pel_IRCommand::shiftIR(session_, index_, instruction);
}

std::uint32_t FpgaDevice::shiftable(std::uint64_t bitCount) const {
    if (bitCount > UINT32_MAX) fail("A shift of " + std::to_string(bitCount) + " bits is too long.");
    return static_cast<std::uint32_t>(bitCount);
}

void FpgaDevice::shiftOut(Pel_ByteBuffer& bits, std::uint64_t count, std::uint32_t exitState,
                          PelJtagProgressFunc progress) const {
    check(PelJtag_tap_shiftDeviceDR(session_, index_, PELJTAG_SHIFT_WRITE, exitState, progress,
                                    shiftable(count), bits.uPtr(), nullptr, nullptr, nullptr));
}

void FpgaDevice::write(Pel_ByteBuffer& bits, std::uint32_t exitState, PelJtagProgressFunc progress) const {
    shiftOut(bits, 8 * bits.getSize(), exitState, progress);
}

void FpgaDevice::sendPackets(const std::string& script, std::uint32_t exitState) const {
    Pel_ByteBuffer packets = Pel_ByteBuffer::hex2BinReverse(script.c_str());
    shiftOut(packets, 4 * script.size(), exitState, nullptr);
}

void FpgaDevice::clockDataRegister(std::uint32_t clocks) const {
    if (clocks == 0) return;
    const std::vector<std::uint8_t> zeros(clocks / 8 + 1);
    check(PelJtag_tap_shiftChainDR(session_, PELJTAG_SHIFT_WRITE, PELJTAG_SHIFT_DR, nullptr, clocks,
                                   zeros.data(), nullptr, nullptr, nullptr));
}

void FpgaDevice::alignDataRegister(std::uint32_t bits) const {
    clockDataRegister((bits - index_ % bits) % bits);
}

void FpgaDevice::requireAccess(bool aligns) const {
    irLengths();
    if (!aligns || index_ == 0 || !targetLimitsOf(session_).endsEveryScan) return;
    fail("A vector file of this type takes such data for the first device of the chain only.");
}

void FpgaDevice::tell(PelJtagMessageType type, const std::string& text) const {
    PelJtag_session_sendMessage(session_, type, text.c_str());
}

void FpgaDevice::fail(const std::string& text) const {
    tell(PEL_MSG_ERROR, text);
    throw Pel_AbortException();
}

void AnsweringDevice::exchangeInstructions(Pel_ByteBuffer& bits, std::uint32_t count) const {
    check(PelJtag_tap_shiftChainIR(session(), PELJTAG_SHIFT_READWRITE, PELJTAG_RUN_TEST_IDLE, nullptr, count,
                                   bits.uPtr(), bits.uPtr(), nullptr, nullptr));
}

void AnsweringDevice::read(std::uint32_t loaded, Pel_ByteBuffer& bits, PelJtagProgressFunc progress) const {
    const std::uint32_t count = shiftable(8 * bits.getSize());
    bits.clear();
    check(PelJtag_tap_shiftDeviceDR(session(), index(), PELJTAG_SHIFT_READ, PELJTAG_RUN_TEST_IDLE, progress,
                                    count, bits.uPtr(), bits.uPtr(), nullptr, nullptr));
    Pel_IRCommand::confirm(session(), index(), loaded, {bits.uPtr(), bits.getSize()});
}

std::uint32_t AnsweringDevice::readWord(std::uint32_t bits) const {
    Pel_ByteBuffer word(bits / 8, 0, 0);
    read(Pel_IRCommand::CFG_OUT, word);
    word.swapBitOrderWithinEachByte();
    word.swapByteOrder(0, word.getSize());
    return word.getBits(0, bits);
}

}  // namespace PelRT
