#pragma once

#include <cstdint>
#include <memory>

#include "platform/Export.h"

namespace DorCommNS {

// What the wires do in a run of slots, the cycles of a cable's clock.
struct Slots {
    // A level for all slots, or a bit for each.
    struct Levels {
        bool level = false;
        const std::uint8_t* bits = nullptr;
    };

    int count = 0;
    Levels tdi = {}, tms = {};
    bool endsWithTms = false;  // in the last slot, whatever `tms` says
    bool isClocked = true;     // else only time passes
    bool isCaptured = false;
};

// Collects slots as the stream that a cable plays in one go. Two bytes hold four slots, slot k in bit k of
// each half: TDI and TMS in the first byte, "clock" and "capture TDO" in the second.
//
// The stream that updates the cable's own logic has a byte for each state of the pins instead: TDI in bit 0,
// TMS in bit 4, TCK in bit 7. There the count is of bytes.
class DORVEL_API JtpBitBuffer {
public:
    static constexpr int kCapacity = 0x80000;
    // An empty buffer has room for a run of so many slots of any kind.
    static constexpr int kLongestRun = 0x10000;

    // The stream begins with `headerSize` bytes for the port.
    explicit JtpBitBuffer(int headerSize);

    bool isForUpdate() const { return isForUpdate_; }
    // Chooses the stream that updates the cable's own logic, or the usual one, and empties the buffer.
    void setForUpdate(bool isForUpdate);

    bool hasRoomFor(const Slots& slots) const;
    // Appends the slots, for which hasRoomFor() must be true.
    void interleaveBits(const Slots& slots);
    void reset();

    int count() const { return count_; }
    int captureCount() const { return captureCount_; }
    std::uint8_t* stream() { return stream_.get(); }

    // Where the port puts the cable's answer, and the same as plain bits once takeInCapture() has run.
    std::uint8_t* captured() { return captured_.get(); }
    void takeInCapture();

private:
    std::uint8_t* groups() { return stream_.get() + headerSize_; }
    void addSlot(unsigned levels, unsigned actions);
    void addOneByOne(const Slots& slots, int from, int to);
    int addWholeGroups(const Slots& slots, int from, int to);
    void addCaptured(const Slots& slots);
    void interleaveCpldUpdateBits(const Slots& slots);
    void alignCapturedBits();
    void unpackCapturedBits();

    int headerSize_;
    std::unique_ptr<std::uint8_t[]> stream_, captured_;
    int count_ = 0;
    int captureCount_ = 0;
    bool isForUpdate_ = false;
};

// Cables answer in words of `wordBytes` bytes and fill the last one from its top. This moves the `rest` bits
// of that word to its bottom.
DORVEL_API void alignLastWord(std::uint8_t* word, int wordBytes, int rest);

}  // namespace DorCommNS
