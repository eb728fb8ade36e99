/*
 * Keeps frame data in pages of kPageFrames frames, which are created by the first write that
 * touches them and read as zeros until then. beginWrite() opens a window in units of words, and
 * successive write() calls fill it piece by piece until it is full.
 */
#include "tests/board/FrameMemory.h"

#include <algorithm>

namespace board {

void FrameMemory::setFrameWords(unsigned words) {
    // Addresses are scaled by the frame length, so stored pages lose their meaning when it
    // changes.
    if (words == frameWords_) return;
    frameWords_ = words;
    clear();
}

std::uint32_t FrameMemory::beginWrite(std::uint32_t address, std::uint32_t words) {
    const std::uint32_t frames = words / frameWords_;
    // The last whole frame is not stored: with 10-word frames, 30 words store two frames and 10
    // words store none. frameWords_ must not be zero here.
    const std::uint32_t stored = frames == 0 ? 0 : frames - 1;
    next_ = std::uint64_t{address} * frameWords_;
    end_ = next_ + std::uint64_t{stored} * frameWords_;
    return stored;
}

void FrameMemory::write(std::span<const std::uint32_t> words) {
    const std::uint64_t pageWords = std::uint64_t{kPageFrames} * frameWords_;
    while (!words.empty() && next_ < end_) {
        std::vector<std::uint32_t>& page = pages_[static_cast<std::uint32_t>(next_ / pageWords)];
        page.resize(pageWords);
        const std::uint64_t offset = next_ % pageWords;
        // A copy stops at the end of the input, of the page or of the window, whichever comes
        // first.
        const std::uint64_t count = std::min({words.size(), pageWords - offset, end_ - next_});
        std::ranges::copy(words.first(count), page.begin() + static_cast<std::ptrdiff_t>(offset));
        words = words.subspan(count);
        next_ += count;
    }
}

std::uint32_t FrameMemory::word(std::uint32_t address, unsigned index) const {
    const auto found = pages_.find(address / kPageFrames);
    return found == pages_.end() ? 0 : found->second.at(address % kPageFrames * frameWords_ + index);
}

}  // namespace board
