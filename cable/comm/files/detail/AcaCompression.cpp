#include "cable/comm/files/detail/AcaCompression.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <string_view>
#include <vector>

// The compressed form is a row of fields, each with its lowest bit first: the number of bytes (32 bits), then
// blocks. A 0 is followed by three bytes as they are, a 1 by how far back an earlier run of bytes begins and
// by its length (8 bits). The distance has as many bits as the farthest that is possible at this point.
namespace DorCommNS {
namespace {

constexpr std::string_view kCharacters = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz_@";
constexpr unsigned kBitsOfCharacter = 6;
constexpr std::size_t kFarthest = 8191;
constexpr std::size_t kLiteralBytes = 3;
constexpr std::size_t kShortestRun = 4;
constexpr std::size_t kLongestRun = 255;
constexpr unsigned kMostHashBits = 14;

class CharacterStream {
public:
    void put(std::uint32_t field, unsigned bits) {
        pending_ |= std::uint64_t{field} << pendingBits_;
        for (pendingBits_ += bits; pendingBits_ >= kBitsOfCharacter; pendingBits_ -= kBitsOfCharacter) {
            text_ += kCharacters[pending_ % kCharacters.size()];
            pending_ >>= kBitsOfCharacter;
        }
    }
    std::string text() && {
        put(0, kBitsOfCharacter - 1);
        return std::move(text_);
    }

private:
    std::string text_;
    std::uint64_t pending_ = 0;
    unsigned pendingBits_ = 0;
};

// Finds earlier runs. It remembers one place for each beginning, so that its time is linear whatever the
// bytes.
class RunFinder {
public:
    struct Run {
        std::size_t distance = 0, length = 0;
    };

    explicit RunFinder(std::span<const std::uint8_t> bytes)
        : bytes_(bytes),
          hashBits_(std::clamp<unsigned>(std::bit_width(bytes.size()), 1, kMostHashBits)),
          lastPlaces_(std::size_t{1} << hashBits_) {}

    Run runAt(std::size_t place) {
        if (bytes_.size() - place < kShortestRun) return {};
        const std::size_t earlier = lastPlaceOf(place);
        if (earlier == place || place - earlier > kFarthest) return {};
        const auto rest = bytes_.subspan(place, std::min(kLongestRun, bytes_.size() - place));
        const auto end =
            std::mismatch(rest.begin(), rest.end(), bytes_.begin() + static_cast<std::ptrdiff_t>(earlier))
                .first;
        return {place - earlier, static_cast<std::size_t>(end - rest.begin())};
    }

    void remember(std::size_t first, std::size_t end) {
        for (std::size_t place = first; place < end && bytes_.size() >= place + kShortestRun; ++place) {
            lastPlaceOf(place) = static_cast<std::uint32_t>(place);
        }
    }

private:
    std::uint32_t& lastPlaceOf(std::size_t place) {
        constexpr std::uint32_t kScatter = 0x9E3779B1;
        std::uint32_t beginning;
        std::memcpy(&beginning, &bytes_[place], sizeof beginning);
        return lastPlaces_[beginning * kScatter >> (32 - hashBits_)];
    }

    std::span<const std::uint8_t> bytes_;
    unsigned hashBits_;
    std::vector<std::uint32_t> lastPlaces_;
};

}  // namespace

std::string acaCompressed(std::span<const std::uint8_t> bytes) {
    CharacterStream out;
    RunFinder finder(bytes);
    out.put(static_cast<std::uint32_t>(bytes.size()), 32);
    for (std::size_t place = 0; place < bytes.size();) {
        const auto [distance, length] = finder.runAt(place);
        const bool isRun = length >= kShortestRun;
        const std::size_t end = std::min(place + (isRun ? length : kLiteralBytes), bytes.size());
        out.put(isRun, 1);
        if (isRun) {
            out.put(static_cast<std::uint32_t>(distance), std::bit_width(std::min(place, kFarthest)));
            out.put(static_cast<std::uint32_t>(length), 8);
        } else {
            for (const std::uint8_t byte : bytes.subspan(place, end - place)) out.put(byte, 8);
        }
        finder.remember(place, end);
        place = end;
    }
    return std::move(out).text();
}

}  // namespace DorCommNS
