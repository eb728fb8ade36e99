#include "tests/board/configuration/PacketReader.h"

#include <algorithm>

#include "tests/board/DataRegister.h"

namespace board {
namespace {

constexpr std::uint32_t kShortHeader = 1;
constexpr std::uint32_t kLongHeader = 2;
// The second half of the long sync word, which devices with the short one get as well.
constexpr std::uint32_t kSyncTail = 0x5566;
constexpr std::uint32_t kRead = 1;
constexpr std::uint32_t kWrite = 2;

std::uint64_t mirrored(std::uint64_t bits) {
    bits = (bits >> 1 & 0x5555555555555555) | (bits & 0x5555555555555555) << 1;
    bits = (bits >> 2 & 0x3333333333333333) | (bits & 0x3333333333333333) << 2;
    bits = (bits >> 4 & 0x0F0F0F0F0F0F0F0F) | (bits & 0x0F0F0F0F0F0F0F0F) << 4;
    return __builtin_bswap64(bits);
}

}  // namespace

void PacketReader::restart() {
    window_ = 0;
    windowBits_ = 0;
    payload_ = 0;
    countWords_ = 0;
}

void PacketReader::take(std::uint64_t bits, unsigned count) {
    std::uint64_t coming = mirrored(bits);
    while (count > 0) {
        // A sync word may stand at any bit, but not inside a payload.
        const unsigned step = payload_ > 0 ? std::min(count, generation_.wordBits - windowBits_) : 1;
        window_ = window_ << step | coming >> (64 - step);
        coming <<= step;
        count -= step;
        windowBits_ += step;
        if (payload_ == 0 && (window_ & lowBits(generation_.syncBits)) == generation_.syncWord) {
            restart();
            isSynchronised_ = true;
            handler_.synchronised();
        } else if (windowBits_ == generation_.wordBits) {
            windowBits_ = 0;
            const std::uint32_t word = static_cast<std::uint32_t>(window_ & lowBits(generation_.wordBits));
            if (payload_ > 0) {
                deliver({&word, 1});
            } else if (isSynchronised_) {
                takeHeader(word);
            }
        }
    }
}

void PacketReader::take(std::span<const std::uint64_t> words) {
    while (!words.empty()) {
        if (const std::size_t taken = takePayload(words)) {
            words = words.subspan(taken);
        } else {
            take(words.front(), 64);
            words = words.subspan(1);
        }
    }
}

// Takes the words that hold nothing but payload, a limited number at a time. Answers how many.
std::size_t PacketReader::takePayload(std::span<const std::uint64_t> words) {
    constexpr std::size_t kMost = 256;
    const unsigned width = generation_.wordBits, carried = windowBits_;
    const std::uint64_t missing = std::uint64_t{payload_} * width;
    if (missing < 64 + carried) return 0;
    const std::size_t count = std::min({words.size(), kMost, (missing - carried) / 64});
    std::uint32_t payload[kMost * 4];
    std::size_t filled = 0;
    for (const std::uint64_t word : words.first(count)) {
        const std::uint64_t coming = mirrored(word);
        const std::uint64_t joined = carried == 0 ? coming : window_ << (64 - carried) | coming >> carried;
        window_ = coming;
        for (unsigned shift = 64; shift > 0;) {
            payload[filled++] = static_cast<std::uint32_t>(joined >> (shift -= width) & lowBits(width));
        }
    }
    deliver({payload, filled});
    return count;
}

void PacketReader::deliver(std::span<const std::uint32_t> words) {
    handler_.write(words);
    payload_ -= static_cast<std::uint32_t>(words.size());
    if (payload_ > 0) return;
    window_ &= lowBits(windowBits_);  // no part of a payload may pass for one of a sync word
    handler_.endWrite();
}

void PacketReader::takeHeader(std::uint32_t word) {
    if (countWords_ > 0) {
        count_ = count_ << 16 | word;
        if (--countWords_ == 0) begin(operation_, address_, count_);
    } else if (handler_.takesLooseWord(word)) {
        return;
    } else if (generation_.wordBits == 32) {
        takeWideHeader(word);
    } else {
        takeNarrowHeader(word);
    }
}

// A long packet is a short header without words, which names the register, and a long one with the count.
void PacketReader::takeWideHeader(std::uint32_t word) {
    const std::uint32_t kind = word >> 29, operation = word >> 27 & 3;
    if (kind == kShortHeader && operation != 0) {
        address_ = word >> 13 & 0x3FFF;
        begin(operation, address_, word & 0x7FF);
    } else if (kind == kLongHeader) {
        begin(operation, address_, word & 0x7FFFFFF);
    }
}

// Whether the last word is a piece from the middle of a longer sync word, which can begin at any bit.
bool PacketReader::isWithinSyncWord() const {
    for (unsigned seen = generation_.wordBits + 1; seen < generation_.syncBits; ++seen) {
        if ((window_ & lowBits(seen)) == generation_.syncWord >> (generation_.syncBits - seen)) return true;
    }
    return false;
}

// A long header names the register itself, and two words with the count follow.
void PacketReader::takeNarrowHeader(std::uint32_t word) {
    const std::uint32_t kind = word >> 13, operation = word >> 11 & 3;
    if ((kind != kShortHeader && kind != kLongHeader) || operation == 0 || word == kSyncTail) return;
    if (isWithinSyncWord()) return;
    address_ = word >> 5 & 0x3F;
    if (kind == kShortHeader) {
        begin(operation, address_, word & 0x1F);
    } else {
        operation_ = operation;
        count_ = 0;
        countWords_ = 2;
    }
}

void PacketReader::begin(std::uint32_t operation, std::uint32_t address, std::uint32_t words) {
    if (words == 0) return;
    if (operation == kRead) handler_.read(address, words);
    if (operation == kWrite) {
        payload_ = words;
        handler_.beginWrite(address, words);
    }
}

}  // namespace board
