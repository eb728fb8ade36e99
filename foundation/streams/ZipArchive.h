#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

#include "platform/Export.h"

namespace ksl::iostreams {

// A zip archive with one member open at a time. Moving within a member costs nothing until the next
// read; only a move backwards unpacks the member from its start again.
class DORVEL_API ZipArchive {
public:
    ZipArchive();
    explicit ZipArchive(const char* path);
    ZipArchive(ZipArchive&&) noexcept;
    ZipArchive& operator=(ZipArchive&&) noexcept;
    ~ZipArchive();

    bool isOpen() const;
    // The name as it stands in the archive, else the first that differs only in case.
    bool contains(const char* member) const;

    bool openMember(const char* member);
    bool isMemberOpen() const;
    // False when there is none, or its bytes were read to the end and don't match its checksum.
    bool closeMember();

    // These give 0 without an open member.
    std::uint64_t size() const;
    std::uint64_t position() const;
    void moveTo(std::uint64_t position);  // the end at most

    // The number of bytes, 0 at the end, -1 without an open member and where the archive is damaged.
    std::int64_t read(void* data, std::size_t size);

private:
    struct Handles;
    std::unique_ptr<Handles> handles_;
};

}  // namespace ksl::iostreams
