#pragma once

#include <fcntl.h>
#include <unistd.h>

#include <utility>

namespace platform {

// An open file of the operating system, closed with the object; -1 for none.
class Descriptor {
public:
    explicit Descriptor(int number = -1) : number_(number) {}
    Descriptor(Descriptor&& other) noexcept : number_(std::exchange(other.number_, -1)) {}
    Descriptor& operator=(Descriptor other) noexcept {
        std::swap(number_, other.number_);
        return *this;
    }
    ~Descriptor() {
        if (number_ >= 0) ::close(number_);
    }

    int number() const { return number_; }
    explicit operator bool() const { return number_ >= 0; }

private:
    int number_;
};

// A process that has closed its standard streams gets their numbers 0 to 2 for its next files, and to
// everybody else those numbers go on meaning the standard streams. This moves a new file above them.
inline int aboveStandardStreams(int number) {
    if (number < 0 || number > 2) return number;
    const int moved = ::fcntl(number, F_DUPFD_CLOEXEC, 3);
    ::close(number);
    return moved;
}

}  // namespace platform
