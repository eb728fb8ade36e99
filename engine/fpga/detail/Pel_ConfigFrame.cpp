#include "engine/fpga/detail/Pel_ConfigFrame.h"

#include <algorithm>
#include <exception>
#include <string>

#include "engine/api/PelFpga.h"
#include "engine/fpga/detail/Pel_ConfigureTornel4.h"
#include "foundation/portstd/Port_Printf.h"
#include "foundation/thread/WorkLimit.h"

namespace PelRT {
namespace {

constexpr std::uint32_t kAlgorithmWithFrames = 5;
constexpr std::uint32_t kWordBits = 32;
constexpr std::size_t kFrameBytes = 4 * Pel_ConfigFrame::kFrameWords;
// One packet holds 2^27 - 1 words.
constexpr std::size_t kMostBytes = 4 * ((std::size_t{1} << 27) - 1) - kFrameBytes;

std::string word(std::size_t value) { return Port::formatted("%08x", static_cast<std::uint32_t>(value)); }

}  // namespace

Pel_ConfigFrame::Pel_ConfigFrame(const FpgaDevice& device, std::uint32_t frameAddress, std::uint32_t options,
                                 PelJtagProgressFunc progress)
    : device_(device),
      frameAddress_(frameAddress),
      stopsDevice_((options & PELFPGA_SHUTDOWN) != 0),
      progress_(progress) {
    if (device.algorithmId() != kAlgorithmWithFrames) {
        device.fail("Frame read/write not supported for the target device.");
    }
}

void Pel_ConfigFrame::checkSize(std::size_t bytes) const {
    if (bytes % kFrameBytes != 0) device_.fail("Pel_ConfigFrame read size is not a multiple of frame size.");
    if (bytes > kMostBytes) device_.fail("Pel_ConfigFrame cannot transfer so many frames at once.");
}

void Pel_ConfigFrame::beginPackets() const {
    device_.load(Pel_IRCommand::CFG_IN);
    device_.alignDataRegister(kWordBits);
}

template <class Transfer>
void Pel_ConfigFrame::whileStopped(Transfer transfer) const {
    try {
        if (stopsDevice_) Pel_ConfigureTornel4::shutdown(device_);
        transfer();
    } catch (const std::exception&) {
        try {
            const Port::WorkLimit none;  // the work may have ended because nobody waits for it
            if (stopsDevice_ && device_.isReachable()) finish();
        } catch (const std::exception&) {
            // The session hears of the first failure.
        }
        throw;
    }
    finish();
}

// Also when nobody waits for the call any more.
void Pel_ConfigFrame::finish() const {
    const Port::WorkLimit none;
    if (stopsDevice_) Pel_ConfigureTornel4::startup(device_);
    Pel_ConfigureTornel4::applyVccauxReduction(device_);
}

// The device gives a frame of no meaning first.
void Pel_ConfigFrame::readFrames(std::span<std::uint8_t> frames) const {
    const AnsweringDevice device(device_);
    checkSize(frames.size());
    Pel_ByteBuffer data(kFrameBytes + frames.size(), 0, 0);
    device_.reset();
    whileStopped([&] {
        beginPackets();
        device_.sendPackets(
            "ffffffffaa99556620000000"  // dummy, sync, nothing
            "3000800100000004"          // command: read frames
            "30002001" +
            word(frameAddress_) + "28006000" +
            word(0x48000000 | data.getSize() / 4) +  // read the frame output
            "2000000020000000");
        device_.load(Pel_IRCommand::CFG_OUT);
        device.read(Pel_IRCommand::CFG_OUT, data, progress_);
        device.reset();
    });
    data.swapBitOrderWithinEachByte();
    std::copy_n(data.uPtr() + kFrameBytes, frames.size(), frames.data());
}

// A frame of zeros pushes the last one through.
void Pel_ConfigFrame::writeFrames(std::span<const std::uint8_t> frames) const {
    checkSize(frames.size());
    device_.requireAccess(true);
    device_.reset();
    const std::uint32_t idcode = device_.idcode() & 0x0FFFFFFF;  // of any revision
    const std::string script =
        "ffffffffaa99556620000000"          // dummy, sync, nothing
        "30008001000000072000000020000000"  // command: reset the check
        "30018001" +
        word(idcode) + "20000000" +
        (stopsDevice_ ? "300080010000000820000000" : "") +  // command: assert GHIGH
        "3000800100000001"                                  // command: write frames
        "30002001" +
        word(frameAddress_) + "30004000" + word(0x50000000 | (kFrameBytes + frames.size()) / 4);
    Pel_ByteBuffer stream = Pel_ByteBuffer::hex2BinReverse(script.c_str());
    const std::size_t packetBytes = stream.getSize();
    stream.swapBitOrderWithinEachByte();  // as it would stand in a file
    stream.insertBytes(packetBytes, frames.size() + kFrameBytes);
    std::ranges::copy(frames, stream.uPtr() + packetBytes);
    whileStopped([&] {
        beginPackets();
        Pel_ByteBuffer shown(stream.uPtr(), stream.getSize(), 0, 0);
        shown.swapByteOrder(0, shown.getSize());
        device_.tell(PEL_MSG_INFO, shown.bin2HexString(0).ptr());
        stream.swapBitOrderWithinEachByte();
        device_.write(stream, PELJTAG_TEST_LOGIC_RESET, progress_);
    });
}

}  // namespace PelRT
