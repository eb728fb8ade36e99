#pragma once

#include <cstdint>
#include <optional>

#include "cable/support/host/PortResource.h"
#include "platform/Export.h"
#include "platform/ports/ParallelPort.h"

namespace DorCommNS {

// Where a parallel port's registers are.
struct ParallelAddresses {
    int portNumber = 0;
    std::int32_t base = PortResource::kNoAddress;
    std::int32_t ecp = PortResource::kNoAddress;
    // A user who names an address wants the port driven past the kernel's driver.
    bool areNamedByUser = false;
};

// The addresses of the host's port "LPT" 0, 1 and so on, or those that the variables
// DOR_TAMBOR_ENV_LPT[n]_BASE_ADDRESS and DOR_TAMBOR_ENV_LPT[n]_ECP_ADDRESS put in their place, as status
// messages tell. Nothing when the host has no such port.
DORVEL_API std::optional<ParallelAddresses> lookUpPort(const char* portName, int portNumber);

// Opens the port, with `exclusive` only if no other program has it. When the answer isn't open, a message has
// said what to do, unless its error() is EBUSY: that another program has the port is for the caller to tell.
DORVEL_API platform::ParallelPort openPort(const ParallelAddresses& addresses, bool exclusive);

}  // namespace DorCommNS
