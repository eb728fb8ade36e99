/*
 * Fills the device list from idcode.lst, then from the key IDCODELIST where there is one, and
 * later from texts of the user. All three go through read(), which traces the attempt and turns a
 * std::logic_error of the list into a Pel_Exception.
 */
#include "engine/jtag/detail/DeviceDB.h"

#include <algorithm>
#include <stdexcept>

#include "engine/util/Logger.h"
#include "engine/util/Pel_Exception.h"
#include "engine/util/Pel_Util.h"
#include "platform/FileContent.h"
#include "utilities/staticreaders/StaticAcdRead.h"

namespace PelRT {
namespace {

// In bytes: 64 << 20 is 67108864, or 64 MiB.
constexpr std::uint64_t kLargestList = 64 << 20;

}  // namespace

void DeviceDB::init() {
    const std::string path = Pel_Util::getDataDirPath() + "idcode.lst";
    Logger::logger.printLog(2, "*** Opening file %s\n", path.c_str());
    const auto list = platform::fileContent(path, kLargestList);
    if (!list) throw Pel_Exception("Error: Unable to open " + path);
    read(path, *list, false);

    const StaticAcdRead more(path.c_str(), nullptr, nullptr, true, false, true);
    // The key is optional, so a null value ends init() without an error.
    if (const char* const value = more.getkeyeddata("IDCODELIST")) {
        std::string text = value;
        // The value parts its entries with ':' where the list wants lines, so "A:B" is read as two
        // lines.
        std::replace(text.begin(), text.end(), ':', '\n');
        read(more.getlocation(), text, false);
    }
}

void DeviceDB::addUserEntries(const std::string& source, std::string_view text) {
    read(source, text, true);
}

void DeviceDB::read(const std::string& source, std::string_view text, bool isUserEntry) {
    Logger::logger.printLog(2, "*** Reached DeviceDB::read  filename=%s\n", source.c_str());
    try {
        devices_.add(text, source, isUserEntry);
    } catch (const std::logic_error& error) {
        Logger::logger.printLog(2, "*** EXCEPTION: %s\n", error.what());
        throw Pel_Exception(error.what());
    }
    Logger::logger.printLog(2, "*** Successfully completed DeviceDB::read\n");
}

}  // namespace PelRT
