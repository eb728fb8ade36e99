#include "tools/bitstream/generator/detail/ProcessorData.h"

#include <algorithm>

#include "tools/bitstream/detail/Messages.h"
#include "tools/memmerge/interface/BwUtil_Translate.h"

namespace bitimage {
namespace {

constexpr auto kSuccess = BwUtil_BramMapping::kSuccess;
// The types of memory that a processor fills from a PROM.
constexpr std::uint32_t kMemoryTypes = 0xF00F;

bool addImagesOf(BwUtil_EmbeddedProcessor& processor, Images& images, const Request& request) {
    for (std::uint32_t left = processor.GetExternalMemoryCount(); left > 0; --left) {
        BwUtil_External_Memory* memory = nullptr;
        if (processor.GetNextExternalMemory(memory) != kSuccess) return false;
        std::uint32_t address = 0;
        if (!memory->GetMemoryPROMAddress(address)) continue;
        BS_PROM& image = addImage(images, request, true, address);
        image.addfile(memory->GetNextTranslationFilename(), nullptr, true, false);
        image.data.addbuffer(memory->GetMemoryByteCount(), memory->GetMemoryDataPointer());
        image.settleend();
    }
    return true;
}

bool translate(BwUtil_Parameter_Set& parameters, Images& images, const Request& request) {
    // Without a map each segment gets a memory of its own.
    if (!parameters.GetBMMFile() && parameters.AddBMMFile("*") != kSuccess) return false;
    auto result = kSuccess;
    BwUtil_BMMMapping mapping(&parameters, nullptr, &result);
    if (result != kSuccess) return false;
    BwUtil_Translate translation(&mapping, &parameters, nullptr, &result);
    if (result != kSuccess) return false;
    for (std::uint32_t left = translation.GetEmbeddedProcessorCount(); left > 0; --left) {
        BwUtil_EmbeddedProcessor* processor = nullptr;
        if (translation.GetNextEmbeddedProcessor(kMemoryTypes, processor) != kSuccess) return false;
        if (!addImagesOf(*processor, images, request)) return false;
    }
    return true;
}

}  // namespace

ProcessorData::ProcessorData() = default;
ProcessorData::~ProcessorData() = default;

BwUtil_Parameter_Set& ProcessorData::parameters() {
    if (!parameters_) {
        parameters_ = std::make_unique<BwUtil_Parameter_Set>();
        // What INIT files hold is for the block RAMs of a design, and no image has it.
        parameters_->AddAutoInitalizeFromMEMFiles(false);
    }
    return *parameters_;
}

void ProcessorData::addMemoryMap(const char* file) {
    hasWrongMap_ |= parameters().AddBMMFile(file) != kSuccess;
}

bool ProcessorData::addDataFile(const char* file, std::optional<std::int64_t> start,
                                const std::vector<std::string>& tags) {
    hasDataFile_ = true;
    BwUtil_Parameter_Set& set = parameters();
    if (set.AddDataFile(file) != kSuccess) return false;
    if (start && set.AddDataFileStartAddress(static_cast<std::uint32_t>(*start)) != kSuccess) return false;
    for (const std::string& tag : tags) {
        if (set.AddDataFileTagName(tag.c_str()) != kSuccess) return false;
    }
    return set.FinalizeDataFile() == kSuccess;
}

bool ProcessorData::addImages(Images& images, const Request& request) {
    const std::ptrdiff_t others = std::ssize(images.list);
    if (parameters_ && !hasDataFile_)
        BS_MESSAGE.issueWarning("The memory map is not read, since no data are given for it (-bd).\n");
    if (hasWrongMap_ || (hasDataFile_ && !translate(parameters(), images, request))) {
        BS_MESSAGE.issueError("BMM error processing data files.\n");
        return false;
    }
    std::ranges::stable_sort(images.list.begin() + others, images.list.end(), {},
                             [](const auto& image) { return image->start; });
    return true;
}

}  // namespace bitimage
