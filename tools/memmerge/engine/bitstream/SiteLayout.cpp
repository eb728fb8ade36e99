#include "tools/memmerge/engine/bitstream/SiteLayout.h"

#include <algorithm>

#include "platform/bytes/BitOrder.h"
#include "tools/memmerge/engine/data/BitFields.h"
#include "tools/memmerge/engine/devices/Sites.h"

namespace memmerge {
namespace {

struct Geometry {
    SitePattern pattern;
    std::uint32_t framesPerSite, sliceBits;
    std::uint32_t rows, dataRowBits, parityRowBits;
    // The data bits that a row begins with. The others follow in ascending order, then the parity bits; what
    // remains of the slice is empty.
    std::span<const std::uint16_t> firstBits;
};

constexpr std::uint16_t kRamb4Bits[] = {56, 24, 25, 57, 49, 17, 16, 48, 60, 28, 30, 62, 54, 22, 20, 52,
                                        58, 26, 27, 59, 51, 19, 18, 50, 61, 29, 31, 63, 55, 23, 21, 53};
constexpr std::uint16_t kTornel2Bits[] = {248, 216, 184, 152, 24, 56, 88, 120};
constexpr std::uint16_t kBrisca3Bits[] = {24, 152, 280, 408, 536, 664, 792, 8};
constexpr std::uint16_t kHalfSiteBits[] = {126, 94, 62, 30, 110, 78, 46, 14};

constexpr Geometry kGeometries[] = {
    {SitePattern::Ramb4, 64, 72, 64, 64, 0, kRamb4Bits},
    {SitePattern::Tornel2, 64, 320, 64, 256, 32, kTornel2Bits},
    {SitePattern::Brisca3, 76, 256, 1, 16384, 2048, kBrisca3Bits},  // one row through 72 frames
    {SitePattern::Brisca6, 64, 288, 64, 256, 32, {}},
    {SitePattern::HalfSite, 128, 160, 128, 128, 16, kHalfSiteBits},
    {SitePattern::FullSite, 128, 320, 128, 256, 32, kTornel2Bits},
};

// Bits that follow each other in a slice and in the content.
struct Run {
    std::uint32_t frame, sliceBit, contentBit, count;
};

const Geometry& geometryOf(const MEMORYType& type) {
    return *std::ranges::find(kGeometries, type.pattern, &Geometry::pattern);
}
const Geometry& smallestGeometry(const DeviceTableType& device) {
    return geometryOf(device.family.memoryTypes.front());
}

// The number of a RAMB4's frame is that of its row with the six bits reversed.
std::uint32_t frameOfRow(const Geometry& geometry, std::uint32_t row) {
    return geometry.pattern == SitePattern::Ramb4
               ? platform::reversedByte(static_cast<std::uint8_t>(row)) >> 2
               : row;
}

std::vector<std::uint32_t> orderOfRow(const Geometry& geometry) {
    std::vector<std::uint32_t> order(geometry.firstBits.begin(), geometry.firstBits.end());
    for (std::uint32_t bit = 0; bit < geometry.dataRowBits + geometry.parityRowBits; ++bit) {
        if (std::ranges::count(geometry.firstBits, bit) == 0) order.push_back(bit);
    }
    return order;
}

std::vector<Run> makeRuns(const Geometry& geometry) {
    const std::vector<std::uint32_t> order = orderOfRow(geometry);
    std::vector<Run> runs;
    for (std::uint32_t row = 0; row < geometry.rows; ++row) {
        const std::uint32_t dataBase = row * geometry.dataRowBits;
        const std::uint32_t parityBase = geometry.rows * geometry.dataRowBits + row * geometry.parityRowBits;
        for (std::uint32_t place = 0; place < order.size(); ++place) {
            const std::uint32_t bit = order[place];
            const Run next{
                frameOfRow(geometry, row) + place / geometry.sliceBits, place % geometry.sliceBits,
                bit < geometry.dataRowBits ? dataBase + bit : parityBase + bit - geometry.dataRowBits, 1};
            const bool goesOn = next.sliceBit > 0 && runs.back().count < kWidestField &&
                                runs.back().contentBit + runs.back().count == next.contentBit;
            if (goesOn) {
                ++runs.back().count;
            } else {
                runs.push_back(next);
            }
        }
    }
    return runs;
}

const std::vector<Run>& runsOf(const MEMORYType& type) {
    static std::vector<Run> made[std::size(kGeometries)];
    const Geometry& geometry = geometryOf(type);
    std::vector<Run>& runs = made[&geometry - kGeometries];
    if (runs.empty()) runs = makeRuns(geometry);
    return runs;
}

// Calls `copy` with each run and its first bit in the block.
void forEachRun(const DeviceTableType& device, const MEMORYType& type, std::uint32_t unit, auto copy) {
    const std::uint64_t sliceStart = device.bramStartBit + unit * smallestGeometry(device).sliceBits;
    const std::uint64_t frameBits = device.bramFrameBits;
    for (const Run& run : runsOf(type)) copy(run, run.frame * frameBits + sliceStart + run.sliceBit);
}

// Turns round the order of the words of this width in each byte, or that of the bytes in each word of up to
// 32 bits.
void swizzle(std::span<std::uint8_t> bytes, std::uint64_t width) {
    if (width == 16 || width == 32) {
        for (; !bytes.empty(); bytes = bytes.subspan(width / 8)) std::ranges::reverse(bytes.first(width / 8));
    } else if (width == 1 || width == 2 || width == 4) {
        for (std::uint8_t& byte : bytes) {
            unsigned turned = 0;
            for (unsigned shift = 0; shift < 8; shift += width)
                turned = turned << width | (byte >> shift & ((1u << width) - 1));
            byte = static_cast<std::uint8_t>(turned);
        }
    }
}

// The bit of a lane of this width that a Brisca6 site holds as its data bit `bit`.
std::uint32_t remapBrisca6Bit(std::uint32_t bit, std::int64_t width) {
    constexpr std::uint32_t kHalfOfSite = 8192, kHalfWord = 16;
    if (width == 2 || width == 4 || width == 8 || width == 16)
        return bit ^ static_cast<std::uint32_t>(width - 1);
    if (width != 32) return bit;
    const std::uint32_t word = bit % kHalfOfSite / kHalfWord;
    return (2 * word + (bit < kHalfOfSite ? 1 : 0)) * kHalfWord + (bit % kHalfWord ^ (kHalfWord - 1));
}

enum class Direction { ToFrames, FromFrames };

void remapBrisca6(std::span<std::uint8_t> data, std::int64_t width, Direction direction) {
    const SiteContent before(data.begin(), data.end());
    for (std::uint32_t siteBit = 0; siteBit < data.size() * 8; ++siteBit) {
        std::uint32_t from = remapBrisca6Bit(siteBit, width), to = siteBit;
        if (direction == Direction::FromFrames) std::swap(from, to);
        const unsigned mask = 0x80u >> to % 8;
        data[to / 8] = static_cast<std::uint8_t>((data[to / 8] & ~mask) |
                                                 (before[from / 8] << from % 8 & 0x80 ? mask : 0));
    }
}

void reverseBitsOfEach(std::span<std::uint8_t> bytes) {
    platform::reverseBitsOfBytes(bytes.data(), bytes.data(), bytes.size());
}

}  // namespace

std::size_t blockBytes(const DeviceTableType& device) {
    return smallestGeometry(device).framesPerSite * device.bramFrameBits / 8;
}

std::size_t blockReach(const DeviceTableType& device) {
    const std::uint32_t slicesEnd =
        device.bramStartBit + unitsPerBlock(device) * smallestGeometry(device).sliceBits;
    return blockBytes(device) + (std::max(slicesEnd, device.bramFrameBits) - device.bramFrameBits) / 8;
}

SiteContent siteContentOf(const MemoryContent& content) {
    SiteContent bytes(content.data.begin(), content.data.end());
    bytes.insert(bytes.end(), content.parity.begin(), content.parity.end());
    return bytes;
}

void placeSiteBits(const DeviceTableType& device, const MEMORYType& type, std::uint32_t unit,
                   const BitLaneType& lane, SiteContent content, std::span<std::uint8_t> block) {
    const auto data = std::span(content).first(type.dataBits / 8);
    reverseBitsOfEach(std::span(content).subspan(data.size()));
    if (type.pattern == SitePattern::Brisca6) {
        swizzle(data, lane.dataWidth());
        remapBrisca6(data, lane.width(), Direction::ToFrames);
    }
    forEachRun(
        device, type, unit, [source = std::span(content), block](const Run& run, std::uint64_t blockBit) {
            writeBits<BitOrder::HighFirst>(block, blockBit, run.count,
                                           readBits<BitOrder::HighFirst>(source, run.contentBit, run.count));
        });
}

SiteContent extractSiteBits(const DeviceTableType& device, const MEMORYType& type, std::uint32_t unit,
                            const BitLaneType* lane, std::span<const std::uint8_t> block) {
    SiteContent content((type.dataBits + type.parityBits) / 8);
    forEachRun(device, type, unit,
               [target = std::span(content), block](const Run& run, std::uint64_t blockBit) {
                   writeBits<BitOrder::HighFirst>(target, run.contentBit, run.count,
                                                  readBits<BitOrder::HighFirst>(block, blockBit, run.count));
               });
    if (!lane) return content;
    const auto data = std::span(content).first(type.dataBits / 8);
    if (type.pattern == SitePattern::Brisca6) {
        remapBrisca6(data, lane->width(), Direction::FromFrames);
    } else {
        swizzle(data, lane->dataWidth());
        reverseBitsOfEach(std::span(content).subspan(data.size()));
    }
    return content;
}

}  // namespace memmerge
