#include "platform/process/SharedUnits.h"

#include <algorithm>
#include <cerrno>
#include <random>
#include <vector>

#include "platform/files/Uninterrupted.h"
#include "platform/process/SharedObject.h"

// The file holds a holder's id for each unit. Every object keeps the byte at the offset of its id locked, so
// the system tells who still lives; the lock of byte 0 guards the content.
namespace platform {
namespace {

constexpr std::int64_t kFree = 0;
constexpr std::int64_t kLeftBehind = -1;
constexpr off_t kGuardByte = 0;
constexpr off_t kFirstId = 1;
constexpr off_t kToTheEnd = 0;

struct flock range(short type, off_t start, off_t length) {
    return {.l_type = type, .l_whence = SEEK_SET, .l_start = start, .l_len = length, .l_pid = 0};
}

bool setLock(const UnsharedDescriptor& file, short type, off_t byte) {
    struct flock lock = range(type, byte, 1);
    return uninterrupted([&] { return ::fcntl(file.number(), F_OFD_SETLKW, &lock); }) == 0;
}

bool isLockedByOthers(const UnsharedDescriptor& file, off_t start, off_t length) {
    struct flock lock = range(F_WRLCK, start, length);
    return ::fcntl(file.number(), F_OFD_GETLK, &lock) != 0 || lock.l_type != F_UNLCK;
}

std::int64_t newId() {
    std::random_device source;
    return std::uniform_int_distribution<std::int64_t>(kFirstId, INT64_MAX - 1)(source);
}

}  // namespace

// The holders that live, for one change at a time. Empty when the file can't be used.
class SharedUnits::Record {
public:
    explicit Record(const SharedUnits& units) : file_(units.file_) {
        if (!setLock(file_, F_WRLCK, kGuardByte)) return;
        holders.resize(static_cast<std::size_t>(units.count_), kFree);
        const auto count = uninterrupted([&] { return ::pread(file_.number(), holders.data(), bytes(), 0); });
        if (count < 0) holders.clear();
        for (std::int64_t& holder : holders) {
            if (holder >= kFirstId && holder != units.id_ && !isLockedByOthers(file_, holder, 1)) {
                holder = kFree;
            }
        }
    }
    ~Record() {
        const int error = errno;
        setLock(file_, F_UNLCK, kGuardByte);
        errno = error;
    }

    bool save() {
        const auto count =
            uninterrupted([&] { return ::pwrite(file_.number(), holders.data(), bytes(), 0); });
        return count == ssize_t(bytes());
    }

    // Gives the first unit whose holder fits to another one.
    bool handOver(auto fits, std::int64_t to) {
        const auto unit = std::ranges::find_if(holders, fits);
        if (unit == holders.end()) {
            errno = holders.empty() ? EBADF : ERANGE;
            return false;
        }
        *unit = to;
        return save();
    }

    int free() const { return static_cast<int>(std::ranges::count(holders, kFree)); }

    std::vector<std::int64_t> holders;

private:
    std::size_t bytes() const { return holders.size() * sizeof holders[0]; }

    const UnsharedDescriptor& file_;
};

SharedUnits::SharedUnits(const std::string& name, int count)
    : count_(count), id_(newId()), file_([&] {
          return openSharedObject(name, static_cast<std::size_t>(count) * sizeof(std::int64_t)).release();
      }) {
    if (file_) {
        Record record(*this);
        if (!isLockedByOthers(file_, kFirstId, kToTheEnd)) {
            std::ranges::fill(record.holders, kFree);
            record.save();
        }
        if (setLock(file_, F_RDLCK, id_)) return;
    }
    failure_ = errno;
    file_ = {};
}

bool SharedUnits::take() {
    return Record(*this).handOver([](std::int64_t holder) { return holder == kFree; }, id_);
}

std::optional<int> SharedUnits::giveBack() {
    Record record(*this);
    if (!record.handOver([this](std::int64_t holder) { return holder == id_; }, kFree)) return std::nullopt;
    return record.free();
}

std::optional<int> SharedUnits::giveBackAny() {
    if (const std::optional<int> free = giveBack()) return free;
    Record record(*this);
    if (!record.handOver([](std::int64_t holder) { return holder == kLeftBehind; }, kFree) &&
        !record.handOver([](std::int64_t holder) { return holder != kFree; }, kFree)) {
        return std::nullopt;
    }
    return record.free();
}

void SharedUnits::leaveTaken() {
    Record record(*this);
    std::ranges::replace(record.holders, id_, kLeftBehind);
    record.save();
}

int SharedUnits::taken() {
    const Record record(*this);
    return static_cast<int>(record.holders.size()) - record.free();
}

}  // namespace platform
