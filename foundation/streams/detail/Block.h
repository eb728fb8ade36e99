#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>

namespace ksl::iostreams {

// A protected container is a sequence of blocks. Each is a header of 24 characters and its payload:
//   8  tag: "DvrV", two characters of the version, 'E' or 'D', 'B'
//   8  plain length, hexadecimal, blanks on the left
//   8  stored length, likewise: the size of the payload
inline constexpr std::size_t kTagSize = 8;
inline constexpr std::string_view kTagBegin = "DvrV";
inline constexpr std::size_t kHeaderSize = 24;
inline constexpr std::uint32_t kPlainBlock = 64000;  // how the writer cuts its data
inline constexpr std::uint32_t kPlainLimit = 64854;  // the longest that a reader takes
inline constexpr std::uint32_t kStoredLimit = 65536;
inline constexpr std::uint32_t kTightest = 1032;  // plain bytes that zlib packs into one at best
// A container with this tag begins with a block for its key, the only one that stands for no plain bytes.
inline constexpr std::string_view kHybridTag = "DvrVHYEB";

using Header = std::span<std::uint8_t, kHeaderSize>;

struct BlockLengths {
    std::uint32_t plain = 0;
    std::uint32_t stored = 0;

    // Nothing for a header that no writer makes: it is damaged.
    static std::optional<BlockLengths> of(std::span<const std::uint8_t, kHeaderSize> header);
    void writeTo(Header header, std::string_view tag) const;
};

// One block on its way through a chain: its payload in the form of the stage that it has reached.
class Block {
public:
    std::uint32_t plainLength = 0;
    std::size_t size = 0;

    Header header() { return Header(memory_.get(), kHeaderSize); }
    std::uint8_t* payload() { return memory_.get() + kHeaderSize; }
    std::span<std::uint8_t> bytes() { return {payload(), size}; }

private:
    std::unique_ptr<std::uint8_t[]> memory_ =
        std::make_unique_for_overwrite<std::uint8_t[]>(kHeaderSize + kStoredLimit);
};

}  // namespace ksl::iostreams
