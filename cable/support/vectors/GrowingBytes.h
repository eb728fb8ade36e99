#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <memory>
#include <new>
#include <span>
#include <utility>

#include "platform/process/LazyMemory.h"

namespace DorCommNS {

// Bytes that come piece by piece and may become many. A vector would copy them to fresh memory each time it
// grows, which takes longer than writing them to a file; here many bytes get addresses for far more at once.
class GrowingBytes {
public:
    GrowingBytes() = default;
    explicit GrowingBytes(std::span<const std::uint8_t> bytes) { append(bytes); }
    GrowingBytes(const GrowingBytes& other) { append(other); }
    GrowingBytes(GrowingBytes&& other) noexcept { swap(other); }
    GrowingBytes& operator=(GrowingBytes other) noexcept {
        swap(other);
        return *this;
    }

    std::size_t size() const { return size_; }
    std::uint8_t* begin() { return data_; }
    std::uint8_t* end() { return data_ + size_; }
    const std::uint8_t* begin() const { return data_; }
    const std::uint8_t* end() const { return data_ + size_; }
    std::uint8_t& back() { return data_[size_ - 1]; }
    bool operator==(const GrowingBytes& other) const { return std::ranges::equal(*this, other); }

    void resize(std::size_t size, std::uint8_t filler = 0) {
        makeRoom(size);
        if (size > size_) std::fill(end(), data_ + size, filler);
        size_ = size;
    }
    // The bytes must not be this object's own.
    void append(std::span<const std::uint8_t> bytes) {
        makeRoom(size_ + bytes.size());
        std::ranges::copy(bytes, end());
        size_ += bytes.size();
    }

private:
    void swap(GrowingBytes& other) noexcept {
        std::swap(few_, other.few_);
        std::swap(many_, other.many_);
        std::swap(data_, other.data_);
        std::swap(size_, other.size_);
        std::swap(room_, other.room_);
    }
    void makeRoom(std::size_t size) {
        constexpr std::size_t kFew = 1 << 18, kLeastAddresses = 1 << 26;
        if (size <= room_) return;
        GrowingBytes larger;
        if (size <= kFew) {
            larger.room_ = std::max(size, 2 * room_);
            larger.few_ = std::make_unique_for_overwrite<std::uint8_t[]>(larger.room_);
            larger.data_ = larger.few_.get();
        } else {
            larger.many_ = platform::LazyMemory(std::max(std::bit_ceil(4 * size), kLeastAddresses));
            larger.room_ = larger.many_.size();
            larger.data_ = larger.many_.data();
        }
        if (!larger.data_) throw std::bad_alloc();
        std::ranges::copy(*this, larger.data_);
        larger.size_ = size_;
        swap(larger);
    }

    // One of these two has the bytes.
    std::unique_ptr<std::uint8_t[]> few_;
    platform::LazyMemory many_;
    std::uint8_t* data_ = nullptr;
    std::size_t size_ = 0;
    std::size_t room_ = 0;
};

}  // namespace DorCommNS
