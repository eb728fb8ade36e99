#include "foundation/portability/streams/Port_ZipFile.h"

#include <algorithm>
#include <array>
#include <mutex>
#include <vector>

#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "platform/files/FileReplacement.h"

namespace Port {

std::shared_ptr<ZipFile> ZipFile::GetInstance(const StringBase<char>& path) {
    static std::mutex lock;
    static auto& archives = *new std::vector<std::shared_ptr<ZipFile>>;  // threads may still ask at the end
    const std::lock_guard guard(lock);
    const auto known = std::ranges::find(archives, path, &ZipFile::path_);
    if (known != archives.end()) return *known;
    std::shared_ptr<ZipFile> opened(new ZipFile(path));
    if (!opened->archive_.isOpen()) return {};
    return archives.emplace_back(std::move(opened));
}

bool ZipFile::Open() {
    archive_ = ksl::iostreams::ZipArchive(path_.c_str());
    return archive_.isOpen();
}

bool ZipFile::Close() {
    archive_ = ksl::iostreams::ZipArchive();
    return true;
}

bool ZipFile::LocateFile(const StringBase<char>& name) const { return archive_.contains(name.c_str()); }
bool ZipFile::OpenFile(const StringBase<char>& name) { return archive_.openMember(name.c_str()); }
bool ZipFile::CloseFile() { return archive_.closeMember(); }

std::int64_t ZipFile::Rewind() {
    archive_.moveTo(0);
    return 0;
}

std::int64_t ZipFile::Seek(std::int64_t offset, const SeekType& origin) {
    if (!archive_.isMemberOpen()) return 0;
    std::int64_t target = 0;
    if (origin.EqualTo(SeekType::SeekSet())) target = offset;
    if (origin.EqualTo(SeekType::SeekCurr())) target = Tell() + offset;
    if (origin.EqualTo(SeekType::SeekEnd())) target = static_cast<std::int64_t>(SizeOf());
    if (static_cast<std::uint64_t>(target) > SizeOf()) {
        PORT_MESSAGE("Portability")
            .issueError("Seek Error : Requested Seek Type is not Valid (%p)\n", &origin);
    }
    archive_.moveTo(static_cast<std::uint64_t>(std::max<std::int64_t>(target, 0)));
    if (Tell() != target) {
        PORT_MESSAGE("Portability")
            .issueError("Seek Error : Requested Offset = %d, Does not Match New Offset = %d\n", target,
                        Tell());
    }
    return Tell();
}

std::int64_t ZipFile::Tell() const { return static_cast<std::int64_t>(archive_.position()); }
std::uint64_t ZipFile::SizeOf() const { return archive_.size(); }

std::int64_t ZipFile::Read(void* buffer, std::int64_t size) {
    return archive_.read(buffer, static_cast<std::size_t>(std::max<std::int64_t>(size, 0)));
}

bool ZipFile::ExtractFileAs(const StringBase<char>& path) {
    if (!archive_.isMemberOpen()) return false;
    platform::FileReplacement file(FilePath(path).text());
    std::array<unsigned char, 64 * 1024> piece;
    std::int64_t count = 0;
    while (file.isOpen() && (count = Read(piece.data(), piece.size())) > 0) {
        if (!file.write(piece.data(), static_cast<std::size_t>(count))) return false;
    }
    return count == 0 && file.commit();
}

}  // namespace Port
