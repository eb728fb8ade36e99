#include "cable/ports/JtpBitBuffer.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "cable/support/bits/Bits.h"

static_assert(std::endian::native == std::endian::little, "words go to the cable as they are in memory");

namespace DorCommNS {
namespace {

constexpr int kGroupSlots = 4;
constexpr int kGroupBytes = 2;
constexpr int kMostSlots = JtpBitBuffer::kCapacity / kGroupBytes * kGroupSlots;
constexpr int kMostPinStates = JtpBitBuffer::kCapacity / 2;

// Of slot 0 in the first byte of a group, which is also their place in a state of the pins, and in the
// second.
constexpr unsigned kTdi = 0x01, kTms = 0x10;
constexpr unsigned kClock = 0x01, kCapture = 0x10;
constexpr unsigned kTckHigh = 0x80;

// The cable hands over captured bits in words of so many, and needs the last one of each at the end of a
// group.
constexpr int kCaptureWord = 32;

bool levelAt(const Slots::Levels& levels, int slot) {
    return levels.bits ? bitAt(levels.bits, static_cast<std::uint64_t>(slot)) : levels.level;
}

unsigned levelsAt(const Slots& slots, int slot) {
    const bool tms = levelAt(slots.tms, slot) || (slots.endsWithTms && slot == slots.count - 1);
    return (levelAt(slots.tdi, slot) ? kTdi : 0) | (tms ? kTms : 0);
}

// Four nibbles, each into the bottom of a group of its own.
std::uint64_t spread(std::uint64_t nibbles) {
    nibbles = (nibbles | nibbles << 24) & 0x000000FF000000FF;
    return (nibbles | nibbles << 12) & 0x000F000F000F000F;
}

}  // namespace

JtpBitBuffer::JtpBitBuffer(int headerSize)
    : headerSize_(std::max(headerSize, 0)),
      stream_(
          std::make_unique_for_overwrite<std::uint8_t[]>(static_cast<std::size_t>(headerSize_ + kCapacity))),
      captured_(std::make_unique_for_overwrite<std::uint8_t[]>(kCapacity)) {}

void JtpBitBuffer::setForUpdate(bool isForUpdate) {
    reset();
    isForUpdate_ = isForUpdate;
}

void JtpBitBuffer::reset() { count_ = captureCount_ = 0; }

bool JtpBitBuffer::hasRoomFor(const Slots& slots) const {
    if (isForUpdate_) return count_ + 2 * (slots.count + 1) <= kMostPinStates;
    const int paddings = 1 + (slots.isCaptured ? slots.count / kCaptureWord : 0);
    return count_ + slots.count + paddings * (kGroupSlots - 1) <= kMostSlots;
}

void JtpBitBuffer::interleaveBits(const Slots& slots) {
    if (slots.count <= 0) return;
    if (slots.isCaptured) captureCount_ += slots.count;
    if (isForUpdate_) return interleaveCpldUpdateBits(slots);
    if (slots.isCaptured) return addCaptured(slots);

    const int head = std::min(slots.count, -count_ & (kGroupSlots - 1));
    addOneByOne(slots, 0, head);
    const int done = slots.tms.bits ? head : addWholeGroups(slots, head, slots.count - slots.endsWithTms);
    addOneByOne(slots, done, slots.count);
}

void JtpBitBuffer::addSlot(unsigned levels, unsigned actions) {
    std::uint8_t* const group = groups() + count_ / kGroupSlots * kGroupBytes;
    const int place = count_++ % kGroupSlots;
    if (place == 0) group[0] = group[1] = 0;
    group[0] |= static_cast<std::uint8_t>(levels << place);
    group[1] |= static_cast<std::uint8_t>(actions << place);
}

void JtpBitBuffer::addOneByOne(const Slots& slots, int from, int to) {
    for (int slot = from; slot < to; ++slot) addSlot(levelsAt(slots, slot), slots.isClocked ? kClock : 0);
}

// The road of a configuration: sixteen slots at a time, from the start of a group on. Answers the first slot
// that is left.
int JtpBitBuffer::addWholeGroups(const Slots& slots, int from, int to) {
    constexpr int kStep = 16;
    constexpr std::uint64_t kAllSlots = 0x000F000F000F000F;
    const bool isTdiHigh = !slots.tdi.bits && slots.tdi.level;
    const std::uint64_t common = kAllSlots * ((isTdiHigh ? kTdi : 0) | (slots.tms.level ? kTms : 0) |
                                              (slots.isClocked ? kClock << 8 : 0));
    // A step reads four bytes, of which it needs three at most.
    const int readable = slots.tdi.bits ? 8 * (byteCount(slots.count) - 2) : to;
    const int steps = std::max(std::min(to, readable) - from, 0) / kStep;

    std::uint8_t* out = groups() + count_ / kGroupSlots * kGroupBytes;
    const std::uint8_t* const in = slots.tdi.bits;
    for (int step = 0; step < steps; ++step, out += sizeof common) {
        std::uint32_t window = 0;
        if (in) std::memcpy(&window, in + 2 * step, sizeof window);
        const std::uint64_t word = spread(window >> from & 0xFFFF) | common;
        std::memcpy(out, &word, sizeof word);
    }
    count_ += steps * kStep;
    return from + steps * kStep;
}

void JtpBitBuffer::addCaptured(const Slots& slots) {
    unsigned levels = 0;
    for (int slot = 0; slot < slots.count; ++slot) {
        if (slot == slots.count - 1 || (slot + 1) % kCaptureWord == 0) {
            while (count_ % kGroupSlots != kGroupSlots - 1) addSlot(levels, 0);
        }
        levels = levelsAt(slots, slot);
        addSlot(levels, kCapture | (slots.isClocked ? kClock : 0));
    }
}

// Two states a slot. A run of clocks ends with two more that lower TCK again.
void JtpBitBuffer::interleaveCpldUpdateBits(const Slots& slots) {
    const auto addPair = [this](unsigned levels, bool isClocked) {
        groups()[count_++] = static_cast<std::uint8_t>(levels);
        groups()[count_++] = static_cast<std::uint8_t>(levels | (isClocked ? kTckHigh : 0));
    };
    for (int slot = 0; slot < slots.count; ++slot) addPair(levelsAt(slots, slot), slots.isClocked);
    if (slots.isClocked) addPair(levelsAt(slots, slots.count - 1), false);
}

void JtpBitBuffer::takeInCapture() { isForUpdate_ ? unpackCapturedBits() : alignCapturedBits(); }

void JtpBitBuffer::alignCapturedBits() {
    const int rest = captureCount_ % kCaptureWord;
    if (rest != 0) alignLastWord(captured() + (captureCount_ - rest) / 8, rest <= 16 ? 2 : 4, rest);
}

// Each came in a byte of its own.
void JtpBitBuffer::unpackCapturedBits() {
    unsigned byte = 0;
    for (int bit = 0; bit < captureCount_; ++bit) {
        byte = (bit % 8 == 0 ? 0 : byte) | unsigned{captured_[bit] != 0} << bit % 8;
        captured_[bit / 8] = static_cast<std::uint8_t>(byte);
    }
}

void alignLastWord(std::uint8_t* word, int wordBytes, int rest) {
    std::uint32_t value = 0;
    std::memcpy(&value, word, static_cast<std::size_t>(wordBytes));
    value >>= 8 * wordBytes - rest;
    std::memcpy(word, &value, static_cast<std::size_t>(wordBytes));
}

}  // namespace DorCommNS
