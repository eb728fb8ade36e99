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
    // Begins an empty file beside `target`, with these permissions less the process's mask.
    explicit FileReplacement(const std::string& target, unsigned permissions = 0666);
    // Without a successful commit() nothing remains of the new file.
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    bool isOpen() const { return descriptor_ >= 0; }
    bool write(const void* bytes, std::size_t count);
    // Everything from the descriptor's position to its end.
    bool writeRestOf(int source);

    // What was written is on the disk before it replaces the old file.
    bool commit();

    // Hands the committed file, still empty or written, over to the caller, who closes it.
    int takeDescriptor();
    // For its date and permissions; stays owned.
    int descriptor() const { return descriptor_; }

private:
    std::string target_;
    std::string beside_;
    int descriptor_ = -1;
    bool written_ = false;
    bool committed_ = false;
};

}  // namespace platform
