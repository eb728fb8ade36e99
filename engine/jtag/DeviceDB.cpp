#include "engine/jtag/DeviceDB.h"

#include <stdexcept>

#include "engine/util/Logger.h"
#include "engine/util/Pel_Exception.h"
#include "engine/util/Pel_Util.h"

namespace PelRT {
namespace {

// Traces the reading of a list, whose errors become the engine's.
template <class Read>
void reading(const std::string& source, Read read) {
    Logger::logger.printLog(2, "*** Reached DeviceDB::read  filename=%s\n", source.c_str());
    try {
        read();
    } catch (const std::logic_error& error) {
        Logger::logger.printLog(2, "*** EXCEPTION: %s\n", error.what());
        throw Pel_Exception(error.what());
    }
    Logger::logger.printLog(2, "*** Successfully completed DeviceDB::read\n");
}

}  // namespace

DeviceRecord::DeviceRecord(const Pel_OneDeviceData* entry) : entry_(entry) {
    if (!entry) throw Pel_Exception("Invalid DeviceRecord.");
}

void DeviceDB::init() {
    const std::string path = Pel_Util::getDataDirPath() + "idcode.lst";
    Logger::logger.printLog(2, "*** Opening file %s\n", path.c_str());
    read(path, false);
}

void DeviceDB::read(const std::string& fileName, bool isUserList) {
    reading(fileName + " (and .acd if available)",
            [&] { devices_.addEntriesFromFile(fileName, isUserList); });
}

void DeviceDB::read(const std::string& fileName, std::istream& text, bool isUserList) {
    reading(fileName, [&] { devices_.addEntriesFromFile(fileName, text, isUserList); });
}

const Pel_OneDeviceData* DeviceDB::find(const IDCode& code) const {
    return devices_.findByIdcode(static_cast<std::int32_t>(code.getIDCode32()));
}

}  // namespace PelRT
