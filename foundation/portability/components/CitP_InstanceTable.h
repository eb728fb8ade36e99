#pragma once

#include "foundation/portability/components/CommonI_IRefCount.h"
#include "platform/Export.h"

namespace CitP {

// The components that the parts of a process share, each under an id. It exists while any
// InstanceTableInit does; without it nothing is found or kept. For use from any thread.
class DORVEL_API InstanceTable {
public:
    // The component under the id, or null. It is sure to live only while it stays registered; GetInstanceRef
    // holds a reference to it.
    static CitI::IInterface* GetInstance(const Port::DUID& id);
    static CommonI::RefCountPtr<CitI::IInterface> GetInstanceRef(const Port::DUID& id);

    // Puts the component under the id in place of an earlier one, and holds a reference to it; null only
    // removes the earlier one.
    static void RegisterInstance(const Port::DUID& id, CitI::IInterface* instance);
};

// The instance table exists as long as an object of this type does; see Port_StartUp.h.
class DORVEL_API InstanceTableInit {
public:
    InstanceTableInit();
    InstanceTableInit(const InstanceTableInit&) = delete;
    ~InstanceTableInit();
};

}  // namespace CitP
