/*
 * Creates components through a process-wide table from class ids to factories. LoadLibraryFactory
 * loads a library, whose InstFactoryEntry calls RegisterFactory, and CreateInstanceRef then finds
 * the factory by its id. FactoryInit objects keep the table, and the last of them to go also
 * forgets the loaded libraries.
 */
#include "foundation/portability/components/CitP_Factory.h"

#include "foundation/portability/detail/ComponentLibrary.h"
#include "foundation/portability/detail/ComponentTable.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/messages/Port_MsgManData.h"

namespace CitP {
namespace {

// Never destroyed: other threads may still ask while the process ends.
ComponentTable<CitI::IFactory>& table() {
    static auto& table = *new ComponentTable<CitI::IFactory>;
    return table;
}

}  // namespace

bool Factory::Exists() { return table().isKept(); }

bool Factory::LoadLibraryFactory(const Port::StringBase<char>& name, Need need) {
    const LibraryLoad library = loadComponentLibrary(name.c_str(), LibrarySearch::InstallationFirst);
    if (Port_Env::GetEnv("DOR_LOAD_MESSAGES")) {
        PORT_MESSAGE("Portability")
            .issueStatus("Component library <%s>: %s\n", name,
                         library.loaded ? library.path : library.failure);
    }
    const bool isAbsent = library.path.empty();
    if (!library.loaded && (need == Required || !isAbsent)) {
        PORT_MESSAGE("Portability")
            .issueWarning("Component library <%s> can't be used: %s.\n",
                          isAbsent ? name.c_str() : library.path, library.failure);
    }
    return library.loaded;
}

CommonI::RefCountPtr<CitI::IInterface> Factory::CreateInstanceRef(const Port::DUID& classId) {
    // find gives a counted reference, so the factory lives through the call even if another thread
    // registers a different one meanwhile.
    const auto factory = table().find(classId);
    // CreateInstance hands over a reference, which Adopt takes without adding one; counting it
    // again would keep the component from ever being deleted.
    return CommonI::RefCountPtr<CitI::IInterface>::Adopt(factory ? factory->CreateInstance(classId)
                                                                 : nullptr);
}

void Factory::RegisterFactory(const Port::DUID& classId, CitI::IFactory* factory) {
    table().set(classId, factory);
}

FactoryInit::FactoryInit() { table().keep(); }
FactoryInit::~FactoryInit() {
    table().letGo();
    // Asked after letGo: of two FactoryInit objects, the first to go leaves the table kept.
    if (!table().isKept()) forgetComponentLibraries();
}

}  // namespace CitP
