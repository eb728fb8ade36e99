#include "engine/jtag/detail/plugins/PluginModule.h"

#include <utility>

#include "engine/jtag/detail/plugins/PluginCallbacks.h"
#include "engine/util/Logger.h"
#include "foundation/thread/WorkLimit.h"

namespace PelRT {

void PluginDeleter::operator()(PelPluginInterface::PelPlugin* object) const {
    const MethodLogger trace("PluginManager::destroyPluginInstance");
    module->destroy_(object);
}

std::string descriptorPathOf(const std::string& name, const std::string& folder) {
    return folder + '/' + name + ".xml";
}

PluginModule::PluginModule(const std::string& name, const std::string& folder,
                           std::vector<std::string> targetNames)
    : name_(name),
      libraryPath_(folder + '/' + name + ".so"),
      descriptorPath_(descriptorPathOf(name, folder)),
      targetNames_(std::move(targetNames)),
      library_(platform::DynamicLibrary::load(libraryPath_)),
      create_(library_.function<PelPluginInterface::PelPlugin*()>("PelPlugin_create")),
      destroy_(library_.function<void(PelPluginInterface::PelPlugin*)>("PelPlugin_destroy")),
      loaded_(library_.function<void()>("PelPlugin_loaded")),
      unloaded_(library_.function<void()>("PelPlugin_unloaded")),
      setCallbacks_(library_.function<void(const PelPluginCallbacks*)>("PelPlugin_setCallbacks")),
      getVersion_(library_.function<std::uint32_t()>("PelPlugin_getPelPluginVersion")) {}

std::unique_ptr<PluginModule> PluginModule::load(const std::string& name, const std::string& folder,
                                                 std::vector<std::string> targetNames) {
    MethodLogger trace("PluginManager::loadModule");
    std::unique_ptr<PluginModule> module(new PluginModule(name, folder, std::move(targetNames)));
    if (!module->library_.isLoaded()) {
        Logger::logger.printLog(2, "PluginManager::loadModule(%s) - Failed loading module\n", name.c_str());
    } else if (!module->isComplete()) {
        Logger::logger.printLog(
            1, "PluginManager::loadModule(%s) - Not all required functions were implemented in plugin\n",
            name.c_str());
    } else {
        module->loaded_();
        module->setCallbacks_(&engineCallbacks());
        const auto setWorkCheck =
            module->library_.function<decltype(PelPlugin_setWorkCheck)>("PelPlugin_setWorkCheck");
        if (setWorkCheck) setWorkCheck(Port::WorkLimit::mayGoOn);
        trace.setReturnStatus(PELJTAG_SUCCESS);
        return module;
    }
    trace.setReturnStatus(PELJTAG_FAILURE);
    return nullptr;
}

PluginModule::~PluginModule() {
    const MethodLogger trace("PluginManager::unloadModule");
    if (!library_.isLoaded()) {
        Logger::logger.printLog(3, "PluginManager::unloadModule() - Nothing to unload\n");
        return;
    }
    if (unloaded_) unloaded_();
    library_ = {};
    Logger::logger.printLog(3, "PluginManager::unloadModule() - Successfully unloaded plugin: %s\n",
                            libraryPath_.c_str());
}

PluginObject PluginModule::create() const { return {create_(), {this}}; }

bool PluginModule::hasValidVersion(const std::string& targetName) const {
    MethodLogger trace("PluginManager::validPelPluginVersion");
    if (!getVersion_) {
        Logger::logger.printLog(
            1,
            "PluginManager::validPelPluginVersion(%s) - No PelPlugin_getPelPluginVersion function found.\n",
            targetName.c_str());
        return trace.setReturn(false);
    }
    const std::uint32_t version = getVersion_();
    Logger::logger.printLog(
        2,
        "PluginManager::validPelPluginVersion(%s) - PelPlugin_getPelPluginVersion returned "
        "%#010x.  Compared against %#010x\n",
        targetName.c_str(), version, kPelPluginVersion);
    return trace.setReturn(version == kPelPluginVersion);
}

}  // namespace PelRT
