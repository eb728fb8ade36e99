#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "engine/jtag/detail/plugins/PluginModule.h"

namespace PelRT {

// The plug-in libraries of the process and the target types that they offer.
//
// They lie in the folder "plugins" of DOR_PEL_PLUGIN_PATH, else of the folder of the engine's libraries:
//     plugins/<company>/<P>/P.xml    descriptor
//     plugins/<company>/<P>/P.so     library
// Any thread may use the manager. All plug-in objects must be gone before it.
class PluginManager {
public:
    // Loads all plug-ins that it finds. Throws Pel_Exception when there is no folder to look in.
    PluginManager();

    // Loads what has been added since; what is loaded stays. Fails when there is nothing new.
    std::uint32_t refreshTargetList();

    // Target types in the order of loading. Of two plug-ins that offer the same type the later one serves it.
    std::uint32_t getTargetCount() const;
    // Size of the descriptor file and a terminator; 0 when there is none.
    std::uint32_t getXMLSizeByIndex(std::uint32_t index) const;
    // Reads as much of the descriptor as fits into `xml`, if given, and terminates it.
    std::uint32_t getTargetByIndex(std::uint32_t index, char* xml, std::uint32_t xmlLength,
                                   std::string& targetName, std::string& pluginName) const;

    PluginObject createPluginInstance(const std::string& targetName) const;

private:
    struct Target {
        std::string name;
        const PluginModule* module;
    };

    std::uint32_t addAllPlugins();
    void scanCompany(const std::string& folder);
    void scanPlugin(const std::string& name, const std::string& folder);
    const PluginModule* moduleOf(const std::string& targetName) const;
    // The target with the module that serves it; without one when the index is too high.
    Target targetAt(std::uint32_t index) const;

    std::string root_;
    std::mutex scan_;           // held while libraries are loaded
    mutable std::mutex table_;  // guards what follows; never held while a plug-in runs
    std::vector<std::unique_ptr<PluginModule>> modules_;
    std::vector<Target> targets_;
};

// A share in the one plug-in manager of the process. It is created with the first share, which fails as its
// constructor does, and goes with the last one.
class SharedPlugins {
public:
    SharedPlugins();
    ~SharedPlugins();
    SharedPlugins(const SharedPlugins&) = delete;
    SharedPlugins& operator=(const SharedPlugins&) = delete;

    PluginManager& operator*() const { return *manager_; }

    // Whether the manager and its libraries stay when the last share goes.
    static void keepLoaded(bool keep);

private:
    PluginManager* manager_;
};

}  // namespace PelRT
