#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "engine/jtag/PelJtagTargetLock.h"
#include "platform/Export.h"

namespace PelRT {

class ChainUse;
class Session;
class Target;
struct CallsAtWork;

// One call of an exported function of a library that works through a session's target, such as PelFpga_….
//
//     return targetCall(handle, [&](TargetCall& call) {
//         call.lock();
//         call.require(result, "PelFpga_isConfigured() result==NULL");
//         …
//     });
//
// answers 0, or 0x80000000 after the session has been told why. Exceptions end here: their text goes to the
// session as an error, that of a Pel_AbortException, whose reason it knows, only as a note for debugging.
class DORVEL_API TargetCall {
public:
    // The session stays until the call ends, and so does the target from lock() on, whatever its callbacks or
    // other threads do.
    explicit TargetCall(std::uint32_t handle);
    ~TargetCall();
    TargetCall(const TargetCall&) = delete;

    // Destroys an object when the other calls of the session that are at work have ended; for use in a call.
    static void discard(std::uint32_t handle, std::shared_ptr<void> object);

    // What the calls of this thread keep, for their steps; null without such a call. Others may have
    // destroyed the session or closed the target meanwhile. A callback is no step: it finds only the target
    // that all do.
    static std::shared_ptr<Session> keptSession(std::uint32_t handle);
    static std::shared_ptr<Target> keptTarget(const Session& session);

    // Has the chain for this call alone, and the cable for this session, until the call ends. Fails when
    // others use the cable for a minute. A scan that was left open ends here.
    void lock();
    // For a call whose writes a cable may collect while the session keeps the lock, as those of raw shifts.
    void allowCollecting() { completesWrites_ = false; }
    // Gives both back. What the call has written is on the board then, or this fails.
    void finish();
    // End the call with a message.
    void require(bool condition, const char* message) const;
    [[noreturn]] void refuse(const std::string& message) const;

    // The status for the exception that is being handled.
    std::int32_t answerException() const noexcept;

private:
    void onTarget(std::uint32_t (Target::*operation)()) const;

    std::uint32_t handle_;
    TargetCall* outer_;
    int callbacks_;
    std::shared_ptr<Session> session_;
    std::unique_ptr<ChainUse> chain_;
    std::shared_ptr<CallsAtWork> calls_;
    std::shared_ptr<Target> target_;  // let go when the lock is given back, and before the chain
    std::optional<PelJtagTargetLock> lock_;
    bool completesWrites_ = false;
};

template <class Body>
std::int32_t targetCall(std::uint32_t handle, Body body) {
    TargetCall call(handle);
    std::int32_t status = 0;
    const auto run = [&](const auto& step) {
        try {
            step();
        } catch (...) {
            status = call.answerException();
        }
    };
    run([&] { body(call); });
    run([&] { call.finish(); });
    return status;
}

}  // namespace PelRT
