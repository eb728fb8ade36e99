#pragma once

#include <cstdint>
#include <ios>
#include <utility>

#include "platform/files/Descriptor.h"

namespace ksl::iostreams {

// The file under a chain of filters; closed with the object when it was opened by it.
class Descriptor {
public:
    Descriptor() = default;
    // A descriptor that somebody else closes.
    explicit Descriptor(int borrowed) : number_(borrowed) {}
    Descriptor(const char* path, std::ios_base::openmode mode);
    Descriptor(Descriptor&& other) noexcept
        : number_(std::exchange(other.number_, -1)), owner_(std::move(other.owner_)) {}
    Descriptor& operator=(Descriptor&& other) noexcept;

    bool isOpen() const { return number_ >= 0; }
    int number() const { return number_; }
    void close();

    // As many bytes as were there, 0 at the end, -1 on an error.
    std::int64_t read(void* data, std::size_t size);
    bool writeAll(const void* data, std::size_t size);
    // The new position, -1 on an error and where there is none (pipes).
    std::int64_t seek(std::int64_t offset, std::ios_base::seekdir way);
    // Cuts the file at the current position; pipes and devices have nothing to cut.
    bool truncateHere();

private:
    int number_ = -1;
    platform::Descriptor owner_;  // empty for a borrowed one
};

}  // namespace ksl::iostreams
