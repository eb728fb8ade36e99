#include "engine/jtag/TargetCall.h"

#include <exception>
#include <mutex>

#include "engine/api/PelJtag.h"
#include "engine/jtag/detail/ExportedCall.h"
#include "engine/jtag/detail/session/SessionRegistry.h"
#include "engine/util/Pel_Exception.h"

namespace PelRT {
namespace {

// Ends a call about which everything has been said.
struct Refusal {};

// The calls of all threads that haven't ended, and the guard of what they keep.
struct CallsAtWork {
    std::mutex mutex;
    std::vector<TargetCall*> calls;
};

// Never destroyed: a thread may still be in a call while the process ends.
CallsAtWork& atWork() {
    static CallsAtWork& calls = *new CallsAtWork;
    return calls;
}

}  // namespace

TargetCall::TargetCall(std::uint32_t handle)
    : handle_(handle), session_(SessionRegistry::instance().find(handle)) {
    const std::lock_guard lock(atWork().mutex);
    atWork().calls.push_back(this);
}

TargetCall::~TargetCall() {
    const std::lock_guard lock(atWork().mutex);
    std::erase(atWork().calls, this);
}

// False when there are no such calls.
bool TargetCall::keep(std::uint32_t handle, const std::shared_ptr<void>& object, const TargetCall* asking) {
    const std::shared_ptr<Session> session = SessionRegistry::instance().find(handle);
    const std::lock_guard lock(atWork().mutex);
    bool isKept = false;
    for (TargetCall* const call : atWork().calls) {
        if (!session || call->session_ != session || call == asking) continue;
        call->kept_.push_back(object);
        isKept = true;
    }
    return isKept;
}

void TargetCall::discard(std::uint32_t handle, std::shared_ptr<void> object) {
    const TargetCall* asking = nullptr;
    {
        const std::lock_guard lock(atWork().mutex);
        for (const TargetCall* const call : atWork().calls) {
            if (call->thread_ == std::this_thread::get_id()) asking = call;
        }
    }
    keep(handle, object, asking);
}

bool TargetCall::postpone(std::uint32_t handle, std::uint32_t (*end)(std::uint32_t handle)) {
    struct Ending {
        ~Ending() {
            if (isWanted) run(handle);
        }
        std::uint32_t handle;
        std::uint32_t (*run)(std::uint32_t handle);
        bool isWanted = false;
    };
    const auto ending = std::make_shared<Ending>(handle, end);
    ending->isWanted = keep(handle, ending, nullptr);
    return ending->isWanted;
}

void TargetCall::lock() {
    if (session_ && !chain_) chain_ = std::make_unique<ChainUse>(session_->chain());
    try {
        lock_.emplace(handle_, PelJtagTargetLock::ONE_MINUTE_MAX_WAIT);
    } catch (const Pel_AbortException&) {
        throw Refusal();
    }
    std::uint32_t status = PELJTAG_NOTARGET;
    PelJtag_target_getLockStatus(handle_, &status);
    if (status != PELJTAG_LOCKED_ME) throw Refusal();
    onTarget(&Target::endScan);
    completesWrites_ = !lock_->isOutermost();  // else the unlock does it
}

void TargetCall::finish() {
    if (lock_ && !lock_->release()) throw Refusal();
    if (completesWrites_) onTarget(&Target::completeWrites);
}

void TargetCall::onTarget(std::uint32_t (Target::*operation)()) const {
    const auto run = [&](ExportedCall& call) { return (call.target().*operation)(); };
    if (PELJTAG_FAILED(exported("TargetCall", handle_, run))) throw Refusal();
}

void TargetCall::require(bool condition, const char* message) const {
    if (!condition) refuse(message);
}

void TargetCall::refuse(const std::string& message) const {
    PelJtag_session_sendMessage(handle_, PEL_MSG_ERROR, message.c_str());
    throw Refusal();
}

std::int32_t TargetCall::answerException() const noexcept {
    constexpr auto kFailure = static_cast<std::int32_t>(PELJTAG_FAILURE);
    try {
        throw;
    } catch (const Refusal&) {
    } catch (const Pel_AbortException& abort) {
        PelJtag_session_sendMessage(handle_, PEL_MSG_DEBUG, abort.what());
    } catch (const std::exception& exception) {
        PelJtag_session_sendMessage(handle_, PEL_MSG_ERROR, exception.what());
    } catch (...) {
        PelJtag_session_sendMessage(handle_, PEL_MSG_ERROR, "Pel internal error.");
    }
    return kFailure;
}

}  // namespace PelRT
