#include "engine/fpga/detail/Pel_IRStatus.h"

#include <algorithm>
#include <numeric>

namespace PelRT {
namespace {

struct CaptureLayout {
    std::uint32_t firstAlgorithm, lastAlgorithm;
    std::uint32_t doneBit;
    const char* names;
    std::string (*furtherName)(std::uint32_t bit);  // from bit 6 on; null: none
};

constexpr std::uint32_t kNamedBits = 6;
constexpr char kNames[] = "Always One,Always Zero,ISC_Done,ISC_Enabled,Init Complete,DONE";

constexpr CaptureLayout kLayouts[] = {
    {1, 1, 2, "Always One,Always Zero,DONE,INIT,PROGRAM_B", nullptr},
    {2, 6, 5, kNames, [](std::uint32_t bit) { return "Cpu bit " + std::to_string((bit - 2) % 4); }},
    {7, 8, 5, kNames, [](std::uint32_t) { return std::string(" "); }},
};

const CaptureLayout* layoutOf(std::uint32_t algorithmId) {
    for (const CaptureLayout& layout : kLayouts) {
        if (algorithmId >= layout.firstAlgorithm && algorithmId <= layout.lastAlgorithm) return &layout;
    }
    return nullptr;
}

}  // namespace

void Pel_IRStatus::read(std::uint32_t instruction) {
    capture_.clear();
    const std::vector<std::uint32_t> lengths = device_.irLengths();
    const auto own = lengths.begin() + device_.index();
    const std::uint32_t total = std::accumulate(lengths.begin(), lengths.end(), 0u);
    const std::uint32_t offset = std::accumulate(own + 1, lengths.end(), 0u);  // these leave the chain first

    Pel_ByteBuffer chain(total / 8 + 1, 0, 0);
    std::fill_n(chain.uPtr(), chain.getSize(), 0xFF);
    chain.setBits(offset, std::min(*own, 32u), instruction);
    device_.exchangeInstructions(chain, total);
    chain.shiftBitsDown(static_cast<std::int32_t>(offset));
    capture_.assign(chain.uPtr(), chain.uPtr() + (*own + 7) / 8);
    if (*own % 8 != 0) capture_.back() &= 0xFF >> (8 - *own % 8);
    // Every device captures these two first. A line that nobody drives doesn't show both.
    if (!getBit(0) || getBit(1)) device_.fail("Internal Error: Failed reading JTAG Instruction Register.");
}

bool Pel_IRStatus::getBit(std::uint32_t bit) const {
    return bit / 8 < capture_.size() && (capture_[bit / 8] >> bit % 8 & 1) != 0;
}

bool Pel_IRStatus::isDone() const {
    const CaptureLayout* const layout = layoutOf(algorithmId_);
    return layout && getBit(layout->doneBit);
}

void Pel_IRStatus::copyCapture(std::uint8_t* destination, std::uint32_t bitCount) const {
    std::copy_n(capture_.begin(), std::min<std::size_t>(capture_.size(), (std::uint64_t{bitCount} + 7) / 8),
                destination);
}

std::string Pel_IRStatus::getFieldNames() const {
    const CaptureLayout* const layout = layoutOf(algorithmId_);
    if (!layout) return "";
    std::string names = layout->names;
    const std::uint32_t length = layout->furtherName ? device_.irLength() : 0;
    for (std::uint32_t bit = kNamedBits; bit < length; ++bit) names += ',' + layout->furtherName(bit);
    return names;
}

}  // namespace PelRT
