#pragma once

#include "foundation/portability/components/CommonI_IRefCount.h"
#include "platform/Export.h"

namespace CitP {

// The components that the parts of a process share, each under an id. It exists while any
// InstanceTableInit does; without it nothing is found or kept. For use from any thread.
class DORVEL_API InstanceTable {
public:
    // The component under the id, or null. It is sure to live on only while it stays registered;
    // GetInstanceRef holds it.
    static CitI::IInterface* GetInstance(const Port::DUID& id);
    static CommonI::RefCountPtr<CitI::IInterface> GetInstanceRef(const Port::DUID& id);

    // Holds the component under the id in place of an earlier one; null only removes that.
    static void RegisterInstance(const Port::DUID& id, CitI::IInterface* instance);
};

// Keeps the instance table; see Port_StartUp.h.
class DORVEL_API InstanceTableInit {
public:
    InstanceTableInit();
    InstanceTableInit(const InstanceTableInit&) = delete;
    ~InstanceTableInit();
};

}  // namespace CitP
