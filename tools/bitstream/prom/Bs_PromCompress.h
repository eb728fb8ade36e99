#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "platform/Export.h"
#include "tools/bitstream/bits/BS_BITSTREAM.h"

class BS_PROM;

// Literal bytes that wait for their packet, at most 128.
using CBQueue = std::vector<std::uint8_t>;

// Compresses an image for a PROM that expands it while it configures. The result is a sequence of packets,
// whose control bytes stand with their bits reversed:
//
//     n - 1, then n bytes    these 1 to 128 bytes
//     n + 127, p             3 to 128 bytes from place p of a ring that holds the last 256 ones
//
// No packet crosses a multiple of the boundary, and the 256 bytes behind one are literal, so that the PROM
// can begin there.
class DORVEL_API Bs_PromCompress {
public:
    // Replaces the image's data and settles its end. False, after an error message, for a boundary below 1. A
    // boundary of a few hundred bytes or less may be impossible to meet, which ends the process.
    bool Compress(BS_PROM* image, std::int64_t boundary);

    // The steps that Compress() consists of. This one begins with an image, which must not change until the
    // last step.
    void set_prom(BS_PROM* image, std::int64_t boundary);
    // Takes the next byte of the image. Answers 1, or 0 behind the last byte.
    int getMCSByte(std::uint8_t& byte);
    // With a negative `run` the byte joins the queue. Otherwise the queue is written to the output, and with
    // a positive `run` then a packet that repeats so many bytes from `position` of the ring.
    void encodeWrite(CBQueue* queue, std::uint8_t byte, int run, int position);
    const BS_BITSTREAM& output() const { return out_; }

private:
    void flush(CBQueue& queue);
    // Fewer where the image ends.
    void takeLiterals(CBQueue& queue, std::int64_t count);
    void takeBestPacket(CBQueue& queue);
    void meetBoundary(CBQueue& queue);

    BS_BITSTREAM out_;
    std::span<const std::uint8_t> input_;
    std::size_t position_ = 0;
    std::int64_t boundary_ = 1;
};
