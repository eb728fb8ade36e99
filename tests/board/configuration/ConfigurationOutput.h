#pragma once

#include <cstdint>
#include <deque>

#include "tests/board/DataRegister.h"
#include "tests/board/configuration/FrameMemory.h"

namespace board {

// The register that gives out what read packets asked for: words one after the other, the most significant
// bit first, then zeros.
class ConfigurationOutput : public DataRegister {
public:
    // `leadingBits` of each scan come before the first word.
    ConfigurationOutput(const FrameMemory& frames, unsigned wordBits, unsigned leadingBits)
        : frames_(frames), wordBits_(wordBits), leadingBits_(leadingBits) {}

    void clear() { readings_.clear(); }
    // A register's value, over and over when more words were asked for than it has.
    void queue(std::uint32_t value, std::uint32_t words) { readings_.push_back({value, words, false}); }
    // One frame of zeros, then the frames from this address on.
    void queueFrames(std::uint32_t address, std::uint32_t words) {
        readings_.push_back({address, words, true});
    }

    void capture() override;
    std::uint64_t shift(std::uint64_t in, unsigned clocks) override;
    bool nextBit() const override;

private:
    struct Reading {
        std::uint32_t value;  // or the address of the first frame
        std::uint32_t words;
        bool isOfFrames;
        std::uint32_t given = 0;
    };
    std::uint32_t comingWord() const;
    std::uint32_t nextWord();

    const FrameMemory& frames_;
    unsigned wordBits_;
    unsigned leadingBits_;
    std::deque<Reading> readings_;
    std::uint32_t word_ = 0;
    unsigned bitsLeft_ = 0;
};

}  // namespace board
