#include "tcl/script/tasks/TclCmdArgFmt.h"

#include <tcl.h>

#include <string_view>

#include "foundation/portstd/Port_Printf.h"

namespace Script {
namespace {

bool endsWithOneOf(std::string_view name, std::string_view extensions) {
    for (;;) {
        const std::size_t bar = extensions.find('|');
        if (name.ends_with(extensions.substr(0, bar))) return true;
        if (bar == extensions.npos) return false;
        extensions.remove_prefix(bar + 1);
    }
}

}  // namespace

TclObject TclCmdArgument::GetVariableValue(Tcl_Interp* interp) const {
    return value_ ? Tcl_ObjGetVar2(interp, value_, nullptr, 0) : nullptr;
}

bool TclCmdArgFmt::SetArgument(Tcl_Interp* interp, TclObject value, String& error) {
    DeleteArgument();
    const bool namesVariable = IsOut() || IsInout();
    TclObject checked = namesVariable ? TclCmdArgument(this, value).GetVariableValue(interp) : value;
    if (IsInout() && !checked) {
        error = Port::formatted("Variable \"%s\" not found.", value.text().c_str());
        return false;
    }
    if (!CheckExtension(checked)) {
        error = Port::formatted("Argument does not have required extension \"%s\".", wantedExtensions());
        return false;
    }
    if ((IsIn() || IsInout()) && !type_->CheckTclObj(checked, error)) return false;
    argument_.emplace(this, std::move(namesVariable ? value : checked));
    return true;
}

bool TclCmdArgFmtIn::CheckExtension(TclObject& value) const {
    if (!value) return false;
    if (!optExt_ && !reqExt_) return true;
    const std::string path(value.text());
    const std::string_view name = std::string_view(path).substr(path.find_last_of("/\\") + 1);
    if (name.find('.') != name.npos) return optExt_ || endsWithOneOf(name, reqExt_);
    const std::string_view required = optExt_ ? "" : reqExt_;
    value = (path + std::string(optExt_ ? optExt_ : required.substr(0, required.find('|')))).c_str();
    return true;
}

}  // namespace Script
