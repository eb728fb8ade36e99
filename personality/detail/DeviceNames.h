#pragma once

#include <string>
#include <vector>

#include "utilities/staticreaders/StaticAcdRead.h"

// Names of devices, and how a module lists them.
namespace DeviceNames {

// Stands for the internal name of a device that has none.
inline constexpr char kNoInternalName[] = "NO_INTERNAL_DEVICE_NAME";

// All names of one device: the external one, which users write, then the internal ones, under which its
// files are kept.
using Names = std::vector<std::string>;

// The devices that a module's definition lists under a key.
std::vector<Names> listed(const StaticAcdRead& definition, const char* key);
// The keys that list devices. The one for tests counts only with DOR_TEST_DEVICES in the environment.
std::vector<const char*> keys();
// Those of all keys.
std::vector<Names> listed(const StaticAcdRead& definition);

// Negative, 0 or positive as `a` sorts before, with or after `b`: by their main number, such as 500 of
// "dq3b500e", then by the rest. Names are equal with and without the prefix "d", "q" or "dq".
//
// This is no strict order, as "500e" equals names that differ; sort with std::stable_sort.
int compare(const std::string& a, const std::string& b);

}  // namespace DeviceNames
