#include "tools/memmerge/interface/BwUtil_Translate.h"

#include "tools/memmerge/engine/bitstream/BitFile.h"
#include "tools/memmerge/engine/bitstream/Rewrite.h"
#include "tools/memmerge/engine/translation/InitFiles.h"
#include "tools/memmerge/interface/detail/State.h"

using namespace memmerge;
using Results = BwUtil_Translate::Results;

struct BwUtil_Translate_impl {
    SharedMapping mapping;
    std::unique_ptr<BwUtil_BramSpace> brams;  // null after a failure
    std::uint32_t processorCount = 0, nextProcessor = 0;
    std::optional<BwUtil_EmbeddedProcessor> processor;
};

BwUtil_Translate::BwUtil_Translate(BwUtil_BMMMapping* mapping, BwUtil_Parameter_Set* parameters,
                                   BwUtil_Message_Callback, Results* result)
    : impl_(std::make_shared<BwUtil_Translate_impl>()) {
    if (mapping) impl_->mapping = mapping->impl_->mapping;
    const Results outcome = publicResultOf([&] {
        if (!impl_->mapping) throw Failure{Result::NoAddressSpace};
        if (!parameters) throw Failure{Result::BadDefinition};
        parameters->AddIgnoreUndefinedDataRanges();
        const CmdOptionsType& options = parameters->impl_->options;
        if (options.loadsInitFiles) loadInitFiles(*impl_->mapping, options.defineText);
        placeDataFiles(options, {*impl_->mapping, options.ignoresUndefinedRanges});
        impl_->brams = mapping->impl_->select(kAllMemories, BwUtil_BramMapping::kAllSpaces, nullptr);
    });
    if (result) *result = outcome;
    ResetNextEmbeddedProcessor();
}

BwUtil_Translate::~BwUtil_Translate() = default;

std::uint32_t BwUtil_Translate::GetEmbeddedProcessorCount() const { return impl_->processorCount; }

void BwUtil_Translate::ResetNextEmbeddedProcessor() {
    impl_->processorCount = impl_->mapping ? static_cast<std::uint32_t>(impl_->mapping->maps().size()) : 0;
    impl_->nextProcessor = 0;
}

Results BwUtil_Translate::GetNextEmbeddedProcessor(std::uint32_t typeMask,
                                                   BwUtil_EmbeddedProcessor*& processor) {
    if (impl_->nextProcessor == impl_->processorCount) return BwUtil_BramMapping::kNoMoreProcessors;
    return publicResultOf([&] {
        const AddressMapType& map = impl_->mapping->maps()[impl_->nextProcessor];
        processor = &impl_->processor.emplace(std::make_shared<BwUtil_EmbeddedProcessor_impl>(
            BwUtil_EmbeddedProcessor_impl{impl_->mapping, map, withTypes(map.spaces, typeMask)}));
        ++impl_->nextProcessor;
    });
}

std::uint32_t BwUtil_Translate::CountBrams() const {
    return impl_->brams ? impl_->brams->CountSpaceBrams() : 0;
}

Results BwUtil_Translate::GetNextBram(BwUtil_Bram*& bram) {
    bram = impl_->brams ? impl_->brams->GetNextBram() : nullptr;
    return bram ? BwUtil_BramMapping::kSuccess : BwUtil_BramMapping::kNoMoreBrams;
}

void BwUtil_Translate::ResetNextBram() {
    if (impl_->brams) impl_->brams->ResetNextBram();
}

Results BwUtil_Translate::TranslateBITImage(std::uint8_t* image, std::uint32_t length,
                                            BwUtil_Parameter_Set* parameters,
                                            BwUtil_Message_Callback progress) {
    return publicResultOf([&] {
        const DeviceTableType* const device = parameters ? parameters->impl_->options.device : nullptr;
        if (!device) throw Failure{Result::UnknownDevice};
        if (!image || length == 0) fail(Result::FileError, Message::FileNotFound, "input_bit_image");
        const SharedMapping mapping = impl_->mapping;  // the callback may destroy this object
        if (!mapping) throw Failure{Result::NoAddressSpace};
        warnOfLosses(*mapping);
        const std::string leftOut =
            rewriteBitImage(*device, configurationData({image, length}, *device), *mapping, progress);
        if (!leftOut.empty()) listWarning(Message::Verbatim, leftOut);
    });
}
