#pragma once

#include <cstdint>
#include <memory>

#include "platform/Export.h"
#include "tools/memmerge/interface/BwUtil_BramMapping.h"
#include "tools/memmerge/interface/BwUtil_External_Memory.h"

struct BwUtil_EmbeddedProcessor_impl;

// One address map after a translation; BwUtil_Translate makes it.
class DORVEL_API BwUtil_EmbeddedProcessor {
public:
    using Results = BwUtil_BramMapping::BwUtil_Results;

    explicit BwUtil_EmbeddedProcessor(std::shared_ptr<BwUtil_EmbeddedProcessor_impl> impl)
        : impl_(std::move(impl)) {}

    BwUtil_BramMapping::BwUtil_Processor_Type GetProcessorType() const;
    std::uint32_t GetProcessorID() const;
    // From a "boot" clause or the entry point of a program; kNoStartAddress, and nothing stored, without.
    Results GetProcessorStartAddress(std::uint32_t& address) const;

    // One for each data segment in a space whose type is in the mask that this processor was asked with.
    std::uint32_t GetExternalMemoryCount() const;
    // In the middle of a space, the rest of that space still comes first.
    void ResetNextExternalMemory();
    // Space by space, by ascending address. The memory belongs to this object and lives until the next call.
    // kNoMoreMemories and null behind the last.
    Results GetNextExternalMemory(BwUtil_External_Memory*& memory);

private:
    std::shared_ptr<BwUtil_EmbeddedProcessor_impl> impl_;
};
