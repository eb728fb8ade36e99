#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/Export.h"

// What the installation knows of cables: the file pel_jtpapi.acd of the module "base" and what it names.
// Nothing here ends the process; without an installation nothing is found.
namespace DorCommNS {

// Whether DORVEL names an installation. When it doesn't, an error message says how to mend that.
DORVEL_API bool requireInstallation();

// The fields of an entry, which commas separate; none when there is no such entry.
DORVEL_API std::vector<std::string> cableEntry(const std::string& key);

// The function of an entry VENTRY_name, from the library that it names. Null when there is no such entry, and
// with an error message when the library is missing or can't be loaded.
using EntryPoint = void (*)();
DORVEL_API EntryPoint cableEntryPoint(const std::string& name);

// The files that belong into one type of USB cable. A name is empty where it has none.
struct CableFiles {
    std::string typeName, firmware, logic, fpga;
};
// All names are empty, and a message says so, for a type that isn't known.
DORVEL_API CableFiles cableFiles(unsigned cableType);

// The path of a data file that is to be played into a cable. It counts as missing, with a warning, unless its
// SHA-256 sum stands in the file "updates.sha256" of the same folder, as sha256sum prints it, or
// DOR_TAMBOR_ENV_OWN_UPDATE_FILES is "true".
DORVEL_API std::optional<std::string> findUpdateFile(const std::string& name);

// The path of the firmware file, if it is there and newer than this version, or if
// DOR_TAMBOR_ENV_USB2_FORCE_FW_UPDATE is "true". Says what it finds.
DORVEL_API std::optional<std::string> newerFirmware(const CableFiles& files, int version);

// The version at the start of a DSVF file, which a comment of four digits gives; nothing without one.
DORVEL_API std::optional<int> dsvfFileVersion(const std::string& path);

}  // namespace DorCommNS
