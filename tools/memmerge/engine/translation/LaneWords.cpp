#include "tools/memmerge/engine/translation/LaneWords.h"

#include <algorithm>

#include "platform/bytes/BitOrder.h"
#include "tools/memmerge/engine/data/BitFields.h"

namespace memmerge {
namespace {

constexpr unsigned kDigitBits = 4;

std::uint64_t fillerBits(const BitLaneType& lane) {
    return (kDigitBits - lane.parityBits % kDigitBits) % kDigitBits;
}
std::uint64_t reversed(std::uint64_t value, unsigned count) {
    return __builtin_bswap64(platform::reverseBitsOfBytes(value)) >> (64 - count);
}

// The data or the parity of one word.
struct Field {
    std::span<std::uint8_t> buffer;
    std::uint64_t index, width;
    bool isLowBitFirst;
};

Field parityOf(const BitLaneType& lane, std::uint64_t index) {
    return {lane.content->parity, index, lane.parityBits, false};
}
Field dataOf(const BitLaneType& lane, std::uint64_t index) {
    return {lane.content->data, index, lane.dataWidth(), lane.isLowBitFirst()};
}

// Hands on the bits `from` up to `to`, counted from the highest, in pieces that readBits() and writeBits()
// take: the first one of each, its place in the buffer, and how many there are.
void forPieces(const Field& field, std::uint64_t from, std::uint64_t to, auto apply) {
    while (from < to) {
        const auto count = static_cast<unsigned>(std::min<std::uint64_t>(to - from, kWidestField));
        const std::uint64_t lowest = field.isLowBitFirst ? from : field.width - from - count;
        apply(from, field.index * field.width + lowest, count);
        from += count;
    }
}

std::uint64_t inOrderOf(const Field& field, std::uint64_t bits, unsigned count) {
    return field.isLowBitFirst ? reversed(bits, count) : bits;
}

// The field's first bit is this one of the source, which may lie outside it.
void writeField(const Field& field, std::int64_t start, const SourceBits& source) {
    const auto inField = [&](std::uint64_t bit) {
        return static_cast<std::uint64_t>(
            std::clamp<std::int64_t>(static_cast<std::int64_t>(bit) - start, 0, field.width));
    };
    forPieces(field, inField(source.position), inField(source.end),
              [&](std::uint64_t from, std::uint64_t place, unsigned count) {
                  const std::uint64_t bits = readBits<BitOrder::HighFirst>(source.bytes, start + from, count);
                  writeBits<BitOrder::LowFirst>(field.buffer, place, count, inOrderOf(field, bits, count));
              });
}

void readField(const Field& field, std::uint64_t start, std::span<std::uint8_t> row) {
    forPieces(field, 0, field.width, [&](std::uint64_t from, std::uint64_t place, unsigned count) {
        const std::uint64_t bits = readBits<BitOrder::LowFirst>(field.buffer, place, count);
        writeBits<BitOrder::HighFirst>(row, start + from, count, inOrderOf(field, bits, count));
    });
}

void writeLaneWord(BitLaneType& lane, std::uint64_t index, std::int64_t start, const SourceBits& source) {
    start += static_cast<std::int64_t>(fillerBits(lane));
    writeField(parityOf(lane, index), start, source);
    writeField(dataOf(lane, index), start + lane.parityBits, source);
}

// Words of whole bytes, which lie `step` bytes apart in the source.
void copyWords(std::uint8_t* to, const std::uint8_t* from, std::uint64_t count, std::uint64_t size,
               std::uint64_t step) {
    if (size == 1 && step == 1) {
        std::copy_n(from, count, to);
    } else if (size == 1) {
        for (std::uint64_t i = 0; i < count; ++i) to[i] = from[i * step];
    } else {
        for (std::uint64_t i = 0; i < count; ++i)
            std::reverse_copy(from + i * step, from + i * step + size, to + i * size);
    }
}

// One lane's words of a source.
struct Share {
    BitLaneType& lane;
    std::uint64_t firstIndex, count;
    std::int64_t start;  // of the first one in the source
    std::uint64_t step;  // to the next

    bool fits() const {
        const std::uint64_t words = firstIndex + count;
        return words * lane.dataWidth() <= lane.content->data.size() * 8 &&
               words * lane.parityBits <= lane.content->parity.size() * 8;
    }

    void write(const SourceBits& source) const {
        const auto writeWord = [&](std::uint64_t i) {
            writeLaneWord(lane, firstIndex + i, start + i * step, source);
        };
        const bool isBytewise =
            lane.parityBits == 0 && lane.width() % 8 == 0 && start % 8 == 0 && !lane.isLowBitFirst();
        if (isBytewise && count > 2) {
            // Only the first and the last can be parts of words.
            const std::uint64_t size = lane.dataWidth() / 8;
            writeWord(0);
            copyWords(&lane.content->data[(firstIndex + 1) * size], &source.bytes[(start + step) / 8],
                      count - 2, size, step / 8);
            writeWord(count - 1);
        } else {
            for (std::uint64_t i = 0; i < count; ++i) writeWord(i);
        }
        // Data mostly comes in the order of its addresses.
        auto& placedBits = lane.content->placedBits;
        std::uint64_t& placed =
            placedBits.try_emplace(placedBits.end(), firstIndex * lane.dataWidth())->second;
        placed = std::max(placed, count * lane.dataWidth());
    }
};

}  // namespace

std::uint64_t sourceWidth(const BitLaneType& lane) {
    return static_cast<std::uint64_t>(lane.width()) + fillerBits(lane);
}

bool dealWords(std::span<BitLaneType> lanes, const LaneAddresses& addresses, SourceBits& source) {
    if (source.isEmpty()) return true;
    if (addresses.first >= addresses.end) return false;
    const auto width = static_cast<std::uint64_t>(lanes.front().width());
    const std::uint64_t stride = sourceWidth(lanes.front());
    const std::uint64_t bitsPerAddress = addresses.countWords ? width : 8;
    const std::uint64_t firstWord = addresses.first * bitsPerAddress / width;
    const std::uint64_t endWord = (addresses.end * bitsPerAddress + width - 1) / width;
    // Data with filler bits is no row of bytes, so it begins with the word that its address lies in.
    const std::uint64_t skipped = stride == width ? addresses.first * bitsPerAddress % width : 0;

    SourceBits taken = source;
    taken.end = std::min(source.end, source.position + (endWord - firstWord) * stride - skipped);
    const std::uint64_t words = (skipped + taken.end - taken.position + stride - 1) / stride;
    const auto share = [&](std::uint64_t i) {
        const std::uint64_t word = firstWord + i;
        return Share{lanes[word % lanes.size()], word / lanes.size(), (words - i - 1) / lanes.size() + 1,
                     static_cast<std::int64_t>(taken.position + i * stride - skipped), lanes.size() * stride};
    };
    const std::uint64_t shares = std::min<std::uint64_t>(words, lanes.size());
    for (std::uint64_t i = 0; i < shares; ++i) {
        if (!share(i).fits()) return false;
    }
    for (std::uint64_t i = 0; i < shares; ++i) share(i).write(taken);
    const auto filler = static_cast<unsigned>(stride - width);
    for (std::uint64_t i = 0; filler > 0 && i < words; ++i) {
        source.hasLostBits |=
            readBits<BitOrder::HighFirst>(taken.bytes, taken.position + i * stride, filler) != 0;
    }
    source.position = taken.end;
    return true;
}

std::vector<std::uint8_t> gatherWords(const BitLaneType& lane, std::uint64_t first, std::uint64_t count) {
    const std::uint64_t stride = sourceWidth(lane);
    std::vector<std::uint8_t> row((count * stride + 7) / 8);
    for (std::uint64_t i = 0; i < count; ++i) {
        const std::uint64_t start = i * stride + fillerBits(lane);
        readField(parityOf(lane, first + i), start, row);
        readField(dataOf(lane, first + i), start + lane.parityBits, row);
    }
    return row;
}

}  // namespace memmerge
