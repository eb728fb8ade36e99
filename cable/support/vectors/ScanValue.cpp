#include "cable/support/vectors/ScanValue.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <functional>

#include "platform/bytes/BitCopy.h"
#include "platform/bytes/HexDigits.h"

namespace DorCommNS {
namespace {

using platform::bytesOfBits;
using platform::copyBits;

constexpr auto kDigitPairs = [] {
    constexpr auto kDigits = platform::kLowerHexDigits;
    std::array<std::array<char, 2>, 256> pairs{};
    for (std::size_t byte = 0; byte < pairs.size(); ++byte)
        pairs[byte] = {kDigits[byte >> 4], kDigits[byte & 15]};
    return pairs;
}();

}  // namespace

ScanValue::ScanValue(GrowingBytes bytes, std::uint64_t count) : count_(count), bytes_(std::move(bytes)) {
    bytes_.resize(bytesOfBits(count));
    clearSpareBits();
}

bool ScanValue::isAllZero() const {
    return std::ranges::all_of(bytes_, [](std::uint8_t byte) { return byte == 0; });
}

void ScanValue::append(const std::uint8_t* bits, std::uint64_t count) {
    if (count == 0) return;
    bytes_.resize(bytesOfBits(count_ + count));
    copyBits(bytes_.begin(), count_, bits, 0, count);
    count_ += count;
}

void ScanValue::extendTo(std::uint64_t count, bool level) {
    if (count <= count_) return;
    if (level && count_ % 8 != 0) bytes_.back() |= static_cast<std::uint8_t>(0xFF << count_ % 8);
    bytes_.resize(bytesOfBits(count), level ? 0xFF : 0);
    count_ = count;
    clearSpareBits();
}

ScanValue& ScanValue::operator&=(const ScanValue& mask) {
    std::ranges::transform(bytes_, mask.bytes_, bytes_.begin(), std::bit_and<std::uint8_t>());
    return *this;
}

ScanValue ScanValue::slice(std::uint64_t first, std::uint64_t count) const {
    ScanValue piece(count, false);
    copyBits(piece.bytes_.begin(), 0, bytes_.begin(), first, count);
    return piece;
}

void ScanValue::clearSpareBits() {
    if (count_ % 8 != 0) bytes_.back() &= static_cast<std::uint8_t>((1 << count_ % 8) - 1);
}

void appendHexDigits(std::string& text, std::span<const std::uint8_t> bytes) {
    text.resize(text.size() + 2 * bytes.size());
    char* behind = text.data() + text.size();
    for (const std::uint8_t byte : bytes) {
        behind -= 2;
        std::memcpy(behind, kDigitPairs[byte].data(), 2);
    }
}

}  // namespace DorCommNS
