/*
 * Turns the caller's list into a poll() set, sleeps once and writes the answer into the same list,
 * so its flags have to be set anew before another wait.
 */
#include "platform/files/DescriptorWait.h"

#include <poll.h>

#include <algorithm>
#include <climits>
#include <vector>

namespace platform {

void waitForDescriptors(std::span<WaitingDescriptor> descriptors, Timeout timeout) {
    thread_local std::vector<pollfd> files;
    files.clear();
    for (const auto& [descriptor, in, out] : descriptors) {
        files.push_back({descriptor, static_cast<short>((in ? POLLIN : 0) | (out ? POLLOUT : 0)), 0});
    }
    // poll() takes a negative number as no limit, so a longer time is cut to INT_MAX, about 24
    // days.
    const auto milliseconds = static_cast<int>(std::min<std::int64_t>(timeout.count(), INT_MAX));
    if (::poll(files.data(), files.size(), milliseconds) < 0) {
        for (pollfd& file : files) file.revents = 0;
    }
    for (std::size_t i = 0; i < files.size(); ++i) {
        const bool hasFailed = files[i].revents & (POLLERR | POLLHUP | POLLNVAL);
        descriptors[i].in &= hasFailed || (files[i].revents & POLLIN);
        descriptors[i].out &= hasFailed || (files[i].revents & POLLOUT);
    }
}

}  // namespace platform
