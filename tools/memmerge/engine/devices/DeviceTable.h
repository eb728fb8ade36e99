#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "tools/memmerge/check/RunningCheck.h"
#include "tools/memmerge/engine/devices/MemoryType.h"
#include "tools/memmerge/engine/devices/Registers.h"

namespace memmerge {

// Block RAMs are configured in blocks of frames; in each frame of a block every site of it has a slice.
enum class SiteOrder : std::uint8_t {
    ColumnByAddress,  // a block is a column, row 0 first, and has a write and a frame address of its own
    ColumnFromTop,    // a block is a column, the highest row first; all blocks follow the logic frames
    RowsOfBlocks,     // a block is some rows of a column; those of the lowest rows come first
};

struct DeviceFamilyType {
    const char* name;
    const Vocabulary& vocabulary;
    std::span<const MEMORYType> memoryTypes;
    SiteOrder siteOrder;
    RunningCheck::Kind check;
    std::string_view encryptFlagField;  // of the control register
    unsigned subSitesPerSite = 1;       // 2: a site holds one large block RAM or two small ones
    std::uint32_t bramBlockType = 1;    // in frame addresses; that of logic is 0
    unsigned wordBytes = 4;
    std::uint32_t syncWord = 0xAA995566;
    unsigned syncBytes = 4;                 // and those of a check without a header
    std::uint32_t crcBypassValue = 0xDEFC;  // stands for the check when the options say CRC_BYPASS
    bool crcWriteFeedsCrc = true;
    bool resetCrcAfterAutoCrc = true;
};

struct SiteArea {
    std::uint32_t firstRow, lastRow, firstColumn, lastColumn;
};

struct DeviceTableType {
    std::string_view names;  // of all ranges of one chip, between blanks
    const DeviceFamilyType& family;
    std::uint32_t logRows, sitesPerBlock, logColumns, blocks;
    std::uint32_t bramStartBit, clbFrameBits, bramFrameBits, framesBeforeBram;
    // The block that each major frame address writes, -1 for none. Empty: the block of that number.
    std::span<const std::int8_t> blockOrder = {};
    std::span<const SiteArea> absentSites = {};

    std::vector<std::string_view> fullNames() const;
    std::string name() const { return std::string(fullNames().front()); }
};

std::span<const DeviceTableType> deviceTables();

// The device with the longest name, full ("dq3b500e") or short ("3b500e"), that the part name begins with. A
// name that ends in a digit counts only where no other digit follows. Case counts. Null when there is none.
const DeviceTableType* lookupDeviceTable(std::string_view partName);

}  // namespace memmerge
