#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "platform/files/Descriptor.h"

namespace platform {

// New content for a file, in one step. Until commit() the old file stands as it was, from then on the new one
// stands there whole: whatever fails or is killed in between, nobody finds half a file or none.
//
// A link stays and leads to the new file, which has the permissions of the old one. A write-protected file is
// refused. What can be written but not replaced is written directly: a device, a pipe, or a file in a folder
// that takes no other, which is left empty after a failure.
class FileReplacement {
public:
    // With Name, a new file takes the name from whatever file or link had it, and nothing of that counts.
    enum class Replaces { Content, Name };

    // The permissions, less the process's mask, are for a file that wasn't there.
    explicit FileReplacement(const std::string& path, unsigned permissions = 0666,
                             Replaces replaces = Replaces::Content);
    // Without a successful commit() nothing remains of the new content.
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    bool isOpen() const { return static_cast<bool>(file_); }

    // All that can fail answers false and leaves the system's errno. After a failure nothing more is written,
    // and commit() fails with the same error, so it is enough to ask that one.
    bool write(const void* bytes, std::size_t count);
    // Everything from the descriptor's position to its end.
    bool writeRestOf(int source);
    // Once. What was written is on the disk before it replaces the old content.
    bool commit();

    // For the new file's date and permissions.
    int descriptor() const { return file_.number(); }
    // For others who write to the new file, also after commit().
    Descriptor duplicate() const { return file_.duplicate(); }

private:
    bool begin(const std::string& path, unsigned permissions, Replaces replaces);
    bool enterFolderOf(const std::string& path);
    bool followLinks();
    bool beginNewFile(unsigned permissions);
    bool beginInPlace();
    bool hasReachedDisk() const;
    bool takeName();
    bool keep(bool success);

    Descriptor folder_;  // stays the same, whatever is renamed and wherever the process goes
    std::string name_;   // in that folder
    Descriptor file_;
    std::string beside_;      // the new file's own name, if it has one
    bool isInPlace_ = false;  // until it is committed
    int error_ = 0;           // the first one
};

// The absolute path, without links, of the file that a replacement of this one's content writes, be it there
// or not: equal for all paths that lead to one file. Several may write to a device or pipe, so that keeps its
// path.
std::string replacedFile(const std::string& path);

// Gives a file this content, in the way of FileReplacement. False, with errno, when it has the old one still.
bool replaceFile(const std::string& path, std::string_view content, unsigned permissions = 0666);

}  // namespace platform
