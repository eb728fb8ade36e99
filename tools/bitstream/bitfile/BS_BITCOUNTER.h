#pragma once

#include <cstdint>

#include "platform/Export.h"
#include "tools/bitstream/bitfile/BitstreamTypes.h"

// Counts the clocks that a daisy chain needs: the length count of the older families. Devices of the older
// families that follow each other form a segment, and so do those of the first two packet families.
class DORVEL_API BS_BITCOUNTER {
public:
    explicit BS_BITCOUNTER(bool express = false) : express_(express) { reset(); }

    // Forgets the open segment.
    void reset();
    // The next device of the chain, with the bits of its frames.
    void adddevice(FAMILY family, std::int64_t bits);
    // The bits of the whole chain, and how many of them are ones behind the last frame. `extra` stays as it
    // is when the last device takes packets.
    void getcounts(std::int64_t& length, std::int64_t& extra) const;

private:
    // Each device delays the stream by a bit, the segment ends on a byte, and its last device starts up.
    std::int64_t bitsBehindFrames() const;
    // Of a segment of older devices that packets carry.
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
