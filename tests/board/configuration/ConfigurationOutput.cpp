#include "tests/board/configuration/ConfigurationOutput.h"

namespace board {

void ConfigurationOutput::capture() {
    word_ = 0;
    bitsLeft_ = leadingBits_;
}

std::uint64_t ConfigurationOutput::shift(std::uint64_t, unsigned clocks) {
    std::uint64_t out = 0;
    for (unsigned i = 0; i < clocks; ++i) {
        if (bitsLeft_ == 0) {
            word_ = nextWord();
            bitsLeft_ = wordBits_;
        }
        out |= std::uint64_t{word_ >> --bitsLeft_ & 1} << i;
    }
    return out;
}

bool ConfigurationOutput::nextBit() const {
    return (bitsLeft_ != 0 ? word_ >> (bitsLeft_ - 1) : comingWord() >> (wordBits_ - 1)) & 1;
}

std::uint32_t ConfigurationOutput::comingWord() const {
    if (readings_.empty()) return 0;
    const Reading& reading = readings_.front();
    if (!reading.isOfFrames) return reading.value;
    const std::uint32_t frame = reading.given / frames_.frameWords();
    return frame == 0 ? 0 : frames_.word(reading.value + frame - 1, reading.given % frames_.frameWords());
}

std::uint32_t ConfigurationOutput::nextWord() {
    const std::uint32_t word = comingWord();
    if (!readings_.empty() && ++readings_.front().given == readings_.front().words) readings_.pop_front();
    return word;
}

}  // namespace board
