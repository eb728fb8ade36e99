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
    // The archive of this path, spelled the same; null when it is none. It stays open as long as the
    // process runs.
    static std::shared_ptr<ZipFile> GetInstance(const StringBase<char>& path);

    bool Open();
    bool Close();  // always true
    StringBase<char> GetName() const { return path_; }

    // A member's name as it stands in the archive, else one that differs only in case.
    bool LocateFile(const StringBase<char>& name) const;
    bool OpenFile(const StringBase<char>& name);
    bool CloseFile();

    // Without an open member these give 0, and Read gives -1 as it does for a damaged one.
    std::int64_t Rewind();
    // The new position. From the end, the offset doesn't count. A target outside the member is reported
    // and becomes its start or end.
    std::int64_t Seek(std::int64_t offset, const SeekType& origin);
    std::int64_t Tell() const;
    std::uint64_t SizeOf() const;
    std::int64_t Read(void* buffer, std::int64_t size);

    // Copies what is left of the member to a new file. False, and there is none, when that isn't all there.
    // An old file gives it its permissions; a device, or what a link leads to, is written where it is.
    bool ExtractFileAs(const StringBase<char>& path);

private:
    explicit ZipFile(const StringBase<char>& path) : path_(path), archive_(path.c_str()) {}

    StringBase<char> path_;
    ksl::iostreams::ZipArchive archive_;
};

}  // namespace Port
