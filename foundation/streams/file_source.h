#pragma once

#include <cstdint>
#include <ios>
#include <memory>

#include "foundation/streams/filtering_stream.h"

namespace ksl::iostreams::device {

// Reads a file. A path that doesn't exist is looked for in the archive that is named like its nearest
// missing folder plus ".zip": dir/sub/name is the member sub/name of dir/sub.zip.
class DORVEL_API file_source {
public:
    file_source(const location& file, int mode);
    file_source(file_source&&) noexcept;
    file_source& operator=(file_source&&) noexcept;
    ~file_source();

    // -1 at the end and on an error; errno tells them apart when it was 0 before.
    std::streamsize read(char* data, std::streamsize size);
    // The new position, -1 where there is none (pipes). In a member it stays between start and end.
    std::streamoff seek(std::streamoff offset, std::ios_base::seekdir way);
    void close();
    bool is_open() const;
    int get_mode() const { return mode_; }

    static bool is_in_zip(const char* path);

private:
    struct Content;
    std::unique_ptr<Content> content_;
    int mode_;
};

}  // namespace ksl::iostreams::device
