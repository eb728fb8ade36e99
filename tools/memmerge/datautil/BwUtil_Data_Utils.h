#pragma once

#include <cstdint>
#include <memory>

#include "platform/Export.h"
#include "tools/memmerge/interface/BwUtil_BramMapping.h"

struct BwUtil_Data_Utils_impl;

// Looks into one data file (ELF, MEM, COE or MIF) without any memory map. It prints no messages. Its texts
// and buffers live as long as the object or a copy of it; for an index beyond the count the answer is 0 or
// null.
class DORVEL_API BwUtil_Data_Utils {
public:
    enum BootAddressStyle : std::uint32_t { kNoBootAddress = 0, kEntryAddress = 2 };
    enum DataDumpType { kNoDump };  // has no effect

    // The extension tells the format, whatever its case; without one it is ELF. After a failure the object is
    // like a file without sections. `result` may be null.
    BwUtil_Data_Utils(const char* fileName, DataDumpType dumpType,
                      BwUtil_BramMapping::BwUtil_Results* result);
    ~BwUtil_Data_Utils();
    BwUtil_Data_Utils(const BwUtil_Data_Utils&) = default;
    BwUtil_Data_Utils& operator=(const BwUtil_Data_Utils&) = default;

    // The name by which the file was opened, so always with an extension. The extension is given without its
    // dot.
    const char* GetDataFileName() const;
    const char* GetDataFileExtension() const;
    BootAddressStyle GetDataFileStatupAddressStyle() const;
    std::uint32_t GetDataFileStatupAddressValue() const;

    // Program sections are what is loaded: the segments of an ELF file, the "@" records of a text. `lowest`
    // and `highest` are the first and the last address of all of them, or 0xFFFFFFFF and 0 when there is
    // none. An empty section counts too, and at address 0 makes the range end at 0xFFFFFFFF.
    void GetProgramSectionAddressRange(std::uint32_t& lowest, std::uint32_t& highest) const;
    std::uint32_t GetProgramSectionCount() const;
    std::uint32_t GetProgramSectionLoadAddress(std::uint32_t index) const;
    std::uint32_t GetProgramSectionVirtualAddress(std::uint32_t index) const;
    const std::uint8_t* GetProgramSectionBufferAddress(std::uint32_t index) const;
    std::uint32_t GetProgramSectionbufferByteSize(std::uint32_t index) const;

    // The named sections of an ELF file, the null section first. Their load address is 0, and one that has no
    // bytes in the file has a size but no buffer.
    std::uint32_t GetSectionCount() const;
    std::uint32_t GetSectionLoadAddress(std::uint32_t index) const;
    std::uint32_t GetSectionVirtualAddress(std::uint32_t index) const;
    const std::uint8_t* GetSectionBufferAddress(std::uint32_t index) const;
    std::uint32_t GetSectionbufferByteSize(std::uint32_t index) const;
    const char* GetSectionName(std::uint32_t index) const;

private:
    std::shared_ptr<BwUtil_Data_Utils_impl> impl_;
};
