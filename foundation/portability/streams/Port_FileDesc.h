#pragma once

#include <cstdint>
#include <memory>

#include "foundation/portability/streams/Port_Stream.h"
#include "platform/Export.h"

namespace Port {

class ZipFile;

// An open file: a descriptor, or the open member of a zip archive. It closes nothing by itself, and
// copies read the same file at the same position. Errors are answered with -1.
class DORVEL_API FileDesc {
public:
    FileDesc() = default;
    FileDesc(int descriptor) : descriptor_(descriptor) {}
    FileDesc(std::shared_ptr<ZipFile> member) : isZip_(true), member_(std::move(member)) {}

    std::int64_t read(void* buffer, std::uint64_t size);
    std::int64_t write(const void* data, std::uint64_t size);  // fails for an archive
    // The answer is the new position.
    std::int64_t lseek(std::int64_t offset, const SeekType& from);
    std::int64_t lseek(std::int64_t offset, int from) { return lseek(offset, SeekType::IntToSeek(from)); }
    // Closes the descriptor, for all copies. The answer is 0 when all went well. An archive stays open for
    // the others who share it.
    int close();

    // The descriptor, -1 without one, and for the member of an archive a number that is never -1.
    operator int() const;
    bool iszipfile() const { return isZip_; }

private:
    int descriptor_ = -1;
    bool isZip_ = false;
    std::shared_ptr<ZipFile> member_;
};

}  // namespace Port
