#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "tools/bitstream/generator/detail/Images.h"

class BwUtil_Parameter_Set;

namespace bitimage {

// Programs and data for a processor in the FPGA, which the merging engine places by memory maps. Failures
// answer false after an error message.
class ProcessorData {
public:
    ProcessorData();
    ~ProcessorData();

    // A wrong one shows in addImages().
    void addMemoryMap(const char* file);
    // Without a PROM address the file follows the one before. With tags it goes only to those address spaces.
    bool addDataFile(const char* file, std::optional<std::int64_t> start,
                     const std::vector<std::string>& tags);
    bool hasDataFile() const { return hasDataFile_; }

    // One for each segment that has a PROM address, in the order of these addresses.
    bool addImages(Images& images, const Request& request);

private:
    BwUtil_Parameter_Set& parameters();

    std::unique_ptr<BwUtil_Parameter_Set> parameters_;  // only when they are needed
    bool hasDataFile_ = false;
    bool hasWrongMap_ = false;
};

}  // namespace bitimage
