#pragma once

#include "foundation/portability/components/CommonI_IRefCount.h"
#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

namespace CitP {

// Creates components by the id of their class. Their libraries are loaded by name and bring their
// factories along; they stay loaded until the process ends. It exists while any FactoryInit does.
// For use from any thread.
class DORVEL_API Factory {
public:
    static bool Exists();

    // Loads a component library, "libRunMetrics", and lets it register its factories; once, however
    // often it is asked for. A name is looked up in lib/linux64 of the installation's folders, beside this
    // library and then in the system's own way; a path is taken as it is.
    // False when it can't be used, and a warning says why; but nothing when there is no such library and it
    // is Optional. With DOR_LOAD_MESSAGES set in the environment every attempt is told.
    enum Need { Required, Optional };
    static bool LoadLibraryFactory(const Port::StringBase<char>& name, Need need = Required);

    // A new component, or the shared one of a class that has only one. Empty when no library has
    // registered a factory for the class.
    static CommonI::RefCountPtr<CitI::IInterface> CreateInstanceRef(const Port::DUID& classId);

    // Holds the factory, in place of an earlier one for that class.
    static void RegisterFactory(const Port::DUID& classId, CitI::IFactory* factory);
};

// Keeps the component factory; see Port_StartUp.h.
class DORVEL_API FactoryInit {
public:
    FactoryInit();
    FactoryInit(const FactoryInit&) = delete;
    ~FactoryInit();
};

}  // namespace CitP
