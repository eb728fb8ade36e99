#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <new>
#include <span>
#include <utility>

namespace DorCommNS {

// Bytes that come piece by piece and may become many. A vector would copy them to fresh memory each time it
// grows, which takes longer than writing them to a file; realloc lets the system move the pages instead.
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
    ~GrowingBytes() { std::free(data_); }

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
    // Not of its own bytes.
    void append(std::span<const std::uint8_t> bytes) {
        makeRoom(size_ + bytes.size());
        std::ranges::copy(bytes, end());
        size_ += bytes.size();
    }

private:
    void swap(GrowingBytes& other) noexcept {
        std::swap(data_, other.data_);
        std::swap(size_, other.size_);
        std::swap(room_, other.room_);
    }
    void makeRoom(std::size_t size) {
        if (size <= room_) return;
        const std::size_t room = std::max(size, 2 * room_);
        void* const moved = std::realloc(data_, room);
        if (!moved) throw std::bad_alloc();
        data_ = static_cast<std::uint8_t*>(moved);
        room_ = room;
    }

    std::uint8_t* data_ = nullptr;
    std::size_t size_ = 0;
    std::size_t room_ = 0;
};

}  // namespace DorCommNS
