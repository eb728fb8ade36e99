#include "engine/jtag/detail/session/ChainUse.h"

#include <utility>

namespace PelRT {
namespace {

constinit thread_local const ChainUse* innermost = nullptr;
constinit thread_local int callbacks = 0;  // that have interrupted each other

}  // namespace

Callback::Callback() { ++callbacks; }
Callback::~Callback() { --callbacks; }

ChainUse::ChainUse(std::mutex& chain)
    : chain_(&chain), outer_(std::exchange(innermost, this)), callbacks_(callbacks) {
    const ChainUse* around = outer_;
    while (around && around->chain_ != chain_) around = around->outer_;
    if (around) {
        isAllowed_ = around->isAllowed_ && around->callbacks_ == callbacks_;
        return;
    }
    // A callback must not wait: the other thread may need something that this one holds.
    lock_ = callbacks_ == 0 ? std::unique_lock(chain) : std::unique_lock(chain, std::try_to_lock);
    isAllowed_ = lock_.owns_lock();
}

ChainUse::~ChainUse() { innermost = outer_; }

}  // namespace PelRT
