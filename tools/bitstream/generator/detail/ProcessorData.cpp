#include "tools/bitstream/generator/detail/ProcessorData.h"

#include "tools/bitstream/detail/Messages.h"

// Without the merging engine every memory map and data file is refused.
class BwUtil_Parameter_Set {};

namespace bitimage {

ProcessorData::ProcessorData() = default;
ProcessorData::~ProcessorData() = default;

void ProcessorData::addMemoryMap(const char*) { hasWrongMap_ = true; }

bool ProcessorData::addDataFile(const char*, std::optional<std::int64_t>, const std::vector<std::string>&) {
    return hasDataFile_ = true;
}

bool ProcessorData::addImages(Images&, const Request&) {
    if (!hasWrongMap_ && !hasDataFile_) return true;
    BS_MESSAGE.issueError("The switches -bd and -bm need the merging engine, which this build lacks.\n");
    return false;
}

}  // namespace bitimage
