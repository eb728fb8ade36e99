#include "cable/support/host/ParallelPortLookup.h"

#include <cerrno>
#include <cstring>

#include "cable/support/host/CPortResources.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portstd/Port_Printf.h"
#include "foundation/portstd/Port_Scanf.h"

namespace DorCommNS {
namespace {

constexpr int kPortsWithOwnVariables = 4;

struct AddressKind {
    const char* inVariable;
    const char* inMessage;
    std::int32_t ParallelAddresses::*address;
};
constexpr AddressKind kBase{"BASE", "Base", &ParallelAddresses::base};
constexpr AddressKind kEcp{"ECP", "Ecp", &ParallelAddresses::ecp};

// `port` is "LPT" for all ports, or the name of one.
void takeFromVariable(const std::string& port, const AddressKind& kind, ParallelAddresses& addresses) {
    const std::string variable = Port::formatted("DOR_TAMBOR_ENV_%s_%s_ADDRESS", port, kind.inVariable);
    const char* const text = Port_Env::GetTrustedEnv(variable.c_str());
    if (!text) return;
    std::uint32_t address = 0;
    if (Port::sscanf(text, "%04X", &address) != 1 || address == 0 || address > UINT16_MAX) {
        PORT_MESSAGE("Pel").issueWarning("%s is ignored: \"%s\" is no address of four hexadecimal digits.\n",
                                         variable, text);
        return;
    }
    addresses.*kind.address = static_cast<std::int32_t>(address);
    addresses.areNamedByUser = true;
    PORT_MESSAGE("Pel").issueStatus(" %s%s Address set from env variable = %X.\n",
                                    port == "LPT" ? "" : port + " ", kind.inMessage, address);
}

void takeFromVariables(const AddressKind& kind, ParallelAddresses& addresses) {
    takeFromVariable("LPT", kind, addresses);
    if (addresses.portNumber < kPortsWithOwnVariables) {
        takeFromVariable("LPT" + std::to_string(addresses.portNumber + 1), kind, addresses);
    }
}

std::optional<std::uint16_t> ifPresent(std::int32_t address) {
    if (address == PortResource::kNoAddress) return std::nullopt;
    return static_cast<std::uint16_t>(address);
}

}  // namespace

std::optional<ParallelAddresses> lookUpPort(const char* portName, int portNumber) {
    const std::string name = Port::formatted("%s%d", portName, std::int64_t{portNumber} + 1);
    CPortResources ports;  // not Instance(), which a thread can't use any more while the process ends
    const PortResource* const port = ports.getPortResource(name.c_str());
    if (!port) return std::nullopt;
    ParallelAddresses addresses{portNumber, port->getBaseStartAddress(), port->getEcpStartAddress()};
    takeFromVariables(kBase, addresses);
    PORT_MESSAGE("Pel").issueStatus(" LPT base address = %04Xh.\n", addresses.base);
    takeFromVariables(kEcp, addresses);
    return addresses;
}

platform::ParallelPort openPort(const ParallelAddresses& addresses, bool exclusive) {
    using platform::ParallelPort;
    const auto base = addresses.areNamedByUser ? ifPresent(addresses.base) : std::nullopt;
    ParallelPort port = base ? ParallelPort::atAddresses(*base, ifPresent(addresses.ecp), exclusive)
                             : ParallelPort::throughDriver(addresses.portNumber, exclusive);
    if (port.isOpen() || port.error() == EBUSY) return port;
    PORT_MESSAGE("Pel").issueError("Cannot open %s: %s. %s\n", port.device(), std::strerror(port.error()),
                                   base ? "A port whose address is set takes the rights of the superuser."
                                        : "It takes the kernel module ppdev and a user of the group lp.");
    return port;
}

}  // namespace DorCommNS
