#pragma once

#include <cstdint>

#include "platform/Export.h"
#include "tools/bitstream/bitfile/BitstreamTypes.h"

// Counts the clocks that a daisy chain needs: the length count of the older families. Devices of the older
// families that follow each other form a segment, and so do those of the first two packet families.
class DORVEL_API BS_BITCOUNTER {
public:
    explicit BS_BITCOUNTER(bool express = false) : express_(express) { reset(); }

    // Begins a new segment, without what was counted for the present one. Closed segments stay counted.
    void reset();
    // Appends a device to the chain; `bits` is the length of all its frames.
    void adddevice(FAMILY family, std::int64_t bits);
    // `length` becomes the number of bits of the whole chain, `extra` how many of them are ones behind the
    // last frame. `extra` stays as it is when the last device takes packets.
    void getcounts(std::int64_t& length, std::int64_t& extra) const;

private:
    // The number of ones behind the frames of the open segment: each device delays the stream by a bit, the
    // segment ends on a byte, and its last device needs clocks to start up.
    std::int64_t bitsBehindFrames() const;
    // The length of the open segment when its devices are older ones and get their bits within packets.
    std::int64_t wrappedLength() const;

    bool express_;
    std::int64_t totalBits_ = 0;  // of the closed segments
    bool sawPacket_ = false;

    std::int64_t devices_;
    std::int64_t segmentBits_;
    bool sawDq4000_;
    bool lastWasTornel2_;
    bool lastWasPacket_;
};
