/*
 * Leads one call of the C interface from its handle to the session, the chain and the target, and
 * turns what its body throws into a status. Each of the three is fetched on first need and held
 * until the call ends. A refusal first tells the session why, then throws a Refusal, from which
 * answerException() takes the status.
 */
#include "engine/jtag/detail/ExportedCall.h"

#include <cstring>

#include "engine/jtag/detail/ExceptionText.h"
#include "engine/jtag/detail/session/SessionRegistry.h"
#include "foundation/portstd/Port_Printf.h"

namespace PelRT {
namespace {

// It isn't derived from std::exception, so a handler for that type lets it pass on its way to
// answerException().
struct Refusal {
    std::uint32_t status;
};

}  // namespace

void ExportedCall::arguments() const { Logger::logger.printLog(3, "%s() handle=%u\n", function_, handle_); }

void ExportedCall::arguments(const char* format, ...) const {
    std::va_list values;
    va_start(values, format);
    trace("handle=" + std::to_string(handle_), format, values);
    va_end(values);
}

void ExportedCall::returning(const char* format, ...) const {
    std::va_list values;
    va_start(values, format);
    trace("returning ", format, values);
    va_end(values);
}

void ExportedCall::trace(const std::string& start, const char* format, std::va_list values) const {
    // Asked first, so that no text is formatted for a line that the log would drop.
    if (!Logger::logger.shouldPrintLog(3)) return;
    const std::string text = start + Port::vformatted(format, values);
    Logger::logger.printLog(3, "%s() %s\n", function_, text.c_str());
}

Session& ExportedCall::session() {
    if (!session_) session_ = SessionRegistry::instance().find(handle_);
    // Thrown without a message, since without a session there is nobody to send it to.
    if (!session_) throw Refusal{PELJTAG_INVALID_HANDLE};
    return *session_;
}

void ExportedCall::refuse(std::uint32_t status, const std::string& message) {
    session().sendMessage(PEL_MSG_ERROR, message);
    throw Refusal{status};
}

void ExportedCall::require(const void* argument, const char* name) {
    // The handle is checked before the argument, so a bad handle with a null pointer answers
    // PELJTAG_INVALID_HANDLE.
    session();
    if (argument) return;
    refuse(PELJTAG_INVALID_ARGUMENT,
           std::string("Invalid argument provided.  The ") + name + " argument cannot be NULL.\n");
}

void ExportedCall::requireAll(std::uint32_t argc, const char* const* argv) {
    // With an argc of 0, a null argv is accepted.
    if (argc > 0) require(argv, "argv");
    for (std::uint32_t i = 0; i < argc; ++i) require(argv[i], "argv");
}

Target& ExportedCall::target() {
    // Who waited for the chain with the target in his hands would keep a closed one from letting go of its
    // cable.
    if (!chain_) chain_.emplace(session().chain());
    Target& target = targetToAsk();
    useChain();
    return target;
}

void ExportedCall::useChain() {
    // Made once for each call and kept in chain_, so target() and useChain() may both be called
    // without asking for the chain twice.
    if (!chain_) chain_.emplace(session().chain());
    if (chain_->isAllowed()) return;
    refuse(PELJTAG_FAILURE,
           "A message or progress function can't use the scan chain while another call of the session works "
           "on it.\n");
}

Target& ExportedCall::targetToAsk() {
    if (!target_) target_ = session().target();
    // The low byte of the handle must be 0: 0x0102 names target 2 and is refused even while a
    // target is open.
    if (target_ && targetNumber() == 0) return *target_;
    refuse(PELJTAG_TARGET_NOT_OPEN, "This function requires that a target is opened first.\n");
}

std::uint32_t ExportedCall::closeTarget() {
    // A target that is already being closed counts as success. This has to come before
    // targetToAsk(), which may find no target by then and refuse.
    if (targetNumber() == 0 && session().isClosingTarget()) return PELJTAG_SUCCESS;
    targetToAsk();
    // This call's own share goes first, or it would keep the target alive beyond the session's
    // closing of it.
    target_.reset();
    return session().closeTarget();
}

std::uint32_t ExportedCall::answerException() noexcept {
    try {
        throw;
    } catch (const Refusal& refusal) {
        return refusal.status;
    } catch (...) {
        // Finding the session or sending the message can throw again, and an exception that left
        // this noexcept function would end the program.
        try {
            const std::string text = currentExceptionText(function_);
            if (!text.empty()) session().sendMessage(PEL_MSG_ERROR, text);
        } catch (...) {
            // There is nobody to tell, or no memory to do so.
        }
        return PELJTAG_FAILURE;
    }
}

void copyText(const std::string& text, char* field, std::uint32_t size) {
    if (!field || size == 0) return;
    // copy() writes no terminator; the zeros laid down here supply it. "abcdef" in a field of 4
    // becomes "abc" and a zero.
    std::memset(field, 0, size);
    text.copy(field, size - 1);
}

void copyField(const std::string& text, char* field, std::uint32_t size) {
    std::memset(field, 0, size);
    // "abcd" fills a field of 4 without a terminator, while "ab" is followed by two zeros.
    text.copy(field, size);
}

}  // namespace PelRT
