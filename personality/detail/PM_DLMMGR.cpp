#include "personality/detail/PM_DLMMGR.h"

#include <algorithm>
#include <cstdlib>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/thread/Port_ThrGuard.h"
#include "personality/PM_DEVKEY.h"

PM_DLMMGR& PM_DLMMGR::instance() {
    static PM_DLMMGR& instance = *new PM_DLMMGR;
    return instance;
}

const PortDynamicLib& PM_DLMMGR::load(const std::string& name, const PM_SPEC& module) {
    const Port_ThrGuard guard(lock_);
    Names underway;
    return load(name, module, underway);
}

const PortDynamicLib& PM_DLMMGR::load(const std::string& name, const PM_SPEC& module, Names& underway) {
    const auto found = std::ranges::find(libraries_, name, &Library::first);
    if (found != libraries_.end()) return *found->second;
    underway.insert(name);
    loadWhatItNeeds(name, module, underway);

    const char* const path = module.getdllfilename(name.c_str());
    if (!path) PORT_MESSAGE("DeviceTraits").issueFatal(92, "dll library <%s> does not exist.\n", name);
    auto library = std::make_unique<PortDynamicLib>(path, ("_init_lib" + name).c_str());
    libraries_.emplace_back(name, std::move(library));
    // What the library itself registered while it was loaded is run after this.
    ++unfinished_;
    std::atexit(&finishLast);
    return *libraries_.back().second;
}

void PM_DLMMGR::loadWhatItNeeds(const std::string& name, const PM_SPEC& module, Names& underway) {
    const std::string file = "lib" + name + ".acd";
    if (module.GetDatafileName(1, file.c_str(), true, -1).empty()) return;
    const PM_DEVKEY data(file.c_str(), &module, true, true, true);
    if (!data.get_validity()) {
        PORT_MESSAGE("DeviceTraits").issueFatal(33, "bad load of library dependency file \"%s\"\n", file);
    }
    for (short i = 0;; ++i) {
        const std::string needed(data.GetStringByKey("DEPEND", ',', i));
        if (needed.empty()) return;
        if (!underway.contains(needed)) load(needed, module, underway);
    }
}

void PM_DLMMGR::finishLast() {
    PM_DLMMGR& manager = instance();
    const auto& [name, library] = manager.libraries_[--manager.unfinished_];
    void* const finish = library->getEntryPoint(("_fini_lib" + name).c_str());
    if (finish) reinterpret_cast<void (*)()>(finish)();
}
