#pragma once

#include <cstdint>
#include <ios>
#include <memory>

#include "foundation/streams/filtering_stream.h"

namespace ksl::iostreams::device {

// Reads a file. A path that doesn't exist is looked for in the archive that is named like its nearest missing
// folder plus ".zip": dir/sub/name is the member sub/name of dir/sub.zip. `mode` is std::ios_base::openmode
// as a number; it is only kept for get_mode().
class DORVEL_API file_source {
public:
    file_source(const location& file, int mode);
    file_source(file_source&&) noexcept;
    file_source& operator=(file_source&&) noexcept;
    ~file_source();

    // Answers the number of bytes, or -1 at the end and on an error. Whoever must tell these apart sets errno
    // to 0 before: only an error changes it.
    std::streamsize read(char* data, std::streamsize size);
    // Answers the new position, or -1 where there is none (pipes). In the member of an archive it stays
    // between start and end.
    std::streamoff seek(std::streamoff offset, std::ios_base::seekdir way);
    void close();
    bool is_open() const;
    int get_mode() const { return mode_; }

    // Whether the path leads into an archive, as described above.
    static bool is_in_zip(const char* path);

private:
    struct Content;
    std::unique_ptr<Content> content_;
    int mode_;
};

}  // namespace ksl::iostreams::device
