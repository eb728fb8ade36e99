#pragma once

#include <mutex>

#include "foundation/portability/components/CitP_Factory.h"
#include "foundation/portability/components/CitP_InstanceTable.h"
#include "foundation/portability/components/CommonI_TRefCountHelper.h"

namespace CitP {

// The factory of one component class, which states its id as `ClassId`. With `Single` = 1 all
// callers share one component. A component library registers its classes in its only export:
//
//     extern "C" DORVEL_API std::uint64_t InstFactoryEntry() {
//         CitP::TFactory<Clock>::Register();
//         return 1;
//     }
template <class Class, int Single = 0>
class TFactory final : public CommonI::TComponent<CitI::IFactory> {
public:
    static void Register() {
        const auto factory = CommonI::RefCountPtr<CitI::IFactory>::Adopt(new TFactory);
        Factory::RegisterFactory(Class::ClassId, factory.get());
    }

    CitI::IInterface* CreateInstance(const Port::DUID& classId) override {
        if (classId != Class::ClassId) return nullptr;
        if constexpr (Single == 0) return create();
        const std::lock_guard guard(creation_);
        if (CitI::IInterface* shared = InstanceTable::GetInstanceRef(classId).Detach()) return shared;
        CitI::IInterface* first = create();
        InstanceTable::RegisterInstance(classId, first);
        return first;
    }

private:
    static CitI::IInterface* create() { return (new Class)->query(CitI::IInterface::InterfaceId); }

    std::mutex creation_;
};

}  // namespace CitP
