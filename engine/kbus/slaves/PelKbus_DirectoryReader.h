#pragma once

#include <cstdint>
#include <string>

#include "engine/kbus/TextMap.h"
#include "platform/Export.h"

namespace PelRT {

// The directory file tells which files describe a slave. Its header names at least five columns, in any order
// and case. Among them are slave_type, pel_drv_ver_min and pel_drv_ver_max, which hold numbers as in C.
class DORVEL_API PelKbus_DirectoryReader {
public:
    PelKbus_DirectoryReader() = delete;

    // Puts the fields of the first line for that type and version into `result`, under the names of their
    // columns in lower case. False when there is no such line. Throws Pel_AbortException when the file can't
    // be read or its header is bad; the session has been told.
    static bool getEntry(std::uint32_t session, const std::string& fileName, std::uint32_t slaveType,
                         std::uint32_t driverVersion, TextMap& result);
};

}  // namespace PelRT
