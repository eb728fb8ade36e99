#include "engine/util/Pel_ByteBuffer.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <stdexcept>
#include <string_view>
#include <utility>

#include "engine/util/detail/HexDigit.h"
#include "platform/bytes/BitOrder.h"
#include "platform/bytes/HexDigits.h"

namespace PelRT {
namespace {

constexpr std::size_t kReversedTextPad = 10;

std::uint64_t load(const unsigned char* from) {
    std::uint64_t word;
    std::memcpy(&word, from, sizeof word);
    return word;
}
void store(unsigned char* to, std::uint64_t word) { std::memcpy(to, &word, sizeof word); }

std::unique_ptr<unsigned char[]> allocate(std::size_t size, std::size_t padLow, std::size_t padHigh) {
    std::size_t total = 0;
    if (__builtin_add_overflow(size, padLow, &total) || __builtin_add_overflow(total, padHigh, &total)) {
        throw std::bad_array_new_length();
    }
    return std::make_unique_for_overwrite<unsigned char[]>(total);
}

}  // namespace

Pel_ByteBuffer::Pel_ByteBuffer(std::size_t size, std::size_t padLow, std::size_t padHigh)
    : storage_(allocate(size, padLow, padHigh)), size_(size), padLow_(padLow), padHigh_(padHigh) {
    clear();
}

Pel_ByteBuffer::Pel_ByteBuffer(const void* source, std::size_t size, std::size_t padLow, std::size_t padHigh)
    : storage_(allocate(size, padLow, padHigh)), size_(size), padLow_(padLow), padHigh_(padHigh) {
    if (size) std::memcpy(live(), source, size);
}

Pel_ByteBuffer Pel_ByteBuffer::withBitOrderSwapped(std::span<const std::uint8_t> source, std::size_t padLow,
                                                   std::size_t padHigh) {
    Pel_ByteBuffer copy;
    copy.storage_ = allocate(source.size(), padLow, padHigh);
    copy.size_ = source.size();
    copy.padLow_ = padLow;
    copy.padHigh_ = padHigh;
    platform::reverseBitsOfBytes(source.data(), copy.live(), source.size());
    return copy;
}

Pel_ByteBuffer::Pel_ByteBuffer(Pel_ByteBuffer&& other) noexcept
    : storage_(std::move(other.storage_)),
      size_(std::exchange(other.size_, 0)),
      padLow_(std::exchange(other.padLow_, 0)),
      padHigh_(std::exchange(other.padHigh_, 0)),
      pendingShift_(std::exchange(other.pendingShift_, 0)) {}

Pel_ByteBuffer& Pel_ByteBuffer::operator=(Pel_ByteBuffer&& other) noexcept {
    Pel_ByteBuffer taken(std::move(other));
    std::swap(storage_, taken.storage_);
    std::swap(size_, taken.size_);
    std::swap(padLow_, taken.padLow_);
    std::swap(padHigh_, taken.padHigh_);
    std::swap(pendingShift_, taken.pendingShift_);
    return *this;
}

void Pel_ByteBuffer::init(std::size_t size, std::size_t padLow, std::size_t padHigh) {
    *this = Pel_ByteBuffer(size, padLow, padHigh);
}

void Pel_ByteBuffer::clear() {
    if (size_) std::memset(live(), 0, size_);
}

unsigned char* Pel_ByteBuffer::uPtr() {
    applyShift();
    return live();
}

void Pel_ByteBuffer::applyShift() {
    const unsigned shift = std::exchange(pendingShift_, 0);
    if (shift == 0 || size_ == 0) return;
    unsigned char* const bytes = live();
    std::size_t i = 0;
    for (; size_ - i > sizeof(std::uint64_t); i += sizeof(std::uint64_t)) {
        const std::uint64_t next = bytes[i + sizeof(std::uint64_t)];
        store(bytes + i, load(bytes + i) >> shift | next << (64 - shift));
    }
    for (; i + 1 < size_; ++i)
        bytes[i] = static_cast<unsigned char>(bytes[i] >> shift | bytes[i + 1] << (8 - shift));
    bytes[i] = static_cast<unsigned char>(bytes[i] >> shift);
}

void Pel_ByteBuffer::shiftBitsDown(std::int32_t n) {
    if (n <= 0) return;
    const std::uint64_t bits = std::uint64_t{pendingShift_} + static_cast<std::uint32_t>(n);
    dropLow(bits / 8);
    pendingShift_ = size_ ? bits % 8 : 0;
}

void Pel_ByteBuffer::moveStartPositionForward(std::int32_t n) {
    applyShift();
    if (n > 0) dropLow(static_cast<std::size_t>(n));
}

void Pel_ByteBuffer::dropLow(std::size_t n) {
    n = std::min(n, size_);
    padLow_ += n;
    size_ -= n;
}

void Pel_ByteBuffer::removeBytesAtEnd(std::size_t n) {
    applyShift();
    n = std::min(n, size_);
    size_ -= n;
    padHigh_ += n;
}

std::int32_t Pel_ByteBuffer::insertBytes(std::size_t position, std::size_t count) {
    applyShift();
    if (count == 0) return 0;
    position = std::min(position, size_);
    // The shorter side moves.
    const bool upwards = position > size_ / 2;
    std::size_t& pad = upwards ? padHigh_ : padLow_;
    if (pad < count) {
        // At least half of what there is, so that many small insertions stay cheap.
        const std::size_t more = std::max(count, (padLow_ + size_ + padHigh_) / 2);
        upwards ? grow(0, more) : grow(more, 0);
    }
    if (upwards) {
        std::memmove(live() + position + count, live() + position, size_ - position);
    } else {
        std::memmove(live() - count, live(), position);
    }
    pad -= count;
    size_ += count;
    std::memset(live() + position, 0, count);
    return 0;
}

void Pel_ByteBuffer::grow(std::size_t low, std::size_t high) {
    auto larger = allocate(size_, padLow_ + low, padHigh_ + high);
    if (size_) std::memcpy(larger.get() + padLow_ + low, live(), size_);
    storage_ = std::move(larger);
    padLow_ += low;
    padHigh_ += high;
}

void Pel_ByteBuffer::swapBitOrderWithinEachByte() {
    unsigned char* const bytes = uPtr();
    platform::reverseBitsOfBytes(bytes, bytes, size_);
}

void Pel_ByteBuffer::swapByteOrder(std::size_t position, std::size_t count) {
    unsigned char* const bytes = uPtr();
    position = std::min(position, size_);
    unsigned char* low = bytes + position;
    unsigned char* high = low + std::min(count, size_ - position);
    for (; high - low >= 2 * std::ptrdiff_t{sizeof(std::uint64_t)}; low += sizeof(std::uint64_t)) {
        high -= sizeof(std::uint64_t);
        const std::uint64_t first = load(low);
        store(low, __builtin_bswap64(load(high)));
        store(high, __builtin_bswap64(first));
    }
    std::reverse(low, high);
}

bool Pel_ByteBuffer::holds(std::size_t position, std::size_t count) const {
    const std::size_t bits = size_ * 8;
    return count <= bits && position <= bits - count;
}

void Pel_ByteBuffer::setBits(std::size_t position, std::size_t count, std::uint32_t value) {
    setBitsLL(position, count, value);
}

void Pel_ByteBuffer::setBitsLL(std::size_t position, std::size_t count, std::uint64_t value) {
    unsigned char* const bytes = uPtr();
    if (!holds(position, count)) {
        throw std::logic_error("Internal Error - Pel_ByteBuffer::setBits(ll) bad params.");
    }
    while (count > 0) {
        const std::size_t offset = position % 8;
        const std::size_t taken = std::min(count, 8 - offset);
        const unsigned mask = (0xFFu >> (8 - taken)) << offset;
        unsigned char& byte = bytes[position / 8];
        byte = static_cast<unsigned char>((byte & ~mask) | (static_cast<unsigned>(value << offset) & mask));
        value >>= taken;
        position += taken;
        count -= taken;
    }
}

std::uint32_t Pel_ByteBuffer::getBits(std::size_t position, std::size_t count) {
    return static_cast<std::uint32_t>(getBitsLL(position, count));
}

std::uint64_t Pel_ByteBuffer::getBitsLL(std::size_t position, std::size_t count) {
    const unsigned char* const bytes = uPtr();
    if (!holds(position, count))
        throw std::logic_error("Internal Error - Pel_ByteBuffer::getBits bad params.");
    count = std::min<std::size_t>(count, 64);
    std::uint64_t value = 0;
    for (std::size_t done = 0; done < count;) {
        const std::size_t offset = (position + done) % 8;
        const std::size_t taken = std::min(count - done, 8 - offset);
        const std::uint64_t part = bytes[(position + done) / 8] >> offset & (0xFFu >> (8 - taken));
        value |= part << done;
        done += taken;
    }
    return value;
}

void Pel_ByteBuffer::bin2HexString(std::size_t first, char* out) {
    const unsigned char* const bytes = uPtr();
    for (std::size_t i = size_; i > first; --i) out = platform::putHexByte(out, bytes[i - 1]);
    *out = '\0';
}

Pel_ByteBuffer Pel_ByteBuffer::bin2HexString(std::size_t first) {
    Pel_ByteBuffer text(2 * size_ + 1, 0, 0);
    bin2HexString(first, text.ptr());
    return text;
}

void Pel_ByteBuffer::bin2HexString(std::size_t first, Pel_ByteBuffer& out) { out = bin2HexString(first); }

Pel_ByteBuffer Pel_ByteBuffer::bin2HexString(std::size_t first, std::size_t bitCount) {
    Pel_ByteBuffer text = bin2HexString(first);
    text.setHexStringBitCount(bitCount);
    return text;
}

void Pel_ByteBuffer::setHexStringBitCount(std::size_t bitCount) {
    applyShift();
    const std::size_t digits = bitCount / 4 + (bitCount % 4 != 0);
    if (digits >= size_) return;
    dropLow(size_ - digits - 1);
    if (const unsigned rest = bitCount % 4; rest != 0) {
        char& top = (*this)[0];
        top = platform::kUpperHexDigits[hexDigitValue(top) & ((1u << rest) - 1)];
    }
}

void Pel_ByteBuffer::hex2Bin(std::size_t low, std::size_t high, unsigned char* out) {
    const char* const digits = ptr();
    std::size_t end = endOfText(high);
    for (; end > low && end - low >= 2; end -= 2) {
        *out++ =
            static_cast<unsigned char>(16 * hexDigitValue(digits[end - 2]) + hexDigitValue(digits[end - 1]));
    }
    if (end > low) *out = static_cast<unsigned char>(hexDigitValue(digits[low]));
}

Pel_ByteBuffer Pel_ByteBuffer::hex2Bin(std::size_t low, std::size_t high) {
    const std::size_t end = endOfText(high);
    const std::size_t digits = end > low ? end - low : 0;
    Pel_ByteBuffer number(digits / 2 + digits % 2, 0, 0);
    hex2Bin(low, high, number.uPtr());
    return number;
}

void Pel_ByteBuffer::hex2Bin(std::size_t low, std::size_t high, Pel_ByteBuffer& out) {
    out = hex2Bin(low, high);
}

Pel_ByteBuffer Pel_ByteBuffer::hex2BinReverse(const char* text) {
    const std::string_view digits = text ? text : "";
    Pel_ByteBuffer bits(digits.size() / 2 + digits.size() % 2, kReversedTextPad, kReversedTextPad);
    unsigned char* out = bits.uPtr();
    for (std::size_t i = 0; i < digits.size(); i += 2) {
        const unsigned first = hexDigitValue(digits[i]);
        const unsigned second = i + 1 < digits.size() ? hexDigitValue(digits[i + 1]) : 0;
        *out++ = platform::reversedByte(static_cast<std::uint8_t>(16 * first + second));
    }
    return bits;
}

void Pel_ByteBuffer::hex2BinReverse(const char* text, Pel_ByteBuffer& out) { out = hex2BinReverse(text); }

}  // namespace PelRT
