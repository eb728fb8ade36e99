/*
 * Loads the installed devices and, later, the user's entries into one list. Each load runs inside
 * reading(), which traces it and gives callers a Pel_Exception in place of the list's
 * std::logic_error.
 */
#include "engine/jtag/detail/devices/DeviceDB.h"

#include <algorithm>
#include <stdexcept>

#include "engine/util/Logger.h"
#include "engine/util/Pel_Exception.h"
#include "engine/util/Pel_Util.h"
#include "platform/files/FileContent.h"
#include "utilities/staticreaders/StaticAcdRead.h"

namespace PelRT {
namespace {

constexpr std::uint64_t kLargestList = 64 << 20;

// Traces the reading of a list, whose errors become the engine's.
template <class Read>
void reading(const std::string& source, Read read) {
    Logger::logger.printLog(2, "*** Reached DeviceDB::read  filename=%s\n", source.c_str());
    // Only std::logic_error, which DeviceList::add() throws for a bad line, is translated. Other
    // exceptions pass through as they are, without a line in this trace.
    try {
        read();
    } catch (const std::logic_error& error) {
        Logger::logger.printLog(2, "*** EXCEPTION: %s\n", error.what());
        throw Pel_Exception(error.what());
    }
    Logger::logger.printLog(2, "*** Successfully completed DeviceDB::read\n");
}

}  // namespace

void DeviceDB::init() {
    const std::string path = Pel_Util::getDataDirPath() + "idcode.lst";
    Logger::logger.printLog(2, "*** Opening file %s\n", path.c_str());
    reading(path + " (and .acd if available)", [&] {
        const auto list = platform::fileContent(path, kLargestList);
        // Thrown as std::logic_error so that reading() traces and translates it like a malformed
        // line.
        if (!list) throw std::logic_error("Error: Unable to open " + path);
        // A malformed line here ends the load before the key is looked at.
        devices_.add(*list, path, false);

        const StaticAcdRead more(path.c_str(), nullptr, nullptr, true, false, true);
        if (const char* const value = more.getkeyeddata("IDCODELIST")) {
            // The replacement needs a copy that can be changed. Each ':' becomes a line end, since
            // DeviceList::add() takes one entry per line.
            std::string text = value;
            std::replace(text.begin(), text.end(), ':', '\n');
            devices_.add(text, more.getlocation(), false);
        }
    });
}

void DeviceDB::addUserEntries(const std::string& source, std::string_view text) {
    // The mark `true` puts these entries ahead of installed ones with the same pattern, so they
    // are found first.
    reading(source, [&] { devices_.add(text, source, true); });
}

}  // namespace PelRT
