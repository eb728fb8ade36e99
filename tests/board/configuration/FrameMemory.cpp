#include "tests/board/configuration/FrameMemory.h"

#include <algorithm>

namespace board {

void FrameMemory::setFrameWords(unsigned words) {
    if (words == frameWords_) return;
    frameWords_ = words;
    clear();
}

std::uint32_t FrameMemory::beginWrite(std::uint32_t address, std::uint32_t words) {
    const std::uint32_t frames = words / frameWords_;
    const std::uint32_t stored = frames == 0 ? 0 : frames - 1;
    next_ = std::uint64_t{address} * frameWords_;
    end_ = next_ + std::uint64_t{stored} * frameWords_;
    return stored;
}

void FrameMemory::write(std::span<const std::uint32_t> words) {
    while (!words.empty() && next_ < end_) {
        std::vector<std::uint32_t>& page = pages_[next_ / kPageWords];
        page.resize(kPageWords);
        const std::uint64_t offset = next_ % kPageWords;
        const std::uint64_t count = std::min({words.size(), kPageWords - offset, end_ - next_});
        std::ranges::copy(words.first(count), page.begin() + static_cast<std::ptrdiff_t>(offset));
        words = words.subspan(count);
        next_ += count;
    }
}

std::uint32_t FrameMemory::word(std::uint32_t address, unsigned index) const {
    const std::uint64_t position = std::uint64_t{address} * frameWords_ + index;
    const auto page = pages_.find(position / kPageWords);
    return page == pages_.end() ? 0 : page->second[position % kPageWords];
}

}  // namespace board
