#pragma once

#include "platform/Export.h"

namespace DorCommNS {

class JtpPeripheral;
class JtpPort;

// Makes ports and peripherals by name, from the libraries that pel_jtpapi.acd names for them; a library is
// loaded when it is first asked for. What is made belongs to the caller.
class DORVEL_API JtpAPI {
public:
    enum ARBITER_TYPE { NO_ARBITER = 1, PROCESS_ARBITER = 2 };

    // "JtpPortUsb", "JtpPortVcommUsb" or "JtpPortLpt". Null for a name that isn't known, and with an error
    // message when the installation or the port's library is missing.
    static JtpPort* CreatePort(const char* name);

    // Makes a "JtpPeripheral" with a new port, whose name is one for CreatePort(), or without a port when
    // that can't be made. Null, with a message, when there is no such peripheral. The last two arguments have
    // no effect.
    static JtpPeripheral* CreatePeripheral(const char* peripheralName, const char* portName,
                                           ARBITER_TYPE arbiterType = NO_ARBITER, bool = false, bool = true);
};

}  // namespace DorCommNS
