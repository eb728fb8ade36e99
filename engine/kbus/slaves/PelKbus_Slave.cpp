/*
 * Gives slave objects their common base: finding them in Pel_CoreList, refusing parameters by
 * default, and walking the chain they form. A slave stores just the distance to its successor, so
 * neighbours are looked up afresh on each call and no pointers to them are kept.
 */
#include "engine/kbus/slaves/PelKbus_Slave.h"

#include <stdexcept>

#include "engine/core/Pel_CoreList.h"
#include "engine/kbus/detail/CsvFile.h"

namespace PelRT {
namespace {

constexpr char kNoParameters[] = "Parameter handling is not implemented for this PelKbus Slave type";

PEL_CORE_REF coreRefOf(const PEL_SLAVE_REF& ref) { return {ref.deviceIndex, ref.busHandle, ref.slaveIndex}; }

}  // namespace

PelKbus_Slave* PelKbus_Slave::find(std::uint32_t session, const PEL_SLAVE_REF& ref) {
    // The cast also gives null for a core that is no PelKbus_Slave.
    return dynamic_cast<PelKbus_Slave*>(Pel_CoreList::getSlave(session, ref));
}

PelKbus_Slave::PelKbus_Slave(const SlaveDescription& description)
    : Pel_Core(coreRefOf(description.ref), description.coreInfo, nullptr, 0),
      ownerSession_(description.session),
      stepToNext_(static_cast<std::uint32_t>(leadingInteger(valueOf(description.slaveInfo, "next_slave")))) {}

void PelKbus_Slave::setParameters(const TextMap&) { throw std::logic_error(kNoParameters); }

void PelKbus_Slave::getParameters(TextMap&) { throw std::logic_error(kNoParameters); }

std::vector<std::string> PelKbus_Slave::getParameterChoices(const TextMap&) {
    throw std::logic_error("Parameter handling is not implemented for this PelKbus Slave");
}

PelKbus_Slave* PelKbus_Slave::getNextSlave() const {
    // Without this test a slave at the end would find itself, and a walk along the chain would
    // never finish. A negative step works through unsigned wrapping: index 5 with step -2 leads to
    // 3.
    if (stepToNext_ == 0) return nullptr;
    return find(ownerSession_, {getDeviceIndex(), getBusHandle(), getSlaveIndex() + stepToNext_});
}

PelKbus_Slave* PelKbus_Slave::getPreviousSlave() const {
    PelKbus_Slave* previous = nullptr;
    for (Pel_Core* const core : Pel_CoreList::getSlaves(ownerSession_, getDeviceIndex(), getBusHandle())) {
        auto* const slave = dynamic_cast<PelKbus_Slave*>(core);
        if (slave && slave->getNextSlave() == this) previous = slave;
    }
    return previous;
}

std::string PelKbus_Slave::getParamFromOtherSlave(PelKbus_Slave* other, const std::string& name,
                                                  const std::string& defaultValue) {
    // The entry is both the request and the fallback. As the map isn't empty, the other slave is
    // asked for this one parameter and not for all.
    TextMap params{{name, defaultValue}};
    if (other) other->getParameters(params);
    return params[name];
}

}  // namespace PelRT
