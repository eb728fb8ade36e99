#pragma once

#include <array>

namespace platform {

// While it lives, no new file gets the number of a closed standard stream. For files that others open and
// keep, such as another library; a Descriptor needs no such help.
class StandardNumbers {
public:
    StandardNumbers();
    ~StandardNumbers();
    StandardNumbers(const StandardNumbers&) = delete;
    StandardNumbers& operator=(const StandardNumbers&) = delete;

private:
    std::array<int, 3> taken_{-1, -1, -1};
};

}  // namespace platform
