#pragma once

#include <cstddef>
#include <string>

namespace platform {

// A new file that takes the place of `target` in one step. Until commit() the old file stands as it
// was, from then on the new one stands there whole: whatever fails or is killed in between, nobody
// finds half a file or none. A target that is a symbolic link is itself replaced.
// Failures answer false and leave the system's errno.
class FileReplacement {
public:
    // Begins an empty file beside `target`, with these permissions less the process's mask. It belongs to
    // whom the old file belonged, where the process may give files away.
    explicit FileReplacement(const std::string& target, unsigned permissions = 0666);
    // Without a successful commit() nothing remains of the new file.
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    bool isOpen() const { return descriptor_ >= 0; }
    bool write(const void* bytes, std::size_t count);
    // Everything from the descriptor's position to its end.
    bool writeRestOf(int source);

    // What was written here is on the disk before it replaces the old file.
    bool commit();

    // For the new file's date and permissions; stays owned.
    int descriptor() const { return descriptor_; }
    // Hands the descriptor over to the caller, who closes it, before or after the commit.
    int takeDescriptor();

private:
    std::string target_;
    std::string beside_;  // empty when there is no new file any more
    int descriptor_;
    bool written_ = false;
};

}  // namespace platform
