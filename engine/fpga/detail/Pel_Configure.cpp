#include "engine/fpga/detail/Pel_Configure.h"

#include <algorithm>
#include <array>
#include <memory>
#include <string>

#include "engine/api/PelFpga.h"
#include "engine/fpga/detail/Pel_ConfigData.h"
#include "engine/fpga/detail/Pel_ConfigureTornel.h"
#include "engine/fpga/detail/Pel_ConfigureTornel4.h"
#include "engine/fpga/stream/Pel_BitStreamPacket.h"
#include "foundation/portability/process/UT_TIME.h"

namespace PelRT {
namespace {

constexpr std::uint32_t kAlternativeField = 0x7000;
constexpr std::uint32_t kMostAlternatives = 4;

// Behind the first sync word of a stream.
std::optional<std::size_t> endOfSyncWord(std::span<const std::uint8_t> stream) {
    constexpr std::array<std::uint8_t, 4> kSyncWord = {0x55, 0x99, 0xAA, 0x66};  // AA995566 as it is shifted
    for (std::size_t end = 4; end <= stream.size(); end += 4) {
        if (std::ranges::equal(stream.subspan(end - 4, 4), kSyncWord)) return end;
    }
    return std::nullopt;
}

bool isPacketAt(std::size_t wanted, std::span<const std::uint8_t> packets, std::uint32_t algorithmId) {
    const auto packet = Pel_BitStreamPacket::create(packets, algorithmId);
    while (!packet->isEnd() && packet->getPosition() < wanted) packet->next();
    return packet->getPosition() == wanted;
}

}  // namespace

template <class Algorithm>
std::unique_ptr<Pel_Configure> Pel_Configure::create(const Task& task) {
    return std::make_unique<Algorithm>(task);
}

void Pel_Configure::configure(std::uint32_t session, std::uint32_t deviceIndex,
                              std::span<const std::uint8_t> file, const char* format, std::uint32_t options,
                              std::uint32_t* resultFlags, PelJtagProgressFunc progress) {
    constexpr struct {
        std::uint32_t algorithmId;
        std::unique_ptr<Pel_Configure> (*create)(const Task& task);
    } kAlgorithms[] = {
        {1, create<Pel_ConfigureTornel>},  {2, create<Pel_ConfigureTornelII>},
        {3, create<Pel_ConfigureBrisca3>}, {4, create<Pel_ConfigureBrisca3>},
        {5, create<Pel_ConfigureTornel4>}, {6, create<Pel_ConfigureTornel5>},
        {7, create<Pel_ConfigureBrisca3>}, {8, create<Pel_ConfigureTornel6>},
    };
    const FpgaDevice device(session, deviceIndex);
    if (!format) device.fail("Pel_Configure::configure() bad arguments");
    const std::uint32_t algorithmId = device.algorithmId();
    const std::uint32_t alternative = (options & kAlternativeField) / 0x1000;
    if (alternative >= 1 && alternative <= kMostAlternatives) {
        device.fail("Alt config algo " + std::to_string(alternative) + " not yet implemented.");
    }
    for (const auto& algorithm : kAlgorithms) {
        if (algorithm.algorithmId != algorithmId) continue;
        *resultFlags = 0;
        const auto run =
            algorithm.create({device, algorithmId, file, format, options, resultFlags, progress});
        device.requireAccess(run->aligns());
        return run->doConfigure();
    }
    device.fail("Configuration not supported for the target device.");
}

// What can't be asked afterwards fails here, before the device gets anything.
Pel_Configure::Pel_Configure(const Task& task) : device_(task.device), task_(task) {
    if (wants(PELFPGA_CHECK_INSTRUCTION_DONE)) capture_.emplace(device_, task.algorithmId);
    if (wants(PELFPGA_CHECK_STATUS_DONE | PELFPGA_CHECK_STATUS_CRC))
        status_.emplace(device_, task.algorithmId);
}

void Pel_Configure::convertData() {
    Pel_ConfigData data = Pel_ConfigData::convert(task_.file, task_.format, device_);
    configData_ = std::move(data.stream);
    if (data.readbackAllowed) *task_.resultFlags |= PELFPGA_READBACK_ALLOWED;
    if (data.writeAllowed) *task_.resultFlags |= PELFPGA_WRITE_ALLOWED;
}

void Pel_Configure::clearConfiguration(std::uint32_t held, const char* failure) const {
    constexpr int kMostPolls = 5000;
    Pel_IRStatus capture(device_, task_.algorithmId);
    device_.load(Pel_IRCommand::JPROGRAM);
    if (held != Pel_IRCommand::BYPASS) device_.load(held);
    for (int i = 0; i < kMostPolls; ++i) {
        UT_DELAY::Millidelay(1);
        capture.read(held);
        if (capture.isInitComplete()) return;
    }
    device_.fail(failure);
}

void Pel_Configure::insertPackets(const char* script, std::size_t wanted, std::size_t searched) {
    const std::span<const std::uint8_t> stream(configData_.uPtr(), configData_.getSize());
    const auto begin = endOfSyncWord(stream.first(std::min(stream.size(), searched)));
    if (!begin) return;
    const bool isThere =
        wanted > *begin && isPacketAt(wanted - *begin, stream.subspan(*begin), task_.algorithmId);
    const std::size_t position = isThere ? wanted : *begin;
    Pel_ByteBuffer packets = Pel_ByteBuffer::hex2BinReverse(script);
    configData_.insertBytes(position, packets.getSize());
    std::copy_n(packets.uPtr(), packets.getSize(), configData_.uPtr() + position);
}

void Pel_Configure::shiftData() { device_.write(configData_, PELJTAG_RUN_TEST_IDLE, task_.progress); }

void Pel_Configure::checkResult() {
    if (capture_) {
        capture_->read(Pel_IRCommand::BYPASS);
        if (capture_->isDone()) *task_.resultFlags |= PELFPGA_INSTRUCTION_DONE;
    }
    if (status_ && *task_.resultFlags & PELFPGA_READBACK_ALLOWED) {
        status_->read();
        if (wants(PELFPGA_CHECK_STATUS_DONE) && status_->isDone()) *task_.resultFlags |= PELFPGA_STATUS_DONE;
        if (wants(PELFPGA_CHECK_STATUS_CRC) && status_->hasCrcError())
            *task_.resultFlags |= PELFPGA_STATUS_CRC_ERROR;
    }
}

}  // namespace PelRT
