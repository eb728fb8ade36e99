#include "engine/jtag/detail/session/ChainUse.h"

#include <chrono>
#include <thread>
#include <utility>

#include "foundation/thread/WorkLimit.h"

namespace PelRT {
namespace {

// Every shift asks for these several times; this model makes that as quick as for other variables.
#define QUICK_THREAD_LOCAL [[gnu::tls_model("initial-exec")]] constinit thread_local

QUICK_THREAD_LOCAL const ChainUse* innermost = nullptr;
QUICK_THREAD_LOCAL int callbacks = 0;       // that have interrupted each other
QUICK_THREAD_LOCAL Chain* asked = nullptr;  // by this thread's question

}  // namespace

Callback::Callback() {
    ++callbacks;
    if (asked) ++asked->callbacksOfQuestion_;
}

Callback::~Callback() {
    --callbacks;
    if (asked) --asked->callbacksOfQuestion_;
}

int Callback::running() { return callbacks; }

bool Chain::ask(const std::function<void()>& question) {
    if (const ChainUse* const own = ChainUse::find(*this, innermost); own && own->isAllowed_) {
        question();
        return true;
    }
    unsigned users = kNobody;
    if (!users_.compare_exchange_strong(users, kQuestion)) return false;
    const struct Turn {
        Chain& chain;
        Chain* const before = std::exchange(asked, &chain);
        ~Turn() {
            asked = before;
            chain.users_.fetch_and(kCall);
        }
    } turn{*this};
    bool isEnded = false;
    // What a callback of the question calls waits as ever.
    const Port::WaitLimit untilACallBegins(
        [&] { return callbacksOfQuestion_ > 0 || !(isEnded |= users_ != kQuestion); });
    question();
    return !isEnded && !(users_ & kStuckQuestion);
}

void Chain::beginCall() {
    using namespace std::chrono_literals;
    if (users_.fetch_add(kCall) != kQuestion || asked == this) return;
    unsigned users = kCall | kQuestion;
    // A slow cable server takes its time. But a callback must not wait long, and may wait for this very call.
    for (int patience = 2'000; users_ == users && patience > 0;
         patience -= callbacks > 0 || callbacksOfQuestion_ > 0 ? 10 : 1)
        std::this_thread::sleep_for(1ms);
    users_.compare_exchange_strong(users, users | kStuckQuestion);
}

const ChainUse* ChainUse::find(const Chain& chain, const ChainUse* use) {
    while (use && use->chain_ != &chain) use = use->outer_;
    return use;
}

ChainUse::ChainUse(Chain& chain)
    : chain_(&chain), outer_(std::exchange(innermost, this)), callbacks_(callbacks) {
    if (const ChainUse* const around = find(chain, outer_)) {
        isAllowed_ = around->isAllowed_ && around->callbacks_ == callbacks_;
        return;
    }
    // A callback must not wait: the other thread may need something that this one holds.
    lock_ =
        callbacks_ == 0 ? std::unique_lock(chain.calls_) : std::unique_lock(chain.calls_, std::try_to_lock);
    isAllowed_ = lock_.owns_lock();
    if (isAllowed_) chain.beginCall();
}

ChainUse::~ChainUse() {
    if (lock_) chain_->users_.fetch_sub(Chain::kCall);
    innermost = outer_;
}

}  // namespace PelRT
