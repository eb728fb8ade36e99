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

std::uint32_t ConfigurationOutput::nextWord() {
    if (readings_.empty()) return 0;
    Reading& reading = readings_.front();
    const std::uint32_t index = reading.given++;
    std::uint32_t word = reading.value;
    if (reading.isOfFrames) {
        const std::uint32_t frame = index / frames_.frameWords();
        word = frame == 0 ? 0 : frames_.word(reading.value + frame - 1, index % frames_.frameWords());
    }
    if (reading.given == reading.words) readings_.pop_front();
    return word;
}

}  // namespace board
