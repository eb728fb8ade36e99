#pragma once

#include <cstdint>
#include <memory>

#include "foundation/portability/streams/Port_Stream.h"
#include "foundation/portability/text/Port_String.h"
#include "foundation/streams/ZipArchive.h"
#include "platform/Export.h"

namespace Port {

// A zip archive and its one open member. All who ask for the same archive share it: when one of them
// opens another member or moves, the others read there, too. One thread at a time uses it.
class DORVEL_API ZipFile {
public:
    // The archive of this path; the same object for the same spelling. It is null when the file is no
    // archive, and stays open as long as the process runs.
    static std::shared_ptr<ZipFile> GetInstance(const StringBase<char>& path);

    // Opens the archive anew; no member is open then.
    bool Open();
    bool Close();  // always true
    StringBase<char> GetName() const { return path_; }

    // These look for a member with exactly this name, then for one whose name differs only in case. The
    // answer is false when there is neither.
    bool LocateFile(const StringBase<char>& name) const;
    bool OpenFile(const StringBase<char>& name);
    bool CloseFile();

    // Without an open member these answer 0, but Read -1, as it does for a damaged member.
    std::int64_t Rewind();
    // Answers the new position. From the end, the offset doesn't count. A target outside the member is
    // reported and becomes its start or end.
    std::int64_t Seek(std::int64_t offset, const SeekType& origin);
    std::int64_t Tell() const;
    std::uint64_t SizeOf() const;
    std::int64_t Read(void* buffer, std::int64_t size);

    // Copies what is left of the member to a file. When not all of it gets there, the answer is false and an
    // old file stays as it was. An old file's permissions are kept; a device, or what a link leads to, is
    // written where it is.
    bool ExtractFileAs(const StringBase<char>& path);

private:
    explicit ZipFile(const StringBase<char>& path) : path_(path), archive_(path.c_str()) {}

    StringBase<char> path_;
    ksl::iostreams::ZipArchive archive_;
};

}  // namespace Port
