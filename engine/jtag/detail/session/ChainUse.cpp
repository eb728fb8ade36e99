#include "engine/jtag/detail/session/ChainUse.h"

#include <utility>

namespace PelRT {
namespace {

// Every shift asks for these several times; this model makes that as quick as for other variables.
#define QUICK_THREAD_LOCAL [[gnu::tls_model("initial-exec")]] constinit thread_local

QUICK_THREAD_LOCAL const ChainUse* innermost = nullptr;
QUICK_THREAD_LOCAL int callbacks = 0;  // that have interrupted each other

}  // namespace

Callback::Callback() { ++callbacks; }
Callback::~Callback() { --callbacks; }
int Callback::running() { return callbacks; }

void Chain::lock(const std::function<void()>& queued) {
    std::unique_lock lock(mutex_);
    const std::uint64_t place = places_++;
    if (queued) queued();
    next_.wait(lock, [&] { return place == ended_; });
}

bool Chain::try_lock() {
    const std::lock_guard lock(mutex_);
    if (places_ != ended_) return false;
    ++places_;
    return true;
}

void Chain::unlock() {
    const std::lock_guard lock(mutex_);
    ++ended_;
    next_.notify_all();
}

ChainUse::ChainUse(Chain& chain, const std::function<void()>& queued)
    : chain_(&chain), outer_(std::exchange(innermost, this)), callbacks_(callbacks) {
    const ChainUse* around = outer_;
    while (around && around->chain_ != chain_) around = around->outer_;
    if (around) {
        isAllowed_ = around->isAllowed_ && around->callbacks_ == callbacks_;
        return;
    }
    // A callback must not wait: the other thread may need something that this one holds.
    if (callbacks_ == 0) {
        chain.lock(queued);
        lock_ = {chain, std::adopt_lock};
    } else {
        lock_ = {chain, std::try_to_lock};
    }
    isAllowed_ = lock_.owns_lock();
}

ChainUse::~ChainUse() { innermost = outer_; }

}  // namespace PelRT
