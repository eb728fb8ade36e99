#include "engine/jtag/TargetCall.h"

#include <exception>
#include <utility>

#include "engine/api/PelJtag.h"
#include "engine/jtag/detail/session/ChainUse.h"
#include "engine/jtag/detail/session/SessionRegistry.h"
#include "engine/util/Pel_Exception.h"

namespace PelRT {
namespace {

// Ends a call about which everything has been said.
struct Refusal {};

thread_local TargetCall* innermost = nullptr;

}  // namespace

TargetCall::TargetCall(std::uint32_t handle)
    : handle_(handle),
      outer_(std::exchange(innermost, this)),
      session_(SessionRegistry::instance().find(handle)) {}

TargetCall::~TargetCall() { innermost = outer_; }

void TargetCall::discard(std::shared_ptr<void> object) {
    TargetCall* outermost = innermost;
    while (outermost && outermost->outer_) outermost = outermost->outer_;
    if (outermost != innermost) outermost->discarded_.push_back(std::move(object));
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
}

void TargetCall::unlock() {
    if (lock_ && !lock_->release()) throw Refusal();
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
