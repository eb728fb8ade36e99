#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "tools/memmerge/engine/devices/DeviceTable.h"
#include "tools/memmerge/engine/messages/Messages.h"

namespace memmerge {

// Hears how far a long operation is. An answer other than 0 stops it.
using ProgressFunction = std::int32_t (*)(std::uint32_t percent, const char* text);

// The letters of "-d".
enum DumpFlag : std::uint32_t {
    kBriefDump = 0x01,     // b: at most 4096 bytes of each part of a program
    kRawDump = 0x02,       // r: segments with the file's headers stay whole; frames are plain data
    kExtendedDump = 0x04,  // e: types and flags too, and physical addresses as they are
    kUsedOnlyDump = 0x08,  // u: only the block RAMs of the map, as bare digits
    kHeadlessDump = 0x10,  // a: no banner and no header
    kParityDump = 0x20,    // p: parity bits in any case
};

// A data file ("-bd") or a folder for MEM files ("-bx") with its clauses.
struct BDSwitchDataType {
    std::string file;
    bool boots = false;  // from the file's entry point, unless an address is given
    std::optional<std::uint32_t> bootAddress = {};
    std::optional<std::uint32_t> startAddress = {};  // in a PROM
    std::vector<std::string> tags = {};              // none: all address spaces
};

struct BmmEntry {
    enum Kind { File, Text, Name };  // a name for the mapping

    Kind kind;
    std::string text;
};

struct scratch_BMM_Info;

// What options have said. An empty name wasn't given.
struct CmdOptionsType {
    std::string commandPath;
    std::vector<std::string> helpWords;
    std::string optionFile, logFile;
    std::vector<std::string> includeFolders;
    std::string defineText;  // a "#define" line for each "-D"
    std::string preprocessFile;
    std::uint32_t messageClasses = kUsualMessages;
    std::uint32_t messageFilter = kUsualMessages;  // what "-q" or "-intstyle" has set last
    ProgressFunction progress = nullptr;

    std::string partName;
    const DeviceTableType* device = nullptr;
    std::vector<BmmEntry> bmmFiles;
    bool generatesMapping = false;
    std::shared_ptr<scratch_BMM_Info> bmmInfo;  // what "-mf" has defined so far
    std::string generatedBmmText;               // what it has said, once it is finished

    std::vector<BDSwitchDataType> dataFiles;
    bool ignoresUndefinedRanges = false;
    bool loadsInitFiles = false;
    std::string bitInput;

    std::string ucfOutput, verilogOutput, vhdlOutput, memOutput, bitOutput, bmmOutput, dumpOutput;
    std::vector<BDSwitchDataType> memPaths;
    bool writesUnusedSpaces = false;
    bool wantsDump = false;
    std::uint32_t dumpFlags = kBriefDump;
};

}  // namespace memmerge
