#include "remote/server/StandardFiles.h"

#include <fcntl.h>
#include <unistd.h>

#include "platform/files/DescriptorWait.h"

namespace standard_files {

void fillGaps() {
    // The lowest free descriptor is taken each time.
    int descriptor = ::open("/dev/null", O_RDWR);
    while (descriptor >= 0 && descriptor <= STDERR_FILENO) descriptor = ::open("/dev/null", O_RDWR);
    if (descriptor >= 0) ::close(descriptor);
}

bool mayReadInput() {
    const pid_t reader = ::tcgetpgrp(STDIN_FILENO);
    return reader < 0 || reader == ::getpgrp();  // no terminal, or ours
}

bool takeOutput() {
    platform::WaitingDescriptor output{STDOUT_FILENO, false, true};
    platform::waitForDescriptors({&output, 1}, platform::Timeout::zero());
    return output.out;
}

bool redirectOutput(const std::string& file) {
    // Both write at the end, behind each other.
    const int descriptor = ::open(file.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_APPEND | O_CLOEXEC, 0666);
    if (descriptor < 0) return false;
    const bool isRedirected =
        ::dup2(descriptor, STDOUT_FILENO) >= 0 && ::dup2(descriptor, STDERR_FILENO) >= 0;
    ::close(descriptor);
    return isRedirected;
}

}  // namespace standard_files
