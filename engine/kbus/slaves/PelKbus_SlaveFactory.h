#pragma once

#include <cstdint>
#include <memory>

#include "engine/kbus/slaves/PelKbus_Slave.h"
#include "platform/Export.h"

namespace PelRT {

using SlaveCreateFunction = std::unique_ptr<PelKbus_Slave> (*)(const SlaveDescription&);

class DORVEL_API PelKbus_SlaveFactory {
public:
    PelKbus_SlaveFactory() = delete;

    // Makes the object for a slave that says of itself what `slaveInfo` holds. Its class is that for the
    // slave's type and driver version, and its files are those that the directory file names for them. Fails
    // as the operations of a slave do.
    static std::unique_ptr<PelKbus_Slave> create(std::uint32_t session, const PEL_SLAVE_REF& slave,
                                                 const TextMap& slaveInfo);
};

}  // namespace PelRT
