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
