/*
 * Turns a failed engine status into an exception with a fixed text and, when there is a global
 * interpreter, into Tcl's error code as well. The error code is set before the throw, and the
 * exception keeps the status so that a catcher can set it again.
 */
#include "tcl/bindings/jtag/runtime/Status.h"

#include <algorithm>
#include <string>

#include "engine/api/PelJtag.h"
#include "tcl/bindings/jtag/runtime/PelTcl_Globals.h"

namespace bindings {
namespace {

// Higher bits of a status don't reach the script: 0x10003 is reported as 3.
constexpr std::uint32_t kResultCodeBits = 0xFFFF;

constexpr struct ResultCode {
    std::uint32_t code;
    const char* name;
} kResultCodes[] = {
    {1, "INVALID_ARGUMENTS"},     {2, "INVALID_HANDLE"},     {3, "TARGET_NOT_OPEN"},
    {4, "TARGET_NOT_LOCKED"},     {7, "READ_WRITE_ERROR"},   {8, "ALREADY_LOCKED"},
    {9, "NO_TARGET_POWER"},       {10, "NO_ATTACHED_CABLE"}, {16, "INVALID_TARGET_OPTION"},
    {17, "INVALID_TARGET_SPEED"},
};

// A code without a row, such as 5, is named UNKNOWN_ERROR; its number still stands beside the
// name.
std::string nameOf(std::uint32_t code) {
    const auto row = std::ranges::find(kResultCodes, code, &ResultCode::code);
    return std::string("PEL_RESULT_CODE_") + (row == std::end(kResultCodes) ? "UNKNOWN_ERROR" : row->name);
}

}  // namespace

EngineFailure::EngineFailure(std::uint32_t status)
    : std::logic_error("Status returned PEL_FAILURE"), status_(status) {}

void EngineFailure::setErrorCode(Tcl_Interp* interp) const {
    const std::uint32_t code = status_ & kResultCodeBits;
    Tcl_SetErrorCode(interp, "PEL_FAILURE", std::to_string(code).c_str(), nameOf(code).c_str(), nullptr);
}

}  // namespace bindings

void checkPelStatus(unsigned int status) {
    if (!PELJTAG_FAILED(status)) return;
    const bindings::EngineFailure failure(status);
    if (PelTcl_Globals::globalInterp) failure.setErrorCode(PelTcl_Globals::globalInterp);
    throw failure;
}
