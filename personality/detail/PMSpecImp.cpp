#include "personality/detail/PMSpecImp.h"

#include <algorithm>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "personality/PM_SPECMGR.h"
#include "personality/detail/DeviceData.h"
#include "personality/detail/DisplayNames.h"
#include "personality/detail/Letters.h"

namespace {

constexpr char kBase[] = "base";

// Whether a module of this name is installed there.
bool isInstalled(const InstalledModule& module) {
    if (!Installation::isPlainName(module.name)) return false;
    const std::string data = module.folder() + "data/";
    return !Installation::find(data + module.name + ".acd").empty() ||
           !Installation::find(data + "dordata.etc").empty();
}

// The module that a name or display name stands for, with an empty name when there is none.
InstalledModule findModule(const std::string& name, bool use_unsupported) {
    const auto installed = [&](const std::string& module) {
        for (const bool isUnsupported : {false, true}) {
            const InstalledModule found{module, isUnsupported};
            if ((use_unsupported || !isUnsupported) && isInstalled(found)) return found;
        }
        return InstalledModule();
    };
    const std::string known = PMSpecImp::lookup_pm_by_alias(name, false);
    const InstalledModule module = installed(inSmallLetters(known.empty() ? name : known));
    if (!module.name.empty()) return module;
    return installed(inSmallLetters(PMSpecImp::lookup_pm_by_alias(name, true)));
}

bool usesUnsupported(PM_PARTNAME_BINDING binding) {
    if (binding == PM_BINDING_SUPPORTED_ONLY) return false;
    return binding == PM_BINDING_WITH_UNSUPPORTED || pm_specmgr.usesUnsupported();
}

}  // namespace

PMSpecImp::PMSpecImp(PM_PARTNAME_BINDING binding) : use_unsupported_(usesUnsupported(binding)) {}

PMSpecImp::PMSpecImp(const std::string& module) : PMSpecImp(PM_BINDING_SUPPORTED_ONLY) {
    module_.name = module;
    defdata_ = load_defdata(false, false, true);
}

PMSpecImp::PMSpecImp(const PMSpecImp& other)
    : module_(other.module_),
      friends_(other.friends_),
      defdata_(other.defdata_),
      pmprefix_(other.pmprefix_),
      depth_(std::min(other.depth_, 1)),
      validity_(other.defdata_ ? 1 : -1),
      use_unsupported_(other.use_unsupported_),
      report_errors_(other.report_errors_),
      optional_defdata_(other.optional_defdata_) {}

PMSpecImp::~PMSpecImp() = default;

void PMSpecImp::verify_and_set_pm(const std::string& pm, bool set) {
    if (pm != kBase && findModule(pm, use_unsupported_).name.empty()) {
        PORT_MESSAGE("DeviceTraits")
            .issueUserFatal(33,
                            "Unable to open definition file for Personality Module \"%s\".  Please make sure "
                            "that it has been correctly installed.\n",
                            pm);
    }
    if (set) set_pm(pm.c_str());
}

bool PMSpecImp::set_pm(const char* name) {
    validity_ = 0;
    if (!name) {
        PORT_MESSAGE("DeviceTraits").issueInternal("NULL PM cannot be created\n");
        return false;
    }
    const std::string pm = name;  // which may be a text of this object
    clear();
    clear_friends();
    if (pm == kBase) {
        module_ = {kBase, false};
        return false;
    }
    if (!Installation::isPlainName(pm)) return false;
    module_ = findModule(pm, use_unsupported_);
    if (module_.name.empty()) module_.name = inSmallLetters(pm);
    depth_ = 1;
    defdata_ = load_defdata(true, report_errors_, optional_defdata_);
    pmprefix_ = value("PMPREFIX");
    if (defdata_) {
        validity_ = 1;
        rememberDisplayName(*this);
    }
    return validity_ == 1;
}

std::optional<PM_DEVKEY> PMSpecImp::load_defdata(bool follow_friends, bool report, bool optional) {
    if (defdata_) return defdata_;
    const std::string file = pm() + ".acd";
    const auto refuse = [&](const char* format, auto... values) {
        if (report) PORT_MESSAGE("DeviceTraits").issueInternal(format, file, values...);
        return std::nullopt;
    };
    const StaticAcdRead data = openDeviceData(file, *this, kNoPart, {optional, false, true});
    if (!data.IsValid()) return refuse("Could not load definition file <%s>\n");
    const std::string name(data.GetStringByKey("ARCH_NAME"));
    if (name.empty()) return refuse("Corrupt definition file <%s>, did not find architecture name\n");
    if (report && !isSameName(name, pm())) {
        return refuse("Corrupt definition file <%s>, expecting pm <%s>, found <%s>\n", pm(), name);
    }
    const std::string nextName(data.GetStringByKey("ARCH_FRIEND"));
    if (nextName.empty()) {
        return refuse("Corrupt definition file <%s>, did not find architecture definition\n");
    }
    // A chain of friends ends with a module that names itself or, by mistake, one of the chain.
    const auto is = [&](const std::string& module) { return isSameName(module, nextName); };
    if (!follow_friends || is(pm()) || std::ranges::any_of(chain_, is)) return PM_DEVKEY(data, true);

    PMSpecImp next(isunsupported() ? PM_BINDING_WITH_UNSUPPORTED : PM_BINDING_DEFAULT);
    next.chain_ = chain_;
    next.chain_.push_back(pm());
    next.verify_and_set_pm(nextName, true);
    friends_.push_back(next.module_);
    friends_.insert(friends_.end(), next.friends_.begin(), next.friends_.end());
    // Definition data of "base" exist only for those that take them.
    const auto inherited =
        next.depth_ == 0 ? next.load_defdata(follow_friends, report, optional) : next.defdata_;
    if (!inherited) return PM_DEVKEY(data, true);
    PM_DEVKEY all(data.detached(), true);
    for (const auto& entry : *inherited) all.insert(entry);
    return all;
}

void PMSpecImp::clear() {
    module_ = {};
    depth_ = 0;
    defdata_.reset();
}

std::string PMSpecImp::value(const char* key) const {
    return defdata() ? std::string(defdata()->GetStringByKey(key)) : std::string();
}

bool PMSpecImp::isvalidpmname(const char* name, bool quiet) const {
    if (!name || !Installation::isPlainName(name)) return false;
    const std::string module = inSmallLetters(name);
    if (module == "self") return defdata_ && defdata_->get_validity();
    if (Installation::find('/' + module + "/data/" + module + ".acd").empty()) return false;
    PMSpecImp probe(PM_BINDING_SUPPORTED_ONLY);
    probe.module_.name = module;
    if (openDeviceData(module + ".acd", probe, kNoPart, {true, false, true}).IsValid()) return true;
    if (!quiet) {
        PORT_MESSAGE("DeviceTraits")
            .issueInternal("Could not find a definition file for personality module %s\n", name);
        PORT_MESSAGE("DeviceTraits").issueInternal("Could not find personality module %s\n", name);
    }
    return false;
}

bool PMSpecImp::isvalid(bool quiet, bool) {
    if (depth_ > 0) {
        clear_list();
        return isvalidpmname("self", false);
    }
    if (!quiet) {
        PORT_MESSAGE("DeviceTraits").issueInternal("SPEC is not specified down to the pm level\n");
    }
    return false;
}

void PMSpecImp::printme(const char* label) const {
    const auto show = [](const char* format, auto... values) {
        PORT_MESSAGE("DeviceTraits").issueStatus(format, values...);
    };
    show("%s:%s\n", label ? label : "PM_SPEC", pm().empty() ? "<Null>" : pm().c_str());
    show("   %d pm_friends\n", static_cast<int>(friends_.size()));
    int index = 0;
    for (const InstalledModule& module : friends_) show("      friend %d = <%s>\n", index++, module.name);
    show("   list has %d entries: \n", static_cast<int>(names_.size()));
    index = 0;
    for (const std::string& name : names_) show("      entry %d: <%s>\n", index++, name);
}
