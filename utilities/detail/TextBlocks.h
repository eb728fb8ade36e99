#pragma once

#include <cstddef>
#include <functional>
#include <map>
#include <memory>
#include <string_view>

// Keeps texts, each with a terminating zero, in blocks of 64 KB, so that many short ones take little more
// memory than they are long. With UT_NCH_SMOKETEST in the environment blocks have 256 bytes, which shows
// mistakes sooner.
class TextBlocks {
public:
    const char* add(std::string_view text);
    // Releases the text's block with its last text. A text that isn't in a block is left alone.
    void remove(const char* text);
    void clear();

    std::size_t totalSize() const { return totalSize_; }

private:
    struct Block {
        std::unique_ptr<char[]> bytes;
        std::size_t size;
        std::size_t used = 0;
        std::size_t texts = 0;
    };

    Block& addBlock(std::size_t least);

    std::map<const char*, Block, std::greater<>> blocks_;  // by address
    Block* current_ = nullptr;                             // takes new texts
    std::size_t totalSize_ = 0;
};
