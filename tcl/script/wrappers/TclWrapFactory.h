#pragma once

#include "foundation/portability/components/CitI_IInterface.h"
#include "tcl/script/values/TclObject.h"

// A wrapper is a component that makes another one usable from Tcl. Libraries of wrappers register a factory
// for each class.
namespace CitI {

class DORVEL_API ITclWrapFactory : public IInterface {
public:
    // Makes the wrapper for `target`.
    virtual IInterface* CreateInstance(const Port::DUID& classId, IInterface* target, Tcl_Interp* interp) = 0;
};

}  // namespace CitI

// The interface that every wrapper has.
class DORVEL_API IScriptHandle : public CitI::IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{FA2DAA9C-8C50-4252-BD75-C29CAC5BD9E8}"};

    // Makes the wrapped component the interpreter's result.
    virtual void SetResult(Tcl_Interp* interp) = 0;
};

namespace Script {

// The factories of the process, for one thread at a time. They stay their libraries' own.
class DORVEL_API ITclWrapFactoryAPI : public CitI::IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{e3a63a3d-391e-4eee-a1a9-d848b33d126f}"};

    // Makes the wrapper for `target` with the factory of its class; null when the class has none.
    virtual CitI::IInterface* CreateInstance(const Port::DUID& classId, CitI::IInterface* target,
                                             Tcl_Interp* interp) = 0;
    // Makes this the factory of the class in place of an earlier one; null changes nothing.
    virtual void RegisterFactory(const Port::DUID& classId, CitI::ITclWrapFactory* factory) = 0;
    // Removes the factory from one class. One that is registered for several has to be removed as often.
    virtual void UnRegisterFactory(CitI::ITclWrapFactory* factory) = 0;
    // Loads a library for good and runs its InstFactoryEntry; false when there is no such file. A name
    // without a folder is looked for in bin/linux64 of the installation, and nowhere else. ".so" may be left
    // out.
    virtual bool LoadLibraryFactory(const String& name) = 0;
};

// The factories of the process as static functions, which ITclWrapFactoryAPI describes.
class DORVEL_API TclWrapFactory {
public:
    static CitI::IInterface* CreateInstance(const Port::DUID& classId, CitI::IInterface* target,
                                            Tcl_Interp* interp) {
        return m_factory_imp->CreateInstance(classId, target, interp);
    }
    static void RegisterFactory(const Port::DUID& classId, CitI::ITclWrapFactory* factory) {
        m_factory_imp->RegisterFactory(classId, factory);
    }
    static void UnRegisterFactory(CitI::ITclWrapFactory* factory) {
        m_factory_imp->UnRegisterFactory(factory);
    }
    static bool LoadLibraryFactory(const String& name) { return m_factory_imp->LoadLibraryFactory(name); }

    static ITclWrapFactoryAPI* const m_factory_imp;
};

}  // namespace Script
