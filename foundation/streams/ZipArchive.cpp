#include "foundation/streams/ZipArchive.h"

#include <fcntl.h>
#include <minizip/unzip.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <utility>

#include "platform/files/Descriptor.h"
#include "platform/files/Uninterrupted.h"

namespace ksl::iostreams {
namespace {

constexpr std::size_t kLargestRead = 1 << 30;
constexpr int kExactCase = 1;
constexpr int kAnyCase = 2;

// How minizip reads an archive: as a file that no child inherits and no signal interrupts.
voidpf openFile(voidpf, const void* path, int) {
    const platform::Descriptor file(::open(static_cast<const char*>(path), O_RDONLY | O_CLOEXEC));
    const int own = ::fcntl(file.number(), F_DUPFD_CLOEXEC, STDERR_FILENO + 1);
    return own < 0 ? nullptr : ::fdopen(own, "rb");
}

uLong readFile(voidpf, voidpf file, void* to, uLong size) {
    return platform::readStream(static_cast<std::FILE*>(file), to, size);
}

unzFile openArchive(const char* path) {
    zlib_filefunc64_def functions;
    fill_fopen64_filefunc(&functions);
    functions.zopen64_file = &openFile;
    functions.zread_file = &readFile;
    return unzOpen2_64(path, &functions);
}

}  // namespace

struct ZipArchive::Handles {
    unzFile archive = nullptr;
    bool memberOpen = false;
    bool damaged = false;  // found at `unpacked`
    unz64_file_pos member{};
    std::uint64_t size = 0;
    std::uint64_t wanted = 0;    // where the next read begins
    std::uint64_t unpacked = 0;  // where minizip stands

    ~Handles() {
        if (memberOpen) unzCloseCurrentFile(archive);
        if (archive) unzClose(archive);
    }

    bool locate(const char* name) const {
        return archive && (unzLocateFile(archive, name, kExactCase) == UNZ_OK ||
                           unzLocateFile(archive, name, kAnyCase) == UNZ_OK);
    }

    bool restart() {
        unzCloseCurrentFile(archive);
        unpacked = 0;
        damaged = unzGoToFilePos64(archive, &member) != UNZ_OK || unzOpenCurrentFile(archive) != UNZ_OK;
        return !damaged;
    }

    // What can still be unpacked before a damaged place counts; the next call then fails. The last bytes
    // count only when the sum over the whole member is right.
    std::int64_t unpack(void* data, std::size_t count) {
        if (damaged) return -1;
        if (unpacked == size) return 0;
        const int result =
            unzReadCurrentFile(archive, data, static_cast<unsigned>(std::min(count, kLargestRead)));
        const std::uint64_t reached =
            result < 0 ? unztell64(archive) : unpacked + static_cast<unsigned>(result);
        const auto got = static_cast<std::int64_t>(reached - unpacked);
        unpacked = reached;
        if (unpacked < size) {
            damaged = result <= 0;
            return got > 0 ? got : -1;
        }
        damaged = unzCloseCurrentFile(archive) != UNZ_OK;
        return damaged ? -1 : got;
    }

    bool reachWanted() {
        if (wanted < unpacked && !restart()) return false;
        std::array<char, 16 * 1024> skipped;
        while (unpacked < wanted) {
            if (unpack(skipped.data(), std::min<std::uint64_t>(skipped.size(), wanted - unpacked)) <= 0)
                return false;
        }
        return true;
    }
};

ZipArchive::ZipArchive() : handles_(std::make_unique<Handles>()) {}
ZipArchive::ZipArchive(const char* path) : handles_(std::make_unique<Handles>()) {
    handles_->archive = openArchive(path);
}
ZipArchive::ZipArchive(ZipArchive&&) noexcept = default;
ZipArchive& ZipArchive::operator=(ZipArchive&&) noexcept = default;
ZipArchive::~ZipArchive() = default;

bool ZipArchive::isOpen() const { return handles_->archive != nullptr; }
bool ZipArchive::contains(const char* member) const { return handles_->locate(member); }

bool ZipArchive::openMember(const char* member) {
    closeMember();
    Handles& zip = *handles_;
    unz_file_info64 info;
    if (!zip.locate(member) || unzGetFilePos64(zip.archive, &zip.member) != UNZ_OK ||
        unzGetCurrentFileInfo64(zip.archive, &info, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK ||
        unzOpenCurrentFile(zip.archive) != UNZ_OK) {
        return false;
    }
    zip.size = info.uncompressed_size;
    zip.wanted = zip.unpacked = 0;
    zip.damaged = false;
    return zip.memberOpen = true;
}

bool ZipArchive::isMemberOpen() const { return handles_->memberOpen; }

bool ZipArchive::closeMember() {
    Handles& zip = *handles_;
    if (!std::exchange(zip.memberOpen, false)) return false;
    const bool closed = zip.unpacked == zip.size || unzCloseCurrentFile(zip.archive) == UNZ_OK;
    return closed && !zip.damaged;
}

std::uint64_t ZipArchive::size() const { return handles_->memberOpen ? handles_->size : 0; }
std::uint64_t ZipArchive::position() const { return handles_->memberOpen ? handles_->wanted : 0; }
void ZipArchive::moveTo(std::uint64_t position) { handles_->wanted = std::min(position, size()); }

std::int64_t ZipArchive::read(void* data, std::size_t size) {
    Handles& zip = *handles_;
    if (!zip.memberOpen || !zip.reachWanted()) return -1;
    if (size == 0) return 0;
    const auto count = zip.unpack(data, size);
    if (count > 0) zip.wanted += static_cast<std::uint64_t>(count);
    return count;
}

}  // namespace ksl::iostreams
