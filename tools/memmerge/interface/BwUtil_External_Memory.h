#pragma once

#include <cstdint>
#include <memory>

#include "platform/Export.h"
#include "tools/memmerge/interface/BwUtil_BramMapping.h"

struct BwUtil_External_Memory_impl;

// One data segment in one address space; BwUtil_EmbeddedProcessor makes it.
class DORVEL_API BwUtil_External_Memory {
public:
    explicit BwUtil_External_Memory(std::shared_ptr<BwUtil_External_Memory_impl> impl)
        : impl_(std::move(impl)) {}

    BwUtil_BramMapping::BwUtil_Mem_Types GetMemoryType() const;
    std::uint32_t GetMemoryByteCount() const;
    // The bytes as the data file has them. They belong to the mapping.
    const std::uint8_t* GetMemoryDataPointer() const;
    std::uint32_t GetMemoryLoadAddress() const;
    // Gives the address at which the segment stands in a PROM. False, and 0 stored, when it has no place
    // there.
    bool GetMemoryPROMAddress(std::uint32_t& address) const;

    // The data file that the segment came from. The count is always 1, and each call gives the same name.
    std::uint32_t GetTranslationFilenameCount() const;
    const char* GetNextTranslationFilename() const;
    void ResetNextTranslationFilename() {}

private:
    std::shared_ptr<BwUtil_External_Memory_impl> impl_;
};
