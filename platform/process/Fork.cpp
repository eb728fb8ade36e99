#include "platform/process/Fork.h"

#include <pthread.h>

#include <atomic>
#include <bit>
#include <cerrno>
#include <cstdint>
#include <ctime>
#include <utility>

namespace platform {

// A child can rely on no more of its parent's memory than this: other threads may have been changing the
// rest. Each library has its own, so that any can be unloaded.
struct [[gnu::visibility("hidden")]] OwnerProcess::Record {
    static constexpr int kMostDescriptors = 1 << 20;  // the system's own limit
    static constexpr int kBits = 64;

    int forks = 0;
    // Kept by a thread that opens or closes unshared descriptors, and by one that forks.
    pthread_mutex_t changes = PTHREAD_MUTEX_INITIALIZER;
    std::atomic<int> highest = 0;
    std::atomic<std::uint64_t> unshared[kMostDescriptors / kBits] = {};

    void set(int descriptor, bool isUnshared) {
        if (descriptor < 0 || descriptor >= kMostDescriptors) return;
        const std::uint64_t bit = std::uint64_t{1} << descriptor % kBits;
        if (isUnshared) {
            unshared[descriptor / kBits] |= bit;
            if (descriptor > highest) highest = descriptor;
        } else {
            unshared[descriptor / kBits] &= ~bit;
        }
    }

    void closeUnshared() {
        for (int first = 0; first <= highest; first += kBits) {
            for (std::uint64_t bits = unshared[first / kBits].exchange(0); bits != 0; bits &= bits - 1) {
                ::close(first + std::countr_zero(bits));
            }
        }
    }

    class Change {
    public:
        // The thread that forks may be waiting for a lock of the program which this one has. So this one goes
        // on after a second; the fork can't happen before.
        explicit Change(Record& record) : changes_(record.changes) {
            timespec end;
            ::clock_gettime(CLOCK_REALTIME, &end);
            ++end.tv_sec;
            hasLock_ = ::pthread_mutex_timedlock(&changes_, &end) == 0;
        }
        ~Change() {
            if (hasLock_) ::pthread_mutex_unlock(&changes_);
        }
        Change(const Change&) = delete;
        Change& operator=(const Change&) = delete;

    private:
        pthread_mutex_t& changes_;
        bool hasLock_;
    };

    static Record ofThisLibrary;
    static const int registration;
};

constinit OwnerProcess::Record OwnerProcess::Record::ofThisLibrary;

// The system forgets the functions when the library that holds them is unloaded.
const int OwnerProcess::Record::registration =
    ::pthread_atfork([] { ::pthread_mutex_lock(&ofThisLibrary.changes); },
                     [] { ::pthread_mutex_unlock(&ofThisLibrary.changes); },
                     [] {
                         ++ofThisLibrary.forks;
                         ofThisLibrary.closeUnshared();
                         ::pthread_mutex_unlock(&ofThisLibrary.changes);
                     });

OwnerProcess::OwnerProcess() : record_(&Record::ofThisLibrary), forksBefore_(record_->forks) {}

bool OwnerProcess::isThisOne() const { return record_->forks == forksBefore_; }

UnsharedDescriptor::UnsharedDescriptor(const std::function<int()>& open) {
    const OwnerProcess::Record::Change change(*owner_.record_);
    file_ = Descriptor(open());
    owner_.record_->set(file_.number(), true);
}

UnsharedDescriptor& UnsharedDescriptor::operator=(UnsharedDescriptor other) noexcept {
    std::swap(owner_, other.owner_);
    std::swap(file_, other.file_);
    return *this;
}

UnsharedDescriptor::~UnsharedDescriptor() {
    if (file_.number() < 0) return;
    if (!owner_.isThisOne()) {
        file_.release();
        return;
    }
    const OwnerProcess::Record::Change change(*owner_.record_);
    owner_.record_->set(file_.number(), false);
    file_ = Descriptor();
}

}  // namespace platform
