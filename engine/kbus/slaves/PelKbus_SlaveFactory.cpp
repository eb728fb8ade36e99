/*
 * Creates the object for a slave from its type and driver version. Both numbers select a line of
 * the directory file, which names the register and parameter files, and then a create function.
 * That function gets everything in one SlaveDescription.
 */
#include "engine/kbus/slaves/PelKbus_SlaveFactory.h"

#include <stdexcept>
#include <string>

#include "engine/kbus/detail/CsvFile.h"
#include "engine/kbus/slaves/PelKbus_DirectoryReader.h"
#include "engine/kbus/transceivers/PelKbus_Zalmet.h"
#include "engine/util/Pel_Util.h"
#include "foundation/portability/files/Port_File.h"

namespace PelRT {
namespace {

// Both versions belong to the range.
struct SlaveClass {
    std::uint32_t slaveType;
    std::uint32_t lowestVersion;
    std::uint32_t highestVersion;
    SlaveCreateFunction create;
};

// All other slaves are default slaves.
constexpr SlaveClass kSlaveClasses[] = {
    {1, 1, 1, PelKbus_ZalmetT6Qir::create},        //
    {21, 1, 0xFFFF, PelKbus_ZalmetT6Qom::create},  //
    {66, 1, 1, PelKbus_ZalmetT5Qom::create},       //
    {67, 1, 1, PelKbus_ZalmetT6Qom::create},       //
    {68, 1, 1, PelKbus_ZalmetB6Qel::create},       //
    {69, 1, 1, PelKbus_ZalmetT6Qir::create},
};

// The first row that fits decides. Type 21 is matched for versions 1 to 65535, while type 1 is
// matched for version 1 alone, so its version 2 becomes a default slave.
SlaveCreateFunction createFunctionFor(std::uint32_t slaveType, std::uint32_t version) {
    for (const SlaveClass& row : kSlaveClasses) {
        if (row.slaveType == slaveType && row.lowestVersion <= version && version <= row.highestVersion) {
            return row.create;
        }
    }
    return PelKbus_DefaultSlave::create;
}

// `folder` ends with a separator. Empty for the empty name.
std::string pathOf(const std::string& folder, const std::string& name) {
    // An empty name has to stay empty, because init() takes an empty parameter file name to mean
    // that there is none; joined to the folder it would no longer be empty.
    if (name.empty()) return name;
    // The search wants the folder without its separator, hence the cut of one character. If it
    // finds nothing, the name is used as written, and the failure shows when the file is opened.
    const std::string found = Port::findWhateverCase(folder.substr(0, folder.size() - 1), name);
    return found.empty() ? Port::FilePath(folder + name).text() : found;
}

}  // namespace

std::unique_ptr<PelKbus_Slave> PelKbus_SlaveFactory::create(std::uint32_t session, const PEL_SLAVE_REF& slave,
                                                            const TextMap& slaveInfo) {
    const std::string typeText = valueOf(slaveInfo, "slave_type");
    const std::string versionText = valueOf(slaveInfo, "pel_drv_ver");
    const auto type = static_cast<std::uint32_t>(leadingInteger(typeText));
    const auto version = static_cast<std::uint32_t>(leadingInteger(versionText));

    const std::string folder = Pel_Util::getZalmetDataDirPath();
    TextMap entry;
    // The answer isn't needed: when no line fits, `entry` stays empty and the lookup below yields
    // an empty name. A missing line and an empty registers field thus end in the same error.
    PelKbus_DirectoryReader::getEntry(session, folder + "pelkbus_directory.csv", type, version, entry);
    if (entry["registers"].empty()) {
        throw std::logic_error("No PelKbus register file specified for PelKbus slave type: " + typeText +
                               ", pel driver version: " + versionText);
    }
    return createFunctionFor(type, version)({.session = session,
                                             .coreInfo = {Pel_Core::DORVEL_MFG_ID, type, 0, 0, 0},
                                             .ref = slave,
                                             .slaveInfo = slaveInfo,
                                             .registerFile = pathOf(folder, entry["registers"]),
                                             .parameterFile = pathOf(folder, entry["parameters"])});
}

}  // namespace PelRT
