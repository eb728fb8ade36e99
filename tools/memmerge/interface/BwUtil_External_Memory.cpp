#include "tools/memmerge/interface/BwUtil_External_Memory.h"

#include "tools/memmerge/interface/detail/State.h"

BwUtil_BramMapping::BwUtil_Mem_Types BwUtil_External_Memory::GetMemoryType() const {
    return static_cast<BwUtil_BramMapping::BwUtil_Mem_Types>(impl_->typeCode);
}

std::uint32_t BwUtil_External_Memory::GetMemoryByteCount() const {
    return static_cast<std::uint32_t>(impl_->segment.bytes.size());
}

const std::uint8_t* BwUtil_External_Memory::GetMemoryDataPointer() const {
    return impl_->segment.bytes.data();
}

std::uint32_t BwUtil_External_Memory::GetMemoryLoadAddress() const { return impl_->loadAddress; }

bool BwUtil_External_Memory::GetMemoryPROMAddress(std::uint32_t& address) const {
    address = impl_->segment.promAddress.value_or(0);
    return impl_->segment.promAddress.has_value();
}

std::uint32_t BwUtil_External_Memory::GetTranslationFilenameCount() const { return 1; }

const char* BwUtil_External_Memory::GetNextTranslationFilename() const {
    return impl_->segment.fileName.c_str();
}
