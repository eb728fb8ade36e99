#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/api/PelPlugin.h"
#include "platform/process/DynamicLibrary.h"

namespace PelRT {

class PluginModule;

// Gives a plug-in object back to the library that made it, whatever has been loaded since.
struct PluginDeleter {
    const PluginModule* module = nullptr;
    void operator()(PelPluginInterface::PelPlugin* object) const;
};
using PluginObject = std::unique_ptr<PelPluginInterface::PelPlugin, PluginDeleter>;

// One loaded plug-in library. Objects that it made must be gone before it.
class PluginModule {
public:
    // Loads the library `name`.so of a plug-in folder and hands it the engine's callbacks. Null when that
    // isn't a plug-in library; the trace log tells why.
    static std::unique_ptr<PluginModule> load(const std::string& name, const std::string& folder,
                                              std::vector<std::string> targetNames);
    ~PluginModule();

    const std::string& name() const { return name_; }
    const std::string& libraryPath() const { return libraryPath_; }
    const std::string& descriptorPath() const { return descriptorPath_; }
    const std::vector<std::string>& targetNames() const { return targetNames_; }

    // A new target object; null when the library has none to give.
    PluginObject create() const;
    // Whether the library speaks this engine's version of the plug-in interface.
    bool hasValidVersion(const std::string& targetName) const;

private:
    friend struct PluginDeleter;

    PluginModule(const std::string& name, const std::string& folder, std::vector<std::string> targetNames);
    bool isComplete() const { return create_ && destroy_ && loaded_ && unloaded_ && setCallbacks_; }

    std::string name_;
    std::string libraryPath_;
    std::string descriptorPath_;
    std::vector<std::string> targetNames_;
    platform::DynamicLibrary library_;
    decltype(&PelPlugin_create) create_;
    decltype(&PelPlugin_destroy) destroy_;
    decltype(&PelPlugin_loaded) loaded_;
    decltype(&PelPlugin_unloaded) unloaded_;
    decltype(&PelPlugin_setCallbacks) setCallbacks_;
    decltype(&PelPlugin_getPelPluginVersion) getVersion_;
};

std::string descriptorPathOf(const std::string& name, const std::string& folder);

}  // namespace PelRT
