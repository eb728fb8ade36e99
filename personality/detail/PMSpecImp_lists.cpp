// The list of installed modules, and their display names.
#include "personality/detail/DisplayNames.h"
#include "personality/detail/Letters.h"
#include "personality/detail/PMSpecImp.h"

void PMSpecImp::make_list(const char* key, const char* value, bool with_base_mode) {
    clear_list();
    listed_aliases_.clear();
    if (!pm().empty()) return;
    std::vector<std::string> names;
    for (const std::string& name : Installation::modules(false)) {
        const PMSpecImp module(name);
        const std::string baseMode = module.value("BASE_MODE");
        if (!isSameName(baseMode, "FALSE") && !(with_base_mode && isSameName(baseMode, "TRUE"))) continue;
        if (key && !module.defdata()->reader().getkeyeddata(key)) continue;
        if (key && value && !isSameName(module.value(key), value)) continue;
        names.push_back(name);
        rememberDisplayName(module);
    }
    setList(std::move(names));
}

void PMSpecImp::rememberDisplayName(const PMSpecImp& module) {
    const std::string displayName = module.value(("ALIAS_" + module.value("ARCH_NAME")).c_str());
    if (displayName.empty()) return;
    listed_aliases_.emplace(module.pm(), displayName);
    DisplayNames::add(module.pm(), displayName);
}

void PMSpecImp::setList(std::vector<std::string> names) {
    names_ = std::move(names);
    displayNames_.clear();
    for (auto& list : lists_) list.reset();
}

const DARRAY_NAME& PMSpecImp::get_list(bool display) const {
    const bool byDisplayName = display && pm().empty() && !listed_aliases_.empty();
    auto& list = lists_[byDisplayName];
    if (list) return *list;
    if (byDisplayName) {
        for (const std::string& name : names_) {
            // A name may stand behind its vendor, "vendor:name".
            const std::size_t start = name.find(':') + 1;
            const auto found = listed_aliases_.find(name.substr(start));
            displayNames_.push_back(found == listed_aliases_.end() ? name
                                                                   : name.substr(0, start) + found->second);
        }
    }
    list.emplace();
    for (const std::string& name : byDisplayName ? displayNames_ : names_) list->push_back(name.c_str());
    return *list;
}

std::string PMSpecImp::GetName() const {
    const std::string displayName = DisplayNames::of(pm());
    return displayName.empty() ? pm() : displayName;
}

std::string PMSpecImp::lookup_pm_by_alias(const std::string& displayName, bool build) {
    const std::string module = DisplayNames::moduleNamed(displayName);
    if (!module.empty() || !build) return module;
    PMSpecImp(PM_BINDING_DEFAULT).make_list(nullptr, nullptr, false);
    return DisplayNames::moduleNamed(displayName);
}
