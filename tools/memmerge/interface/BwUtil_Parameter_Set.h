#pragma once

#include <cstdint>
#include <memory>

#include "platform/Export.h"
#include "tools/memmerge/interface/BwUtil_BramMapping.h"

struct BwUtil_Parameter_Set_impl;

// The options of a merge. They only accumulate, and one set may serve any number of mappings and
// translations. A file name is taken as it is, but for double quotes round it. Texts that the set gives
// stay valid until it is changed.
class DORVEL_API BwUtil_Parameter_Set {
public:
    using Results = BwUtil_BramMapping::BwUtil_Results;
    using MemoryType = BwUtil_BramMapping::BwUtil_Mem_Types;

    // From now on everything but status and debug messages is shown.
    BwUtil_Parameter_Set();
    ~BwUtil_Parameter_Set();
    BwUtil_Parameter_Set(const BwUtil_Parameter_Set&) = default;
    BwUtil_Parameter_Set& operator=(const BwUtil_Parameter_Set&) = default;

    // Memory maps, separated by commas. With "*" among them, each data segment that no map holds gets a
    // processor and a memory of its own.
    Results AddBMMFile(const char* fileNames);
    // The first one, null when there is none.
    const char* GetBMMFile() const;

    // A data file is begun, given its clauses and finished; only the last step tells what was wrong.
    Results AddDataFile(const char* fileName);
    // The PROM address of its first segment. Later segments, and later files without one, follow on.
    Results AddDataFileStartAddress(std::uint32_t address);
    // Its data goes to this address space or map, and to others only when they are named too.
    Results AddDataFileTagName(const char* name);
    Results FinalizeDataFile();

    // Unfinished ones included.
    std::uint32_t GetDataFileCount() const;
    // Goes before the first finished data file and answers how many there are.
    std::uint32_t ResetNextDataFile();
    // Stays on the last one; null only when there is none.
    const char* GetNextDataFile();
    // The tags of the file that GetNextDataFile gave last, and their number.
    std::uint32_t GetDataFileTagNameList(const char* const*& names);

    Results AddBITFile(const char* fileName);
    const char* GetBitFile() const;
    Results AddMEMFilePath(const char* folder);
    const char* GetMEMFilePath() const;
    // Letters: u UCF, v Verilog, h VHDL, m MEM, b bitstream, p BMM, d dump.
    Results AddFileOutputFormats(const char* fileName, const char* formatLetters);

    // One line in the language of "-mf", found in the instance `hierarchyName` at `instancePath`.
    Results AddGeneratedBMMInfo(const char* line, const char* hierarchyName, const char* instancePath);
    // These two have no effect.
    Results AddGeneratedBMMProcessorSpace(const char* name, MemoryType type, std::uint32_t, const char*,
                                          const char*);
    Results AddGeneratedBMMAddressSpace(const char* name, MemoryType type, std::uint32_t, std::uint32_t,
                                        const char*, const char*);
    // Turns the lines into a memory map of this set.
    Results FinalizeGeneratedBMMInfo();
    // The finished lines with their references resolved, null when there are none.
    const char* GetGeneratedBMMInfo() const;

    Results AddPartName(const char* partName);
    const char* GetPartName() const;

    // Data outside every address space is no error.
    Results AddIgnoreUndefinedDataRanges();
    // Whether lanes are filled from the INIT files that the map names; at first they are.
    Results AddAutoInitalizeFromMEMFiles(bool on);
    Results AddOptionCommandFile(const char* fileName);
    // Has no effect.
    Results AddOverwriteProtection(unsigned char on);
    // A capital letter shows a class of messages, a small one hides it: S status, I information,
    // W warnings, E errors, X internal errors, F fatal errors, D debugging.
    Results AddOutputMessageFiltering(const char* classLetters);
    Results AddLogFile(const char* fileName);

private:
    friend class BwUtil_BMMMapping;
    friend class BwUtil_Translate;

    std::shared_ptr<BwUtil_Parameter_Set_impl> impl_;
};
