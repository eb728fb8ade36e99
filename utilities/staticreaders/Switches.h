#pragma once

// Environment variables that let developers see more of the installed data than users do. Each is on when
// it is set, to whatever value.
namespace DataSwitches {

// With "_" and the name of a keyed data file in capitals, as in DOR_ACD_DUMP_PEL_JTPAPI: shows the file's
// entries when it is read.
inline constexpr char kDumpEntries[] = "DOR_ACD_DUMP";
// Adds the devices that a module lists for tests.
inline constexpr char kTestDevices[] = "DOR_TEST_DEVICES";
// Adds the packages that are marked as restricted.
inline constexpr char kRestrictedPackages[] = "DOR_RESTRICTED_PACKAGES";

}  // namespace DataSwitches
