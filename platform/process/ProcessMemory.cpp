#include "platform/process/ProcessMemory.h"

#include <fcntl.h>
#include <unistd.h>

#include <charconv>

namespace platform {

std::uint64_t virtualMemoryInUse() {
    const int file = open("/proc/self/statm", O_RDONLY | O_CLOEXEC);
    if (file < 0) return 0;
    char text[32];
    const auto length = read(file, text, sizeof text);
    close(file);
    std::uint64_t pages = 0;
    if (length > 0) std::from_chars(text, text + length, pages);
    return pages * static_cast<std::uint64_t>(sysconf(_SC_PAGESIZE));
}

}  // namespace platform
