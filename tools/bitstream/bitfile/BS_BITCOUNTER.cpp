#include "tools/bitstream/bitfile/BS_BITCOUNTER.h"

namespace {

// In bits.
constexpr int kPreamble = 40, kExpressPreamble = 56, kLongerDq5200Preamble = 8;
constexpr int kStartUp = 8, kExpressStartUp = 72;
constexpr int kLeastDq4000Padding = 3;
constexpr int kPassOnPackets = 128, kMoreTornel2Packets = 480;
constexpr int kWord = 32;

constexpr std::int64_t roundedUp(std::int64_t bits, int unit) { return (bits + unit - 1) / unit * unit; }

}  // namespace

void BS_BITCOUNTER::reset() {
    devices_ = 0;
    segmentBits_ = express_ ? kExpressPreamble : kPreamble;
    sawDq4000_ = lastWasTornel2_ = lastWasPacket_ = false;
}

void BS_BITCOUNTER::adddevice(FAMILY family, std::int64_t bits) {
    const bool isPacket = family == FAMILY_TORNEL || family == FAMILY_TORNEL2;
    if (lastWasPacket_) segmentBits_ += kPassOnPackets;
    if (lastWasTornel2_) {
        segmentBits_ += kMoreTornel2Packets;
    } else if (lastWasPacket_ && family == FAMILY_TORNEL2) {
        segmentBits_ += kPassOnPackets;
    }
    if (devices_ > 0 && isPacket != lastWasPacket_) {
        totalBits_ += isPacket ? wrappedLength() : segmentBits_;
        reset();
    }

    if (devices_ == 0 && isPacket) segmentBits_ = 0;
    if (devices_ == 0 && family == FAMILY_DQ5200 && !express_) segmentBits_ += kLongerDq5200Preamble;
    segmentBits_ += bits;
    ++devices_;
    sawDq4000_ |= family == FAMILY_DQ4000;
    lastWasTornel2_ = family == FAMILY_TORNEL2;
    lastWasPacket_ = isPacket;
    sawPacket_ |= isPacket;
}

void BS_BITCOUNTER::getcounts(std::int64_t& length, std::int64_t& extra) const {
    if (lastWasPacket_) {
        length = totalBits_ + segmentBits_ + roundedUp(devices_ - 1, kWord);
        return;
    }
    extra = bitsBehindFrames();
    length = totalBits_ + (sawPacket_ ? wrappedLength() : segmentBits_ + extra);
}

std::int64_t BS_BITCOUNTER::bitsBehindFrames() const {
    const std::int64_t delay = devices_ > 1 ? devices_ : 0;
    std::int64_t padding = roundedUp(segmentBits_ + delay, 8) - (segmentBits_ + delay);
    if (sawDq4000_ && padding < kLeastDq4000Padding) padding += 8;
    return delay + padding + (express_ ? kExpressStartUp : kStartUp);
}

std::int64_t BS_BITCOUNTER::wrappedLength() const {
    return roundedUp(segmentBits_ + bitsBehindFrames(), kWord) + roundedUp(devices_, kWord);
}
