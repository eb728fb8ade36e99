#include "tcl/bindings/jtag/runtime/Parameters.h"

#include <string_view>

#include "tcl/bindings/jtag/runtime/Callbacks.h"
#include "tcl/bindings/jtag/runtime/PelTcl_Globals.h"

namespace bindings {
namespace {

// The engine wants an answer without sign.
std::uint32_t reportProgress(std::uint32_t handle, std::uint32_t total, std::uint32_t current,
                             std::uint32_t phase) {
    return static_cast<std::uint32_t>(progressCallBack(handle, total, current, phase));
}

}  // namespace

Progress::Progress()
    : outerName_(PelTcl_Globals::progressCallBackFunc),
      outerInterp_(PelTcl_Globals::progressInterp),
      isOuterFailureTold_(PelTcl_Globals::isProgressFailureTold) {}

Progress::~Progress() {
    PelTcl_Globals::progressCallBackFunc = outerName_;
    PelTcl_Globals::progressInterp = outerInterp_;
    PelTcl_Globals::isProgressFailureTold = isOuterFailureTold_;
    if (interp_) Tcl_Release(interp_);
}

void Progress::read(Invocation& call) {
    char* const word = call.getCStrArg(call.next());
    name_ = std::string_view(word) == "0" ? nullptr : word;
    if (name_) {
        interp_ = call.interpreter();
        Tcl_Preserve(interp_);  // the Tcl command may delete it
    }
    PelTcl_Globals::progressCallBackFunc = name_;
    PelTcl_Globals::progressInterp = interp_;
    PelTcl_Globals::isProgressFailureTold = false;
}

std::tuple<PelJtagProgressFunc> Progress::values() const { return {name_ ? reportProgress : nullptr}; }

}  // namespace bindings
