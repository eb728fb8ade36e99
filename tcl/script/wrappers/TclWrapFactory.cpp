#include "tcl/script/wrappers/TclWrapFactory.h"

#include <algorithm>
#include <list>
#include <map>

#include "foundation/portability/components/PortDynamicLib.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/Port_PathList.h"

namespace Script {
namespace {

// Empty when there is none.
std::string findLibrary(const String& name) {
    for (const std::string& file :
         {Port::FilePath(name).text(), Port::FilePath(name).text() + PortDynamicLib::GetFileType()}) {
        if (file.find('/') != file.npos && Port::File::isfile(file)) return file;
        for (const String& installation : Port::DorvelPath::GetInstance()) {
            const std::string path =
                std::string(installation) + "/bin/" + Port_Env::GetPlatformPath() + '/' + file;
            if (Port::File::isfile(path)) return path;
        }
    }
    return {};
}

class TclWrapFactoryImp final : public ITclWrapFactoryAPI {
public:
    IInterface* query(const Port::DUID& id) override {
        return id == IInterface::InterfaceId || id == ITclWrapFactoryAPI::InterfaceId ? this : nullptr;
    }

    IInterface* CreateInstance(const Port::DUID& classId, IInterface* target, Tcl_Interp* interp) override {
        const auto found = factories_.find(classId);
        return found == factories_.end() ? nullptr : found->second->CreateInstance(classId, target, interp);
    }

    void RegisterFactory(const Port::DUID& classId, CitI::ITclWrapFactory* factory) override {
        if (factory) factories_[classId] = factory;
    }

    void UnRegisterFactory(CitI::ITclWrapFactory* factory) override {
        const auto found = std::ranges::find_if(
            factories_, [factory](const auto& entry) { return entry.second == factory; });
        if (found != factories_.end()) factories_.erase(found);
    }

    bool LoadLibraryFactory(const String& name) override {
        const std::string path = findLibrary(name);
        if (!path.empty()) libraries_.emplace_back().load(path.c_str(), "InstFactoryEntry");
        return !path.empty();
    }

private:
    std::map<Port::DUID, CitI::ITclWrapFactory*> factories_;
    std::list<PortDynamicLib> libraries_;
};

}  // namespace

// Never destroyed: Tcl may hold wrappers until the process ends.
ITclWrapFactoryAPI* const TclWrapFactory::m_factory_imp = new TclWrapFactoryImp;

}  // namespace Script
