#include "engine/jtag/detail/plugins/PluginManager.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <limits>

#include "engine/jtag/detail/plugins/PluginDescriptor.h"
#include "engine/util/Logger.h"
#include "engine/util/Pel_Util.h"

namespace PelRT {
namespace {

std::string pluginRoot() {
    const char* const folder = std::getenv("DOR_PEL_PLUGIN_PATH");
    if (folder && *folder) {
        Logger::logger.printLog(
            3, "PluginManager::init() - Using DOR_PEL_PLUGIN_PATH to override plug-in path: %s\n", folder);
        return std::string(folder) + "/plugins";
    }
    return Pel_Util::getEngineLibDirPath("libPelJtag") + "/plugins";
}

// Calls `visit` with name and path of each folder in `folder`, by ascending name; names with a '.' in front
// don't count.
template <class Visit>
void forEachFolderIn(const std::string& folder, const char* kind, Visit visit) {
    const std::vector<std::string> names = Pel_Util::getDirectoryFileList(folder, false);
    Logger::logger.printLog(3, "PluginManager::addAllPlugins() - Searching for %s Directories in: %s\n", kind,
                            folder.c_str());
    for (const std::string& name : names) {
        const std::string path = folder + '/' + name;
        const bool isFolder = Pel_Util::isDirectory(path);
        Logger::logger.printLog(3, "PluginManager::addAllPlugins() - Found %s, isDir? %s\n", path.c_str(),
                                isFolder ? "Yes" : "No");
        if (isFolder) visit(name, path);
    }
}

struct Shared {
    std::mutex mutex;  // held while plug-ins are loaded and unloaded, so that the two never meet
    std::unique_ptr<PluginManager> manager;
    std::size_t shares = 0;
    bool keepLoaded = false;
};

// Never destroyed: at the end of the process plug-ins may still be in use.
Shared& shared() {
    static Shared& instance = *new Shared;
    return instance;
}

}  // namespace

SharedPlugins::SharedPlugins() {
    Shared& all = shared();
    const std::lock_guard lock(all.mutex);
    if (!all.manager) all.manager = std::make_unique<PluginManager>();
    manager_ = all.manager.get();
    ++all.shares;
}

SharedPlugins::~SharedPlugins() {
    Shared& all = shared();
    const std::lock_guard lock(all.mutex);
    if (--all.shares == 0 && !all.keepLoaded) all.manager.reset();
}

void SharedPlugins::keepLoaded(bool keep) {
    Shared& all = shared();
    const std::lock_guard lock(all.mutex);
    all.keepLoaded = keep;
}

PluginManager::PluginManager() {
    MethodLogger trace("PluginManager::init");
    root_ = pluginRoot();
    trace.setReturnStatus(addAllPlugins());
}

std::uint32_t PluginManager::refreshTargetList() {
    MethodLogger trace("PluginManager::refreshTargetList");
    return trace.setReturnStatus(addAllPlugins());
}

std::uint32_t PluginManager::addAllPlugins() {
    MethodLogger trace("PluginManager::addAllPlugins");
    const std::lock_guard scanning(scan_);
    const std::size_t before = modules_.size();
    forEachFolderIn(root_, "Company",
                    [this](const std::string&, const std::string& path) { scanCompany(path); });
    return trace.setReturnStatus(modules_.size() > before ? PELJTAG_SUCCESS : PELJTAG_FAILURE);
}

void PluginManager::scanCompany(const std::string& folder) {
    forEachFolderIn(folder, "Plug-in",
                    [this](const std::string& name, const std::string& path) { scanPlugin(name, path); });
}

void PluginManager::scanPlugin(const std::string& name, const std::string& folder) {
    const std::string descriptor = descriptorPathOf(name, folder);
    if (std::any_of(modules_.begin(), modules_.end(),
                    [&](const auto& module) { return module->descriptorPath() == descriptor; })) {
        Logger::logger.printLog(3, "PluginManager::addAllPlugins() - %s is already loaded!\n", name.c_str());
        return;
    }
    std::vector<std::string> targetNames = getPluginXMLInfo(descriptor);
    if (targetNames.empty()) return;
    Logger::logger.printLog(3, "PluginManager::addAllPlugins() - Valid Plugin xml found: %s\n",
                            descriptor.c_str());
    std::unique_ptr<PluginModule> module = PluginModule::load(name, folder, std::move(targetNames));
    if (!module) return;
    Logger::logger.printLog(3, "PluginManager::addAllPlugins() - Loaded %s successfully.\n",
                            module->libraryPath().c_str());

    const std::lock_guard lock(table_);
    for (const std::string& targetName : module->targetNames())
        targets_.push_back({targetName, module.get()});
    modules_.push_back(std::move(module));
}

const PluginModule* PluginManager::moduleOf(const std::string& targetName) const {
    const auto last = std::find_if(targets_.rbegin(), targets_.rend(),
                                   [&](const Target& target) { return target.name == targetName; });
    return last == targets_.rend() ? nullptr : last->module;
}

PluginManager::Target PluginManager::targetAt(std::uint32_t index) const {
    const std::lock_guard lock(table_);
    if (index >= targets_.size()) return {};
    const std::string& name = targets_[index].name;
    return {name, moduleOf(name)};
}

std::uint32_t PluginManager::getTargetCount() const {
    MethodLogger trace("PluginManager::getTargetCount");
    const std::lock_guard lock(table_);
    return trace.setReturn(static_cast<std::uint32_t>(targets_.size()));
}

std::uint32_t PluginManager::getXMLSizeByIndex(std::uint32_t index) const {
    MethodLogger trace("PluginManager::getXMLSizeByIndex");
    const Target target = targetAt(index);
    if (!target.module) {
        Logger::logger.printLog(1, "PluginManager::getXMLSizeByIndex() - Invalid argument\n");
        return trace.setReturn(0u);
    }
    std::error_code error;
    const auto size = std::filesystem::file_size(target.module->descriptorPath(), error);
    const bool isUsable = !error && size > 0 && size < std::numeric_limits<std::uint32_t>::max();
    return trace.setReturn(isUsable ? static_cast<std::uint32_t>(size + 1) : 0u);
}

std::uint32_t PluginManager::getTargetByIndex(std::uint32_t index, char* xml, std::uint32_t xmlLength,
                                              std::string& targetName, std::string& pluginName) const {
    MethodLogger trace("PluginManager::getTargetByIndex");
    const Target target = targetAt(index);
    if (!target.module) {
        Logger::logger.printLog(1, "PluginManager::getTargetByIndex() - Invalid argument\n");
        return trace.setReturnStatus(PELJTAG_FAILURE);
    }
    if (!xml || xmlLength == 0) {
        Logger::logger.printLog(
            2, "PluginManager::getTargetByIndex() - xmlbuf and xmlBufLen are Null, will not read XML\n");
    } else if (std::ifstream file(target.module->descriptorPath()); file.is_open()) {
        std::fill_n(xml, xmlLength, '\0');
        file.read(xml, xmlLength - 1);
        Logger::logger.printLog(2, "PluginManager::getTargetByIndex() - readCount=%u\n",
                                file && xmlLength > 1 ? 1u : 0u);
    }
    targetName = target.name;
    pluginName = target.module->name();
    return trace.setReturnStatus(PELJTAG_SUCCESS);
}

PluginObject PluginManager::createPluginInstance(const std::string& targetName) const {
    const MethodLogger trace("PluginManager::createPluginInstance");
    const PluginModule* module = nullptr;
    {
        const std::lock_guard lock(table_);
        module = moduleOf(targetName);
    }
    if (!module) {
        Logger::logger.printLog(1, "PluginManager::createPluginInstance(%s) - No key for this type\n",
                                targetName.c_str());
        return {};
    }
    return module->create();
}

}  // namespace PelRT
