/*
 * Reads from a descriptor or from a member of a zip archive, chosen once when the source is made.
 * After that, the presence of content_->archive decides in each call which of the two answers.
 * Archives are searched only for paths that don't exist, going up through the missing folders.
 */
#include "foundation/streams/file_source.h"

#include <cerrno>
#include <filesystem>
#include <optional>
#include <string>

#include "foundation/streams/ZipArchive.h"
#include "foundation/streams/detail/Descriptor.h"

namespace ksl::iostreams::device {
namespace {

struct Member {
    ZipArchive archive;
    std::string name;
};

bool isPresent(const std::filesystem::path& path) {
    std::error_code ignored;
    return std::filesystem::exists(path, ignored);
}

// Only the archive beside the nearest missing folder counts.
std::optional<Member> findInZip(std::string text) {
    for (char& c : text) {
        if (c == '\\') c = '/';
    }
    std::error_code failed;
    if (isPresent(text)) return {};
    // The path is resolved as text, since folders that ".." leads out of may not exist.
    const auto path = std::filesystem::absolute(text, failed).lexically_normal();
    if (failed) return {};
    // With /d present and /d/a missing, /d/a/b/c tries /d/a/b.zip, then /d/a.zip, where the member
    // is called a/b/c. The first archive found decides, even when it lacks the member.
    for (auto folder = path.parent_path(); !isPresent(folder); folder = folder.parent_path()) {
        const auto archive = folder.string() + ".zip";
        if (!isPresent(archive)) continue;
        Member member{ZipArchive(archive.c_str()), path.lexically_relative(folder.parent_path()).string()};
        if (member.archive.contains(member.name.c_str())) return member;
        return {};
    }
    return {};
}

}  // namespace

struct file_source::Content {
    Descriptor file;
    std::optional<ZipArchive> archive;
};

file_source::file_source(const location& file, int mode)
    : content_(std::make_unique<Content>()), mode_(mode) {
    if (!file.path) {
        content_->file = Descriptor(file.descriptor);
    } else if (auto member = findInZip(file.path)) {
        member->archive.openMember(member->name.c_str());
        content_->archive = std::move(member->archive);
    } else {
        content_->file = Descriptor(file.path, std::ios_base::in);
    }
}

// Defaulted here, where Content is complete. A source that was moved from has no content and can
// only be assigned to or destroyed.
file_source::file_source(file_source&&) noexcept = default;
file_source& file_source::operator=(file_source&&) noexcept = default;
file_source::~file_source() = default;

std::streamsize file_source::read(char* data, std::streamsize size) {
    const auto wanted = static_cast<std::size_t>(size);
    const auto count =
        content_->archive ? content_->archive->read(data, wanted) : content_->file.read(data, wanted);
    // A failure in the archive gets one fixed error; for a plain file errno stays as the system
    // call left it.
    if (count < 0 && content_->archive) errno = EIO;
    return count > 0 ? count : -1;
}

std::streamoff file_source::seek(std::streamoff offset, std::ios_base::seekdir way) {
    if (!content_->archive) return content_->file.seek(offset, way);
    ZipArchive& archive = *content_->archive;
    const auto from = way == std::ios_base::beg   ? 0
                      : way == std::ios_base::cur ? archive.position()
                                                  : archive.size();
    // A target before the start becomes 0. The archive is asked where it stopped, because that can
    // be short of the target.
    const auto target = static_cast<std::streamoff>(from) + offset;
    archive.moveTo(target < 0 ? 0 : static_cast<std::uint64_t>(target));
    return static_cast<std::streamoff>(archive.position());
}

void file_source::close() {
    // Without the archive, is_open() asks the file, which is closed as well.
    content_->archive.reset();
    content_->file.close();
}

bool file_source::is_open() const {
    return content_->archive ? content_->archive->isMemberOpen() : content_->file.isOpen();
}

bool file_source::is_in_zip(const char* path) { return findInZip(path).has_value(); }

}  // namespace ksl::iostreams::device
