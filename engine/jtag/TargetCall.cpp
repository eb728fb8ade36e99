#include "engine/jtag/TargetCall.h"

#include <exception>
#include <utility>

#include "engine/api/PelJtag.h"
#include "engine/jtag/detail/ExportedCall.h"
#include "engine/jtag/detail/session/SessionRegistry.h"
#include "engine/util/Pel_Exception.h"

namespace PelRT {
namespace {

// Ends a call about which everything has been said.
struct Refusal {};

constinit thread_local TargetCall* innermost = nullptr;

}  // namespace

TargetCall::TargetCall(std::uint32_t handle)
    : handle_(handle),
      outer_(innermost),
      callbacks_(Callback::running()),
      session_(SessionRegistry::instance().find(handle)),
      calls_(session_ ? session_->calls() : nullptr) {
    innermost = this;
}

TargetCall::~TargetCall() {
    lock_.reset();
    target_.reset();
    innermost = outer_;
}

void TargetCall::discard(std::uint32_t handle, std::shared_ptr<void> object) {
    const std::shared_ptr<Session> session = SessionRegistry::instance().find(handle);
    std::shared_ptr<CallsAtWork> none;
    const bool isInCall = session && innermost && innermost->session_ == session;
    if (session) session->discard(std::move(object), isInCall ? innermost->calls_ : none);
}

std::shared_ptr<Session> TargetCall::keptSession(std::uint32_t handle) {
    const TargetCall* call = innermost;
    while (call && !(call->session_ && call->session_->handle() == sessionOf(handle))) call = call->outer_;
    return call ? call->session_ : nullptr;
}

std::shared_ptr<Target> TargetCall::keptTarget(const Session& session) {
    for (const TargetCall* call = innermost; call && call->callbacks_ == Callback::running();
         call = call->outer_) {
        if (call->target_ && call->session_.get() == &session) return call->target_;
    }
    return nullptr;
}

void TargetCall::lock() {
    if (session_ && !chain_) {
        chain_ = std::make_unique<ChainUse>(session_->chain());
        target_ = session_->target();  // from now on a close lets this call finish
    }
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
