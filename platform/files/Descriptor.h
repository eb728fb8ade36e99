#pragma once

#include <fcntl.h>
#include <unistd.h>

#include <cstdint>
#include <utility>

namespace platform {

// An open file of the operating system, closed with the object; -1 for none.
class Descriptor {
public:
    // A process that has closed its standard streams gets their numbers 0 to 2 for its next files, and to
    // everybody else those numbers go on meaning the standard streams. So a new file is moved above them.
    explicit Descriptor(int number = -1) : number_(number >= 0 && number <= 2 ? moveUp(number) : number) {}
    Descriptor(Descriptor&& other) noexcept : number_(std::exchange(other.number_, -1)) {}
    Descriptor& operator=(Descriptor other) noexcept {
        std::swap(number_, other.number_);
        return *this;
    }
    // Leaves errno alone, unless closing fails.
    ~Descriptor();

    int number() const { return number_; }
    explicit operator bool() const { return number_ >= 0; }

    // Another one for the same file.
    Descriptor duplicate() const { return Descriptor(::fcntl(number_, F_DUPFD_CLOEXEC, 3)); }
    // Whether closing would tell that something written was lost, while the file is needed for longer.
    bool hasLostNothing() const;
    // For somebody else, who closes it.
    int release() { return std::exchange(number_, -1); }
    // False, with errno, when something written was lost: servers and quotas may tell that only now.
    bool close();

private:
    static int moveUp(int number);

    int number_;
};

// Reads up to `size` bytes, as many as are there, and answers their number; 0 at the end, -1 on an error.
// Signals don't interrupt it.
std::int64_t readSome(int descriptor, void* data, std::size_t size);

// Writes all bytes, also after signals and short writes, and answers how many were written. When some are
// missing, errno says why.
std::size_t writeAll(int descriptor, const void* data, std::size_t size);

}  // namespace platform
