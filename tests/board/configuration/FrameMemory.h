#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <vector>

namespace board {

// The configuration memory: frames of equal length, addresses counting up by one.
class FrameMemory {
public:
    explicit FrameMemory(unsigned frameWords) : frameWords_(frameWords) {}

    unsigned frameWords() const { return frameWords_; }
    // Forgets all frames when the length is another one.
    void setFrameWords(unsigned words);
    void clear() { pages_.clear(); }

    // Starts to write frames from this address on. The last one of them only pushes the others through the
    // device's frame buffer and is not stored. Answers how many will be.
    std::uint32_t beginWrite(std::uint32_t address, std::uint32_t words);
    void write(std::span<const std::uint32_t> words);

    // Zero where nothing was written.
    std::uint32_t word(std::uint32_t address, unsigned index) const;

private:
    static constexpr std::uint64_t kPageWords = 16 << 10;

    unsigned frameWords_;
    std::map<std::uint64_t, std::vector<std::uint32_t>> pages_;
    std::uint64_t next_ = 0;  // word to write, counted from address 0
    std::uint64_t end_ = 0;
};

}  // namespace board
