#include "engine/jtag/detail/ExportedCall.h"

#include <cstdarg>
#include <cstring>

#include "engine/jtag/detail/ExceptionText.h"
#include "engine/jtag/detail/SessionRegistry.h"
#include "foundation/portstd/Port_Printf.h"

namespace PelRT {
namespace {

struct Refusal {
    std::uint32_t status;
};

}  // namespace

void ExportedCall::arguments() const {
    Logger::logger.printLog(3, "%s() handle=%u\n", function_, handle_);
}

void ExportedCall::arguments(const char* format, ...) const {
    if (!Logger::logger.shouldPrintLog(3)) return;
    std::va_list arguments;
    va_start(arguments, format);
    const std::string text = Port::vformatted(format, arguments);
    va_end(arguments);
    Logger::logger.printLog(3, "%s() handle=%u%s\n", function_, handle_, text.c_str());
}

void ExportedCall::returning(const char* format, ...) const {
    if (!Logger::logger.shouldPrintLog(3)) return;
    std::va_list arguments;
    va_start(arguments, format);
    const std::string text = Port::vformatted(format, arguments);
    va_end(arguments);
    Logger::logger.printLog(3, "%s() returning %s\n", function_, text.c_str());
}

Session& ExportedCall::session() {
    if (!session_) session_ = SessionRegistry::instance().find(handle_);
    if (!session_) throw Refusal{PELJTAG_INVALID_HANDLE};
    return *session_;
}

void ExportedCall::refuse(std::uint32_t status, const std::string& message) {
    session().sendMessage(PEL_MSG_ERROR, message);
    throw Refusal{status};
}

void ExportedCall::require(const void* argument, const char* name) {
    session();
    if (argument) return;
    refuse(PELJTAG_INVALID_ARGUMENT,
           std::string("Invalid argument provided.  The ") + name + " argument cannot be NULL.\n");
}

void ExportedCall::requireAll(std::uint32_t argc, const char* const* argv) {
    if (argc > 0) require(argv, "argv");
    for (std::uint32_t i = 0; i < argc; ++i) require(argv[i], "argv");
}

Target& ExportedCall::target() {
    Target* const target = session().target();
    if (target && targetNumber() == 0) return *target;
    refuse(PELJTAG_TARGET_NOT_OPEN, "This function requires that a target is opened first.\n");
}

std::uint32_t ExportedCall::answerException() noexcept {
    try {
        throw;
    } catch (const Refusal& refusal) {
        return refusal.status;
    } catch (...) {
        try {
            if (const std::string text = currentExceptionText(); !text.empty()) {
                session().sendMessage(PEL_MSG_ERROR, std::string(function_) + " failed: " + text + "\n");
            }
        } catch (...) {
            // There is nobody to tell, or no memory to do so.
        }
        return PELJTAG_FAILURE;
    }
}

void copyText(const std::string& text, char* field, std::uint32_t size) {
    if (!field || size == 0) return;
    std::memset(field, 0, size);
    text.copy(field, size - 1);
}

void copyField(const std::string& text, char* field, std::uint32_t size) {
    std::memset(field, 0, size);
    text.copy(field, size);
}

}  // namespace PelRT
