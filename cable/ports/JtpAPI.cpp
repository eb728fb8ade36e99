/*
 * Makes ports and peripherals by calling factory functions that are looked up by name, and joins a
 * new peripheral to its port.
 */
#include "cable/ports/JtpAPI.h"

#include <memory>

#include "cable/ports/JtpPeripheral.h"
#include "cable/support/CableData.h"
#include "cable/support/Messages.h"

namespace DorCommNS {
namespace {

template <class Factory>
Factory* factoryOf(const char* name) {
    // The cast is unchecked: Factory must match the real signature of the function found.
    return reinterpret_cast<Factory*>(cableEntryPoint(std::string("CREATE_") + orEmpty(name)));
}

}  // namespace

JtpPort* JtpAPI::CreatePort(const char* name) {
    if (!requireInstallation()) return nullptr;
    const auto create = factoryOf<JtpPort*()>(name);
    return create ? create() : nullptr;
}

JtpPeripheral* JtpAPI::CreatePeripheral(const char* peripheralName, const char* portName,
                                        ARBITER_TYPE arbiterType, bool, bool) {
    if (!requireInstallation()) return nullptr;
    const auto create = factoryOf<JtpPeripheral*(int)>(peripheralName);
    if (!create) {
        CABLE_MESSAGE.issueStatus(
            "Error creating cable peripheral. The file pel_jtpapi.acd in the data directory may be missing "
            "or corrupted.\n");
        return nullptr;
    }
    // Held here so that it is freed if making the port throws.
    std::unique_ptr<JtpPeripheral> peripheral(create(arbiterType));
    // Without a peripheral no port is made, as nothing would own it.
    if (JtpPort* const port = peripheral ? CreatePort(portName) : nullptr) {
        peripheral->setJtpPort(port);
        peripheral->setJtpPortType(portName);
    }
    return peripheral.release();
}

}  // namespace DorCommNS
