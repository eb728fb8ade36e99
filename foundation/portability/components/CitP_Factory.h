#pragma once

#include "foundation/portability/components/CommonI_IRefCount.h"
#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

namespace CitP {

// Creates components by the id of their class. Their libraries are loaded by name and bring their
// factories along; they stay loaded until the process ends. The factory exists while any FactoryInit does.
// For use from any thread.
class DORVEL_API Factory {
public:
    static bool Exists();

    // Loads a component library, such as "libRunMetrics", and lets it register its factories; once, however
    // often it is asked for. A name is looked up in lib/linux64 of the installation's folders, beside this
    // library and then in the system's own way; a path is taken as it is.
    // The answer is false when the library can't be used. A warning says why, but for an Optional library
    // that doesn't exist. While DOR_LOAD_MESSAGES is set in the environment, a message tells of every
    // attempt.
    enum Need { Required, Optional };
    static bool LoadLibraryFactory(const Port::StringBase<char>& name, Need need = Required);

    // A new component, or the shared one of a class that has only one. The answer is empty when no library
    // has registered a factory for the class.
    static CommonI::RefCountPtr<CitI::IInterface> CreateInstanceRef(const Port::DUID& classId);

    // Makes this the factory of the class in place of an earlier one, and holds a reference to it.
    static void RegisterFactory(const Port::DUID& classId, CitI::IFactory* factory);
};

// The component factory exists as long as an object of this type does; see Port_StartUp.h.
class DORVEL_API FactoryInit {
public:
    FactoryInit();
    FactoryInit(const FactoryInit&) = delete;
    ~FactoryInit();
};

}  // namespace CitP
