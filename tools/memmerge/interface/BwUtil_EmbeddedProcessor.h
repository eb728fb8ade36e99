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
    // The address comes from a "boot" clause or the entry point of a program. Without one the answer is
    // kNoStartAddress, and nothing is stored.
    Results GetProcessorStartAddress(std::uint32_t& address) const;

    // The number of memories: one for each data segment in a space whose type is in the `typeMask` with which
    // BwUtil_Translate was asked for this processor.
    std::uint32_t GetExternalMemoryCount() const;
    // Begins again with the first space. Called in the middle of a space, it lets the rest of that space come
    // first.
    void ResetNextExternalMemory();
    // Gives the next memory, space by space and by ascending address. It belongs to this object and lives
    // until the next call. Behind the last one the answer is kNoMoreMemories, and `memory` is null.
    Results GetNextExternalMemory(BwUtil_External_Memory*& memory);

private:
    std::shared_ptr<BwUtil_EmbeddedProcessor_impl> impl_;
};
