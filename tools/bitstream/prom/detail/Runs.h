#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "tools/bitstream/prom/BS_PROM.h"

// The walk over the images that all writers of PROM files share.
namespace bitimage {

// Modulo 2^32.
inline std::uint32_t sumOf(std::span<const std::uint8_t> bytes) {
    std::uint32_t sum = 0;
    // The compiler adds a block of a fixed size up all at once.
    constexpr std::size_t kBlock = 16;
    for (; bytes.size() >= kBlock; bytes = bytes.subspan(kBlock)) {
        std::uint16_t blockSum = 0;
        for (const std::uint8_t byte : bytes.first<kBlock>()) blockSum += byte;
        sum += blockSum;
    }
#pragma GCC unroll 4
    for (const std::uint8_t byte : bytes) sum += byte;
    return sum;
}

// The bytes that one image has within the range of a PROM. Addresses count from the start of that range.
struct Run {
    BS_PROM* image;
    std::int64_t address;
    std::span<const std::uint8_t> bytes;  // in the order of the image, which may run against the addresses

    std::int64_t end() const { return address + std::ssize(bytes); }
};

// In the order of the list; `end` is no part of the range. An image that begins just there has an empty run.
std::vector<Run> runsWithin(const DARRAY_BS_PROMPTR& images, std::int64_t start, std::int64_t end);

// How many of the addresses below `size` no run has.
std::int64_t uncoveredBytes(std::vector<Run> runs, std::int64_t size);

// Data that follow each other without their addresses, and so may leave their places.
class Sequence {
public:
    struct Move {
        std::int64_t from, to;
    };

    void append(std::int64_t address, std::size_t size) {
        if (size > 0 && address != size_ && !firstMove_) firstMove_ = {address, size_};
        size_ += static_cast<std::int64_t>(size);
    }
    // Of the first data that don't stand where they belong; nothing when all do.
    const std::optional<Move>& firstMove() const { return firstMove_; }

private:
    std::optional<Move> firstMove_;
    std::int64_t size_ = 0;
};

// Hands a run out by rising addresses and as it stands in the file. Its bytes are added to the checksums of
// the image and of the file on the way.
class RunReader {
public:
    RunReader(const Run& run, bool swap, std::uint32_t& checksum)
        : rest_(run), swap_(swap), checksum_(checksum) {}

    bool atEnd() const { return rest_.bytes.empty(); }
    // Of the next byte.
    std::int64_t address() const { return rest_.address; }
    // Valid until the next call.
    std::span<const std::uint8_t> take(std::size_t most);

private:
    Run rest_;
    const bool swap_;
    std::uint32_t& checksum_;
    std::vector<std::uint8_t> piece_;
};

// The first `size` bytes of the PROM, with `fill` where there is no run; all of them go into the checksum.
BS_BITSTREAM collect(const std::vector<Run>& runs, std::int64_t size, std::uint8_t fill, bool swap,
                     std::uint32_t& checksum);

}  // namespace bitimage
