#pragma once

#include <string>
#include <vector>

#include "platform/files/Descriptor.h"

namespace platform {

// Tells which files of watched folders may have changed: written, created, renamed, removed or given
// other permissions. Add the folders first, then one thread waits.
class FolderWatch {
public:
    struct Change {
        int folder;        // as add() answered it; -1: anything in any folder may have changed
        std::string name;  // inside the folder; empty: anything in it may have changed
    };

    FolderWatch();
    FolderWatch(const FolderWatch&) = delete;
    FolderWatch& operator=(const FolderWatch&) = delete;

    // The number that stands for the folder, one for all names of the same folder; -1 with errno when
    // it can't be watched.
    int add(const std::string& folder);

    // Sleeps until something changed or another thread calls wake(); the answer is empty then.
    std::vector<Change> wait();
    // Ends the present wait(), or the next one when nobody waits.
    void wake();

private:
    Descriptor events_;
    Descriptor wakeUp_;
};

}  // namespace platform
