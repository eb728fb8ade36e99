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

// Null while none is at work.
std::shared_ptr<CallsAtWork> callsAtWork(std::uint32_t handle) {
    const std::shared_ptr<Session> session = SessionRegistry::instance().find(handle);
    return session ? session->calls(false) : nullptr;
}

}  // namespace

TargetCall::TargetCall(std::uint32_t handle)
    : handle_(handle),
      session_(SessionRegistry::instance().find(handle)),
      calls_(session_ ? session_->calls(true) : nullptr) {}

TargetCall::~TargetCall() = default;

void TargetCall::discard(std::uint32_t handle, std::shared_ptr<void> object) {
    const std::shared_ptr<CallsAtWork> calls = callsAtWork(handle);
    constexpr int kOfThisCall = 2;  // its own and the one above
    if (calls.use_count() > kOfThisCall) calls->keep(std::move(object));
}

bool TargetCall::postpone(std::uint32_t handle, std::uint32_t (*end)(std::uint32_t handle)) {
    const std::shared_ptr<CallsAtWork> calls = callsAtWork(handle);
    if (calls) calls->keep({nullptr, [=](void*) { end(handle); }});
    return calls != nullptr;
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
