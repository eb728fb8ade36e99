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

    // Making a set also sets the process's message filter: from now on everything but status and debug
    // messages is shown.
    BwUtil_Parameter_Set();
    ~BwUtil_Parameter_Set();
    BwUtil_Parameter_Set(const BwUtil_Parameter_Set&) = default;
    BwUtil_Parameter_Set& operator=(const BwUtil_Parameter_Set&) = default;

    // Adds memory maps, whose names are separated by commas. With "*" among them, each data segment that no
    // map holds gets a processor and a memory of its own.
    Results AddBMMFile(const char* fileNames);
    // The name of the first map, null when there is none.
    const char* GetBMMFile() const;

    // A data file is begun with AddDataFile(), gets its clauses by the next two functions, and counts once
    // FinalizeDataFile() has been called; only that tells what was wrong.
    Results AddDataFile(const char* fileName);
    // Sets the PROM address of the file's first segment. Its later segments follow on, and so do later files
    // without an address.
    Results AddDataFileStartAddress(std::uint32_t address);
    // Directs the file's data to this address space or map. It goes to others only when they are named too.
    Results AddDataFileTagName(const char* name);
    Results FinalizeDataFile();

    // The number of data files, unfinished ones included.
    std::uint32_t GetDataFileCount() const;
    // Begins again before the first finished data file, and answers how many finished ones there are.
    std::uint32_t ResetNextDataFile();
    // Answers the name of the next finished data file. At the end it goes on answering the last one, so count
    // the calls; null only when there is none.
    const char* GetNextDataFile();
    // `names` becomes a list of the tags of the file that GetNextDataFile() answered last; the answer is
    // their number.
    std::uint32_t GetDataFileTagNameList(const char* const*& names);

    Results AddBITFile(const char* fileName);
    const char* GetBitFile() const;
    Results AddMEMFilePath(const char* folder);
    const char* GetMEMFilePath() const;
    // Checks the letters: u UCF, v Verilog, h VHDL, m MEM, b bitstream, p BMM, d dump. No file is ever
    // written.
    Results AddFileOutputFormats(const char* fileName, const char* formatLetters);

    // Adds one statement about memories that were found in the instance `hierarchyName` at `instancePath`.
    // The language is that of the option "-mf", which the manual's page on memory maps describes.
    Results AddGeneratedBMMInfo(const char* line, const char* hierarchyName, const char* instancePath);
    // These two have no effect.
    Results AddGeneratedBMMProcessorSpace(const char* name, MemoryType type, std::uint32_t, const char*,
                                          const char*);
    Results AddGeneratedBMMAddressSpace(const char* name, MemoryType type, std::uint32_t, std::uint32_t,
                                        const char*, const char*);
    // Turns the lines into a memory map of this set.
    Results FinalizeGeneratedBMMInfo();
    // The finished lines as one text, with their references resolved; null when there are none.
    const char* GetGeneratedBMMInfo() const;

    Results AddPartName(const char* partName);
    const char* GetPartName() const;

    // From now on data outside every address space is no error.
    Results AddIgnoreUndefinedDataRanges();
    // Chooses whether block RAMs are filled from the INIT files that the map names; in a new set they are.
    Results AddAutoInitalizeFromMEMFiles(bool on);
    // Reads further options from a file, as the option "-f" does.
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
