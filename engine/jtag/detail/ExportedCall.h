#pragma once

#include <cstdarg>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "engine/jtag/detail/session/ChainUse.h"
#include "engine/jtag/detail/session/Session.h"
#include "engine/jtag/detail/session/Target.h"
#include "engine/util/Logger.h"

namespace PelRT {

// One call of a function of the C interface: its trace, its session and the refusals that all functions
// share. The operations that refuse end the call with the status that the function answers; the session has
// been told why.
class ExportedCall {
public:
    ExportedCall(const char* function, std::uint32_t handle) : function_(function), handle_(handle) {}

    std::uint32_t handle() const { return handle_; }
    // A session has only target 0.
    std::uint32_t targetNumber() const { return handle_ & 0xFF; }

    // Lines of the trace log: "<function>() handle=<handle><text>" and "<function>() returning <text>".
    void arguments() const;
    void arguments(const char* format, ...) const __attribute__((format(printf, 2, 3)));
    void returning(const char* format, ...) const __attribute__((format(printf, 2, 3)));

    Session& session();
    // Refuses a null pointer.
    void require(const void* argument, const char* name);
    void requireAll(std::uint32_t argc, const char* const* argv);
    // The session's open target, with the chain for this call alone until it ends. A call that comes from a
    // callback of one that is still at work on the chain is refused.
    Target& target();
    // The same target for a question that moves no bit, which is allowed at any time.
    Target& targetToAsk();
    // What target() does beside finding the target, for those that open one.
    void useChain();
    // Takes the target from the session. A call that is still at work on it leaves the closing to its end.
    std::uint32_t closeTarget();
    [[noreturn]] void refuse(std::uint32_t status, const std::string& message);

    // Answers the exception being handled: its status, after a message unless the session has had one.
    std::uint32_t answerException() noexcept;

private:
    void trace(const std::string& start, const char* format, std::va_list values) const
        __attribute__((format(printf, 3, 0)));

    const char* function_;
    std::uint32_t handle_;
    std::shared_ptr<Session> session_;
    std::optional<ChainUse> chain_;
    std::shared_ptr<Target> target_;  // goes before its session
};

// Runs the body of an exported function; nothing that it throws gets out.
template <class Body>
std::uint32_t exported(const char* function, std::uint32_t handle, Body body) {
    MethodLogger trace(function);
    ExportedCall call(function, handle);
    try {
        return trace.setReturnStatus(body(call));
    } catch (...) {
        return trace.setReturnStatus(call.answerException());
    }
}

// Fills a caller's text field. Nothing happens without a field.
// Cut to the field with its terminator, the rest of the field zero:
void copyText(const std::string& text, char* field, std::uint32_t size);
// The whole field used, terminated only when there is room:
void copyField(const std::string& text, char* field, std::uint32_t size);

}  // namespace PelRT
