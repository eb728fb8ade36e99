/*
 * Widens a shift for one device into a shift of the whole chain and takes the device's part out of
 * the answer where one is read. A device operation checks the chain and the device, works out the
 * padding, lays the bits into ChainBits buffers, runs a chain shift and copies the answer back. A
 * scan can be spread over several calls: m_tap remembers what the device has got, so that the
 * padding towards TDO goes out with the first part and that towards TDI with the last.
 */
#include "cable/plugins/base/PelPluginBase.h"
#include "platform/bytes/BitCopy.h"

#include <cstring>
#include <memory>
#include <new>

// Shifts of one device, turned into shifts of the whole chain: the other devices are in BYPASS, with all ones
// in their instruction registers and one bit each in the data register. The devices behind the addressed one,
// towards TDO, take the first bits of the chain's buffer.
namespace PelPluginInterface {
namespace {

// A read sends its own tdo buffer as TDI before the answer replaces it, so the buffer first gets
// the level that TDI is to have.
void fillBits(std::uint8_t* buffer, bool ones, std::uint32_t bits) {
    std::memset(buffer, ones ? 0xFF : 0x00, platform::bytesOfBits(bits));
}

// Bits that go through the whole chain in one shift, with those of one device at their place.
class ChainBits {
public:
    ChainBits() = default;
    explicit ChainBits(std::uint64_t total) {
        // The chain shifts take a 32-bit count. A longer total gets no buffer and counts as
        // failed, which makes the later casts of total exact.
        constexpr std::uint64_t kLongestShift = 0xFFFFFFFF;
        // The extra byte holds a partly used end and is there even when total is a multiple of 8:
        // 16 bits get 3 bytes. The filling below may therefore always touch byte total / 8.
        if (total <= kLongestShift) bytes_.reset(new (std::nothrow) std::uint8_t[total / 8 + 1]);
        failed_ = !bytes_;
    }
    // Without bits of the device there is no buffer either, and that is no failure.
    ChainBits(std::uint64_t total, std::uint64_t offset, const std::uint8_t* deviceBits, std::uint64_t count,
              std::uint8_t filling) {
        // A mask that wasn't given stays null this way and is passed on as null.
        if (!deviceBits) return;
        *this = ChainBits(total);
        if (failed_) return;
        // The byte where the bits behind the device begin. With offset 3, count 30 and total 40 it
        // is byte 4: byte 0 and bytes 4 to 5 are filled, and bytes 1 to 3 are left alone, because
        // the device's bits cover them entirely.
        const std::size_t end = (offset + count) / 8;
        std::memset(bytes_.get(), filling, offset / 8 + 1);
        std::memset(bytes_.get() + end, filling, total / 8 + 1 - end);
        // The copy comes last, since the bytes at both ends can hold padding and bits of the
        // device together.
        platform::copyBits(bytes_.get(), offset, deviceBits, 0, count);
    }

    // To be asked before get() is used: a null buffer alone doesn't tell a mask not given from a
    // failed allocation.
    bool failed() const { return failed_; }
    std::uint8_t* get() const { return bytes_.get(); }

private:
    std::unique_ptr<std::uint8_t[]> bytes_;
    bool failed_ = false;
};

std::uint32_t outOfMemory(const char* operation) {
    printLog(1, "<PelPlugin> %s:Memory could not be allocated for shift buffer\n", operation);
    return PELJTAG_FAILURE;
}

std::uint32_t bufferMissing(const char* operation) {
    printLog(1, "<PelPlugin> %s called without a buffer!\n", operation);
    return PELJTAG_INVALID_ARGUMENT;
}

}  // namespace

std::uint32_t PelPluginBase::readChainIRImpl(bool tdiOnes, std::uint8_t* tdo, const std::uint8_t* tdoMask,
                                             std::uint32_t bits, std::uint32_t exitState,
                                             const PelPluginProgress* progress) {
    // The shift below gets tdo as both buffers, so its step has to cope with receiving into the
    // bits it sends.
    if (!tdo) return bufferMissing("readChainIR");
    fillBits(tdo, tdiOnes, bits);
    return shiftChainIR(tdo, tdo, nullptr, tdoMask, bits, exitState, progress);
}

std::uint32_t PelPluginBase::readChainDRImpl(bool tdiOnes, std::uint8_t* tdo, const std::uint8_t* tdoMask,
                                             std::uint32_t bits, std::uint32_t exitState,
                                             const PelPluginProgress* progress) {
    if (!tdo) return bufferMissing("readChainDR");
    fillBits(tdo, tdiOnes, bits);
    return shiftChainDR(tdo, tdo, nullptr, tdoMask, bits, exitState, progress);
}

std::uint32_t PelPluginBase::writeChainIRImpl(const std::uint8_t* tdi, const std::uint8_t* tdiMask,
                                              std::uint32_t bits, std::uint32_t exitState,
                                              const PelPluginProgress* progress) {
    return shiftChainIR(tdi, nullptr, tdiMask, nullptr, bits, exitState, progress);
}

std::uint32_t PelPluginBase::writeChainDRImpl(const std::uint8_t* tdi, const std::uint8_t* tdiMask,
                                              std::uint32_t bits, std::uint32_t exitState,
                                              const PelPluginProgress* progress) {
    return shiftChainDR(tdi, nullptr, tdiMask, nullptr, bits, exitState, progress);
}

// Everything that a shift to one device asks of the chain, also one of its data register.
bool PelPluginBase::readyForDevice(const char* operation, std::uint32_t device) const {
    // A chain without devices is turned away here too, since its lengths never become known.
    if (!chain_.irLengthsKnown()) {
        printLog(1, "<PelPlugin> %s called but not all IR lengths set!\n", operation);
        return false;
    }
    // The padding relies on this check: count - device - 1 would wrap below zero for a device that
    // isn't there.
    if (device >= chain_.count()) {
        printLog(1, "<PelPlugin> %s called for a device out of bounds!\n", operation);
        return false;
    }
    return true;
}

// The devices towards TDO need no bits unless something is to be read, now or later in the scan: what is in
// their BYPASS registers leaves them unread.
PelPluginBase::ChainPadding PelPluginBase::drPadding(std::uint32_t device, std::uint32_t exitState,
                                                     bool isRead) const {
    const bool staysOpen = exitState == PELJTAG_SHIFT_DR;
    // A scan already open at this device has had its bits in front. More of them would end up
    // between two parts of the device's own bits.
    const bool isFirst = !m_tap.sentTo(device, PELJTAG_SHIFT_DR);
    // For device 1 of 4, a read that ends its scan gets 2 bits in front and 1 behind, a write 0
    // and 1. If the scan stays open, the first part gets 2 and 0, and the last part later 0 and 1.
    return {isFirst && (isRead || staysOpen) ? chain_.drBitsAfter(device) : 0,
            staysOpen ? 0 : chain_.drBitsBefore(device)};
}

// Nothing when the device can't take the bits. Those that it doesn't get count as bits for the others.
std::optional<PelPluginBase::ChainPadding> PelPluginBase::irPadding(std::uint32_t device, std::uint32_t bits,
                                                                    std::uint32_t exitState) const {
    if (!readyForDevice("shiftDeviceIR", device)) return std::nullopt;
    const JtagDevice& place = chain_.device(device);
    const auto sent = m_tap.sentTo(device, PELJTAG_SHIFT_IR);
    // Added up in 64 bits, so that a large count can't wrap round and pass the check below.
    const std::uint64_t end = sent.value_or(0) + bits;
    if (end > place.irLength) {
        printLog(1, "<PelPlugin> shiftDeviceIR called with bitCount > device IR Length!\n");
        return std::nullopt;
    }
    // The callers fill these bits with ones. With an IR of 10 bits, 4 sent earlier, 3 now and 5
    // bits before the device, rest is 10 - 7 + 5 = 8.
    const auto rest = place.irLength - static_cast<std::uint32_t>(end) + place.irBitsBefore;
    return ChainPadding{sent ? 0 : place.irBitsAfter, exitState == PELJTAG_SHIFT_IR ? 0 : rest};
}

// A shift that ended in its own Shift state leaves the scan open.
std::uint32_t PelPluginBase::endDeviceShift(std::uint32_t status, std::uint32_t device, std::uint32_t bits,
                                            std::uint32_t exitState, std::uint32_t shiftState) {
    // exitState is only what the caller asked for, so the state that the TAP is really in has to
    // agree.
    const bool staysOpen = exitState == shiftState && m_tap.state() == shiftState;
    // These are the device's own bits without padding, because irPadding compares their sum with
    // the length of its IR.
    if (!PELJTAG_FAILED(status) && staysOpen) m_tap.leaveOpen(device, bits);
    return status;
}

std::uint32_t PelPluginBase::readDeviceIRImpl(std::uint32_t device, bool tdiOnes, std::uint8_t* tdo,
                                              const std::uint8_t* tdoMask, std::uint32_t bits,
                                              std::uint32_t exitState, const PelPluginProgress* progress) {
    if (!tdo) return bufferMissing("readDeviceIR");
    fillBits(tdo, tdiOnes, bits);
    return shiftDeviceIR(device, tdo, tdo, nullptr, tdoMask, bits, exitState, progress);
}

std::uint32_t PelPluginBase::writeDeviceIRImpl(std::uint32_t device, const std::uint8_t* tdi,
                                               const std::uint8_t* tdiMask, std::uint32_t bits,
                                               std::uint32_t exitState, const PelPluginProgress* progress) {
    const auto padding = irPadding(device, bits, exitState);
    if (!padding) return PELJTAG_FAILURE;
    // To be caught before ChainBits, which would take a null tdi for a mask not given and report
    // no failure.
    if (!tdi) return bufferMissing("writeDeviceIR");
    // The cast is exact: padding and device bits together are at most the sum of all IR lengths.
    const auto total = static_cast<std::uint32_t>(padding->around(bits));
    const std::uint32_t offset = padding->before;
    // Ones on both sides put the other devices in BYPASS. The mask gets ones there too, so that it
    // doesn't exclude the padding.
    const ChainBits data(total, offset, tdi, bits, 0xFF);
    const ChainBits dataMask(total, offset, tdiMask, bits, 0xFF);
    if (data.failed() || dataMask.failed()) return outOfMemory("shiftDeviceIR");
    dumpBuffer(5, "BUFFER AFTER PADDING:", data.get(), total);
    return writeChainIRImpl(data.get(), dataMask.get(), total, exitState, progress);
}

std::uint32_t PelPluginBase::shiftDeviceIRImpl(std::uint32_t device, const std::uint8_t* tdi,
                                               std::uint8_t* tdo, const std::uint8_t* tdiMask,
                                               const std::uint8_t* tdoMask, std::uint32_t bits,
                                               std::uint32_t exitState, const PelPluginProgress* progress) {
    const auto padding = irPadding(device, bits, exitState);
    if (!padding) return PELJTAG_FAILURE;
    if (!tdi || !tdo) return bufferMissing("shiftDeviceIR");
    const auto total = static_cast<std::uint32_t>(padding->around(bits));
    const std::uint32_t offset = padding->before;
    const ChainBits data(total, offset, tdi, bits, 0xFF);
    const ChainBits dataMask(total, offset, tdiMask, bits, 0xFF);
    // Zeros outside the device's bits keep what the other devices shift out from counting in the
    // answer.
    const ChainBits answerMask(total, offset, tdoMask, bits, 0);
    if (data.failed() || dataMask.failed() || answerMask.failed()) return outOfMemory("shiftDeviceIR");
    dumpBuffer(5, "BUFFER AFTER PADDING:", data.get(), total);
    const std::uint32_t status = shiftChainIRImpl(data.get(), data.get(), dataMask.get(), answerMask.get(),
                                                  total, exitState, progress);
    // tdo is written only after a shift that worked. The answers of the other devices stay behind
    // in data.
    if (!PELJTAG_FAILED(status)) platform::copyBits(tdo, 0, data.get(), offset, bits);
    return status;
}

std::uint32_t PelPluginBase::readDeviceDRImpl(std::uint32_t device, bool tdiOnes, std::uint8_t* tdo,
                                              const std::uint8_t* tdoMask, std::uint32_t bits,
                                              std::uint32_t exitState, const PelPluginProgress* progress) {
    if (!readyForDevice("readDeviceDR", device)) return PELJTAG_FAILURE;
    if (!tdo) return bufferMissing("readDeviceDR");
    const ChainPadding padding = drPadding(device, exitState, true);
    const std::uint64_t total = padding.around(bits);
    const std::uint32_t offset = padding.before;
    // Left without content, because readChainDRImpl fills the whole buffer, padding included,
    // before it is sent.
    const ChainBits data(total);
    const ChainBits answerMask(total, offset, tdoMask, bits, 0);
    if (data.failed() || answerMask.failed()) return outOfMemory("readDeviceDR");
    const std::uint32_t status = readChainDRImpl(tdiOnes, data.get(), answerMask.get(),
                                                 static_cast<std::uint32_t>(total), exitState, progress);
    if (!PELJTAG_FAILED(status)) platform::copyBits(tdo, 0, data.get(), offset, bits);
    return status;
}

std::uint32_t PelPluginBase::writeDeviceDRImpl(std::uint32_t device, const std::uint8_t* tdi,
                                               const std::uint8_t* tdiMask, std::uint32_t bits,
                                               std::uint32_t exitState, const PelPluginProgress* progress) {
    if (!readyForDevice("writeDeviceDR", device)) return PELJTAG_FAILURE;
    if (!tdi) return bufferMissing("writeDeviceDR");
    const ChainPadding padding = drPadding(device, exitState, false);
    const std::uint64_t total = padding.around(bits);
    // Without padding the caller's buffers go out as they are, with no copy. That is so for device
    // 0 when the scan ends, and for a middle part of an open scan.
    if (total == bits) {
        dumpBuffer(5, "BUFFER AFTER PADDING:", tdi, bits);
        return writeChainDRImpl(tdi, tdiMask, bits, exitState, progress);
    }
    const ChainBits data(total, padding.before, tdi, bits, 0);
    const ChainBits dataMask(total, padding.before, tdiMask, bits, 0xFF);
    if (data.failed() || dataMask.failed()) return outOfMemory("writeDeviceDR");
    dumpBuffer(5, "BUFFER AFTER PADDING:", data.get(), static_cast<std::uint32_t>(total));
    return writeChainDRImpl(data.get(), dataMask.get(), static_cast<std::uint32_t>(total), exitState,
                            progress);
}

std::uint32_t PelPluginBase::shiftDeviceDRImpl(std::uint32_t device, const std::uint8_t* tdi,
                                               std::uint8_t* tdo, const std::uint8_t* tdiMask,
                                               const std::uint8_t* tdoMask, std::uint32_t bits,
                                               std::uint32_t exitState, const PelPluginProgress* progress) {
    if (!readyForDevice("shiftDeviceDR", device)) return PELJTAG_FAILURE;
    if (!tdi || !tdo) return bufferMissing("shiftDeviceDR");
    const ChainPadding padding = drPadding(device, exitState, true);
    const std::uint64_t total = padding.around(bits);
    const std::uint32_t offset = padding.before;
    // The caller's bits are copied before anything is received, so tdi and tdo may be the same
    // buffer.
    const ChainBits data(total, offset, tdi, bits, 0);
    const ChainBits dataMask(total, offset, tdiMask, bits, 0xFF);
    const ChainBits answerMask(total, offset, tdoMask, bits, 0);
    if (data.failed() || dataMask.failed() || answerMask.failed()) return outOfMemory("shiftDeviceDR");
    dumpBuffer(5, "BUFFER AFTER PADDING:", data.get(), static_cast<std::uint32_t>(total));
    const std::uint32_t status = shiftChainDRImpl(data.get(), data.get(), dataMask.get(), answerMask.get(),
                                                  static_cast<std::uint32_t>(total), exitState, progress);
    if (!PELJTAG_FAILED(status)) platform::copyBits(tdo, 0, data.get(), offset, bits);
    return status;
}

}  // namespace PelPluginInterface
