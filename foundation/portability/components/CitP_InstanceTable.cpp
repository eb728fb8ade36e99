/*
 * Passes each call on to one process-wide table of shared components, which InstanceTableInit
 * objects keep for as long as they live.
 */
#include "foundation/portability/components/CitP_InstanceTable.h"

#include "foundation/portability/detail/ComponentTable.h"

namespace CitP {
namespace {

// Never destroyed: other threads may still ask while the process ends.
ComponentTable<CitI::IInterface>& table() {
    static auto& table = *new ComponentTable<CitI::IInterface>;
    return table;
}

}  // namespace

// The reference from find ends with this statement, so the pointer returned rests on the table's
// own reference.
CitI::IInterface* InstanceTable::GetInstance(const Port::DUID& id) { return table().find(id).get(); }

CommonI::RefCountPtr<CitI::IInterface> InstanceTable::GetInstanceRef(const Port::DUID& id) {
    return table().find(id);
}

void InstanceTable::RegisterInstance(const Port::DUID& id, CitI::IInterface* instance) {
    table().set(id, instance);
}

InstanceTableInit::InstanceTableInit() { table().keep(); }
InstanceTableInit::~InstanceTableInit() { table().letGo(); }

}  // namespace CitP
