#pragma once

#include <string>

#include "platform/process/Fork.h"

namespace platform {

// A lock between processes, and between the threads of one, that everybody takes by the name of the
// same file. The system releases it when its holder ends, however that happens; a forked child doesn't have
// it.
class FileLock {
public:
    // Briefly is three seconds: nobody works so long under a lock that is taken that way, so its holder has
    // been stopped.
    enum class Wait { No, Briefly, UntilFree };

    // Creates the file when it is missing; nobody deletes it. Without the lock isHeld() is false and
    // errno says why (EAGAIN: somebody else has it).
    explicit FileLock(const std::string& path, Wait wait = Wait::UntilFree);
    ~FileLock();
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;

    bool isHeld() const { return static_cast<bool>(file_); }

private:
    UnsharedDescriptor file_;
};

}  // namespace platform
