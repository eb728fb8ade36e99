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
    // Whether there is a member with exactly this name, or one that differs only in case. openMember prefers
    // the exact one.
    bool contains(const char* member) const;

    bool openMember(const char* member);
    bool isMemberOpen() const;
    // The answer is false when no member is open, or when its bytes were read to the end and don't match its
    // checksum.
    bool closeMember();

    // These answer 0 when no member is open.
    std::uint64_t size() const;
    std::uint64_t position() const;
    void moveTo(std::uint64_t position);  // the end at most

    // Answers the number of bytes; 0 at the end, and -1 when no member is open or the archive is damaged.
    std::int64_t read(void* data, std::size_t size);

private:
    struct Handles;
    std::unique_ptr<Handles> handles_;
};

}  // namespace ksl::iostreams
