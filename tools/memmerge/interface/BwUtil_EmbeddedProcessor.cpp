#include "tools/memmerge/interface/BwUtil_EmbeddedProcessor.h"

#include "tools/memmerge/interface/detail/State.h"

using namespace memmerge;
using Results = BwUtil_EmbeddedProcessor::Results;

BwUtil_BramMapping::BwUtil_Processor_Type BwUtil_EmbeddedProcessor::GetProcessorType() const {
    return static_cast<BwUtil_BramMapping::BwUtil_Processor_Type>(impl_->map.processorType);
}

std::uint32_t BwUtil_EmbeddedProcessor::GetProcessorID() const { return impl_->map.processorId; }

Results BwUtil_EmbeddedProcessor::GetProcessorStartAddress(std::uint32_t& address) const {
    if (!impl_->map.bootAddress) return BwUtil_BramMapping::kNoStartAddress;
    address = *impl_->map.bootAddress;
    return BwUtil_BramMapping::kSuccess;
}

std::uint32_t BwUtil_EmbeddedProcessor::GetExternalMemoryCount() const {
    std::size_t count = 0;
    for (const AddressSpaceDefType* const space : impl_->spaces) count += space->transformRanges.size();
    return static_cast<std::uint32_t>(count);
}

void BwUtil_EmbeddedProcessor::ResetNextExternalMemory() { impl_->nextSpace = 0; }

Results BwUtil_EmbeddedProcessor::GetNextExternalMemory(BwUtil_External_Memory*& memory) {
    BwUtil_EmbeddedProcessor_impl& state = *impl_;
    memory = nullptr;
    state.memory.reset();
    while (!state.space || state.nextSegment == state.space->transformRanges.end()) {
        if (state.nextSpace == state.spaces.size()) return BwUtil_BramMapping::kNoMoreMemories;
        state.space = state.spaces[state.nextSpace++];
        state.nextSegment = state.space->transformRanges.begin();
    }
    return publicResultOf([&] {
        const auto& [address, segment] = *state.nextSegment++;
        memory = &state.memory.emplace(std::make_shared<BwUtil_External_Memory_impl>(
            BwUtil_External_Memory_impl{state.mapping, state.space->typeCode(), address, segment}));
    });
}
