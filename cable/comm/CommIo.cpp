#include "cable/comm/CommIo.h"

namespace DorCommNS {

CommIo::~CommIo() = default;

bool CommIo::describe(CableInfo& info) const {
    info.setPortName(portName_.c_str());
    info.setPortNumber(portNumber_);
    info.setPortSpeed(speed_);
    info.setCableName(cableName_.c_str());
    info.setESN(serialNumber_.c_str());
    info.setAlias(alias_.c_str());
    info.setServerName(serverName_.c_str());
    return true;
}

}  // namespace DorCommNS
