#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/jtag/PelJtagTargetLock.h"
#include "platform/Export.h"

namespace PelRT {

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
    explicit TargetCall(std::uint32_t handle) : handle_(handle) {}

    // Has the cable for this session alone until the call ends. Fails when others use it for a minute.
    void lock();
    // End the call with a message.
    void require(bool condition, const char* message) const;
    [[noreturn]] void refuse(const std::string& message) const;

    // The status for the exception that is being handled.
    std::int32_t answerException() const noexcept;

private:
    std::uint32_t handle_;
    std::optional<PelJtagTargetLock> lock_;
};

template <class Body>
std::int32_t targetCall(std::uint32_t handle, Body body) {
    TargetCall call(handle);
    try {
        body(call);
        return 0;
    } catch (...) {
        return call.answerException();
    }
}

}  // namespace PelRT
