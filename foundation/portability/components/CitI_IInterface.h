#pragma once

#include <concepts>

#include "foundation/portability/components/Port_DUID.h"
#include "platform/Export.h"

// The component model. A component is an object that answers for one or more interfaces, each known by
// its id, and that lives as long as somebody holds a reference to it. Components come from
// CitP::Factory::CreateInstanceRef and are best held in a CommonI::RefCountPtr.
namespace CitI {

// What every interface begins with. An interface states its own id as `InterfaceId`.
class DORVEL_API IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{C569A982-87C5-4D45-8A2C-17B796723BDC}"};

    // The component's interface of that id, or null when it has none. No reference is added. The answer may
    // be cast with static_cast to the interface that `id` names; `query<Interface>()` does that.
    virtual IInterface* query(const Port::DUID& id) = 0;
    virtual ~IInterface() = default;

    template <class Interface>
    Interface* query() {
        static_assert(
            std::same_as<Interface, IInterface> || Interface::InterfaceId != IInterface::InterfaceId,
            "the interface needs an id of its own");
        return static_cast<Interface*>(query(Interface::InterfaceId));
    }
};

// Makes the components of one class.
class DORVEL_API IFactory : public IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{CE41BD14-86B2-417F-A704-35C0E5294564}"};

    // Makes a component with one reference, which the caller gives back. The answer is null for the id of
    // another class.
    virtual IInterface* CreateInstance(const Port::DUID& classId) = 0;
};

}  // namespace CitI
