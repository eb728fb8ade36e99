#pragma once

// Environment variables that let developers see more of the installed data than users do. Each is on when
// it is set, to whatever value.
namespace DataSwitches {

// Shows the entries of a family's keyed data file when it is read. The variable's name has "_" and the file's
// name in capitals behind it, as in DOR_ACD_DUMP_TORNEL4.
inline constexpr char kDumpEntries[] = "DOR_ACD_DUMP";
// Adds the devices that a module lists for tests.
inline constexpr char kTestDevices[] = "DOR_TEST_DEVICES";
// Adds the packages that are marked as restricted.
inline constexpr char kRestrictedPackages[] = "DOR_RESTRICTED_PACKAGES";

}  // namespace DataSwitches
