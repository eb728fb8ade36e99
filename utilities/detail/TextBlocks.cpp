/*
 * Puts each text behind the last one in the current block and counts the texts per block. The
 * space of a removed text isn't used again; a block's memory is released as a whole when its count
 * falls to zero.
 */
#include "utilities/detail/TextBlocks.h"

#include <algorithm>

#include "foundation/portability/files/Port_Env.h"

const char* TextBlocks::add(std::string_view text) {
    const std::size_t size = text.size() + 1;
    if (!current_ || current_->used + size > current_->size) current_ = &addBlock(size);
    char* const copy = current_->bytes.get() + current_->used;
    *std::ranges::copy(text, copy).out = '\0';
    current_->used += size;
    ++current_->texts;
    return copy;
}

TextBlocks::Block& TextBlocks::addBlock(std::size_t least) {
    const std::size_t usual = Port_Env::GetEnv("UT_NCH_SMOKETEST") ? 256 : 65536;
    // With 256 as the usual size, a text of 300 characters gets a block of 301 bytes.
    const std::size_t size = std::max(usual, least);
    auto bytes = std::make_unique<char[]>(size);
    const char* const start = bytes.get();
    totalSize_ += size;
    return blocks_.try_emplace(start, Block{std::move(bytes), size}).first->second;
}

void TextBlocks::remove(const char* text) {
    const auto found = blocks_.lower_bound(text);  // the last one that begins before it
    if (found == blocks_.end()) return;
    Block& block = found->second;
    if (!std::less<>()(text, found->first + block.size) || --block.texts > 0) return;
    // Otherwise add() would go on writing to the released block.
    if (current_ == &block) current_ = nullptr;
    totalSize_ -= block.size;
    blocks_.erase(found);
}

void TextBlocks::clear() {
    blocks_.clear();
    current_ = nullptr;
    totalSize_ = 0;
}
