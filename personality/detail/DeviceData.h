#pragma once

#include <string>
#include <vector>

#include "utilities/staticreaders/StaticAcdRead.h"

class PMSpecImp;

// What a reader takes from a data file besides the blocks for everybody.
struct PartKeys {
    std::string name;                     // tells readers of different parts apart, "device:package"
    std::vector<std::string> searchKeys;  // see StaticAcdRead
};

// For a module itself. Never destroyed: other threads may still read data while the process ends.
inline const PartKeys& kNoPart = *new PartKeys{"-:-", {}};

struct DeviceDataFlags {
    bool quiet;
    bool merge;
    bool usecache;
};

// Opens a data file of a module. PM_DEVKEY.h says what the flags mean.
StaticAcdRead openDeviceData(const std::string& file, const PMSpecImp& module, const PartKeys& part,
                             DeviceDataFlags flags);
