#pragma once

#include <cstdint>
#include <vector>

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

namespace Port {

// Folders in the order in which they are searched.
class PathList;
using PathListIterator = std::vector<StringBase<char>>::const_iterator;

class PathList {
public:
    void push_back(const StringBase<char>& folder) { folders_.push_back(folder); }
    std::uint32_t size() const { return static_cast<std::uint32_t>(folders_.size()); }
    PathListIterator begin() const { return folders_.begin(); }
    PathListIterator end() const { return folders_.end(); }
    // The last folder; end() when there is none.
    PathListIterator last() const { return folders_.empty() ? end() : end() - 1; }

private:
    std::vector<StringBase<char>> folders_;
};

// The installation, from $DIVUDEVI and the folders of $DORVEL: what a folder holds hides the same
// file of those behind it, and the last one is the base installation. Folders have no '/' at their end.
class DORVEL_API DorvelPath {
public:
    // Never empty: without an installation the process says so and ends, with 11 when DORVEL is not
    // set and with 13 when it names no existing folder.
    static const PathList& GetInstance();
};

// The tool environment, from $MYDORENV and the folders of $DORENV; may be empty.
class DORVEL_API DorenvPath {
public:
    static const PathList& GetInstance();
};

// Each library that uses the lists holds a static object of this type. Who asks after the last one has gone
// gets new lists.
class DORVEL_API PathListInit {
public:
    PathListInit() { ++counter; }
    ~PathListInit();
    PathListInit(const PathListInit&) = delete;
    PathListInit& operator=(const PathListInit&) = delete;

private:
    static std::int32_t counter;
};

// Brings one entry of a list of folders into the form of the lists above: no blanks around it, '/' as
// the separator and none at its end.
DORVEL_API void normalize_path_entry(StringBase<char>& entry);
// The answer is false for the root, too: it can't be an installation.
DORVEL_API bool is_existing_directory(const StringBase<char>& entry);

}  // namespace Port
