#include "personality/PM_DLM.h"

#include <optional>
#include <string>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"
#include "personality/PM_DEVKEY.h"
#include "personality/PM_SPEC.h"
#include "personality/detail/PM_DLMMGR.h"

namespace {

struct Ventry {
    std::string symbol;
    std::string library;
};

void note(const char* format, const auto&... values) { Port_MsgManData::debugStub(format, values...); }

std::string valueFor(const std::string& function, const PM_DEVKEY& data) {
    std::string platform = Port_Env::GetPlatformPath();
    const std::string platformKey = "VENTRY_" + std::string(UT_STR::Upper(platform.data())) + '_' + function;
    const std::string value(data.GetStringByKey(platformKey.c_str()));
    return value.empty() ? std::string(data.GetStringByKey(("VENTRY_" + function).c_str())) : value;
}

// Reads "symbol,library" or "symbol(arguments),library".
std::optional<Ventry> parse(const std::string& text, const std::string& function) {
    const std::size_t open = text.find('(');
    const std::size_t close = text.find(')');
    if (open != text.npos && close == text.npos) {
        note(
            "Malformed ventry <%s> for function <%s> (no closing paren in function symbol), using base "
            "class.\n",
            text, function);
        return std::nullopt;
    }
    const std::size_t comma = open == text.npos ? text.find(',') : close + 1;
    if (comma == text.npos || comma + 1 >= text.size()) {
        note(
            "Malformed ventry <%s> for function <%s> (no comma separated library entry), using base class.\n",
            text, function);
        return std::nullopt;
    }
    return Ventry{text.substr(0, std::min(open, comma)), text.substr(comma + 1)};
}

bool isNull(const std::string& text) { return UT_STR::ICompare(text.c_str(), "NULL") == 0; }

}  // namespace

PM_DLM::Function PM_DLM::get_ventrypoint(const char* function, const PM_DEVKEY* data) const {
    if (!data) data = module_->get_defdata();
    if (!data) {
        note("Generic pm not searched for ventry <%s>, using base class.\n", function);
        return nullptr;
    }
    const std::string value = valueFor(function, *data);
    if (value.empty()) {
        note("Ventry not found for function <%s>, using base class.\n", function);
        return nullptr;
    }
    const auto ventry = parse(value, function);
    if (!ventry) return nullptr;
    if (isNull(ventry->symbol) || isNull(ventry->library)) {
        note("Ventry set to NULL for function <%s>, using base class.\n", function);
        return nullptr;
    }
    void* const entry =
        PM_DLMMGR::instance().load(ventry->library, *module_).getEntryPoint(ventry->symbol.c_str());
    if (!entry) {
        PORT_MESSAGE("DeviceTraits")
            .issueInternal("Dynamic lib <%s> does not contain entry for function <%s>\n", ventry->library,
                           ventry->symbol);
    }
    return reinterpret_cast<Function>(entry);
}

PM_DLM::Function PM_DLM::get_ventrypoint(const char* function, const char* file) const {
    const PM_DEVKEY data(file, module_, false, true, true);
    return get_ventrypoint(function, &data);
}
