#include "engine/jtag/Sessions.h"

#include "engine/jtag/IDCode.h"
#include "engine/jtag/detail/session/SessionRegistry.h"

namespace PelRT {

std::uint32_t addSessionMessageListener(SessionMessageListener* listener) {
    return SessionRegistry::instance().addListener(listener);
}

std::uint32_t removeSessionMessageListener(SessionMessageListener* listener) {
    return SessionRegistry::instance().removeListener(listener);
}

std::uint32_t idcodeLookup(std::uint32_t handle, std::uint32_t idcode, std::string& deviceName,
                           std::uint32_t* irLength, std::uint32_t* familyType, std::uint32_t* familySubType,
                           std::string& bypass, bool* isUserEntry) {
    const std::shared_ptr<Session> session = SessionRegistry::instance().find(handle);
    if (!session) return PELJTAG_FAILURE;
    const DeviceRecord* const device = session->devices().find(idcode);
    deviceName = device ? device->name : "";
    if (irLength) *irLength = device ? device->irLength : 0;
    if (familyType) *familyType = device ? device->familyType : 0;
    if (familySubType) *familySubType = device ? device->familySubType : 0;
    if (isUserEntry) *isUserEntry = device && device->isUserEntry;
    if (device) bypass.assign(irLength ? device->irLength : 0, '1');
    return PELJTAG_SUCCESS;
}

std::uint32_t idcodeLookup(std::uint32_t handle, const std::string& idcode, std::string& deviceName,
                           std::uint32_t* irLength, std::uint32_t* familyType, std::uint32_t* familySubType,
                           std::string& bypass, bool* isUserEntry) {
    return idcodeLookup(handle, IDCode(idcode).getIDCode32(), deviceName, irLength, familyType, familySubType,
                        bypass, isUserEntry);
}

}  // namespace PelRT
