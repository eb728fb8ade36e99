#pragma once

#include <cstddef>
#include <string>

#include "platform/files/Descriptor.h"

namespace platform {

// A new file that takes the place of `target` in one step. Until commit() the old file stands as it
// was, from then on the new one stands there whole: whatever fails or is killed in between, nobody
// finds half a file or none. A target that is a symbolic link is itself replaced.
// Failures answer false and leave the system's errno.
class FileReplacement {
public:
    // Begins an empty file for the folder of `target`, with these permissions less the process's mask. It
    // belongs to whom the old file belonged, where the process may give files away. Not open when the old
    // file can only be written, not replaced.
    explicit FileReplacement(const std::string& target, unsigned permissions = 0666);
    // Without a successful commit() nothing remains of the new file.
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    bool isOpen() const { return static_cast<bool>(file_); }
    bool write(const void* bytes, std::size_t count);
    // Everything from the descriptor's position to its end.
    bool writeRestOf(int source);

    // Once. What was written here is on the disk before it replaces the old file.
    bool commit();

    // For the new file's date and permissions, and for others who write to it; stays owned.
    int descriptor() const { return file_.number(); }

private:
    bool giveName();

    Descriptor folder_;  // stays the same, whatever is renamed and wherever the process goes
    std::string name_;   // of the target
    Descriptor file_;
    std::string beside_;  // the new file's own name, if it has one
    bool written_ = false;
};

}  // namespace platform
