#pragma once

#include <list>
#include <string>
#include <string_view>
#include <vector>

#include "cable/support/host/PortResource.h"
#include "platform/Export.h"

namespace DorCommNS {

// The parallel and serial ports of this machine, as they were when the object was made. The kernel's parport0
// is "LPT1", its ttyS0 "COM1". Names are compared without case.
class DORVEL_API CPortResources {
public:
    // `root` is where the kernel's "proc" and "sys" are.
    explicit CPortResources(const std::string& root = "");

    // One object for the whole process. After removeInstance() the next call looks at the machine again.
    static CPortResources* Instance();
    static void removeInstance();

    // The port of this name, which stays this object's; null when there is none.
    PortResource* getPortResource(const char* portName);
    // Appends the ports of a kind, "LPT", "COM", "USB" or "USB2"; false for any other. They go back to
    // deletePortResources(), which empties the list.
    bool getPortResources(const char* kind, std::list<PortResource*>& ports) const;
    static void deletePortResources(std::list<PortResource*>& ports);

    // "LPT1" of "Parallel port parport0 (LPT1)"; empty when the name tells neither of LPT nor of COM.
    static std::string extractPortName(std::string_view displayName);

private:
    std::vector<PortResource> ports_;
};

}  // namespace DorCommNS
