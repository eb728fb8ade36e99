#pragma once

#include <compare>
#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/process/LazyMemory.h"
#include "tools/memmerge/engine/devices/DeviceTable.h"
#include "tools/memmerge/engine/devices/Sites.h"

// What memory maps describe, from the bottom up: a bit lane is one memory device; the lanes of a bus block
// are read side by side; the bus blocks of a range follow each other, and so do the ranges of an address
// space; an address map holds the spaces of one processor.
namespace memmerge {

inline constexpr std::uint64_t kAddressCount = std::uint64_t{1} << 32;

enum class Constraint : std::uint8_t { None, Loc, Placed };

// What a memory device holds. Words lie side by side, each least significant bit first.
struct MemoryContent {
    std::span<std::uint8_t> data, parity;
    // What translations have written: for each first bit of the data, how many.
    std::map<std::uint64_t, std::uint64_t> placedBits = {};
};

struct BitLaneType {
    std::string name;  // the instance path
    bool absolutePath = false;
    const MEMORYType* memoryType = nullptr;
    std::int32_t firstBit = 0, lastBit = 0;  // as they are written; never negative
    unsigned parityBits = 0;                 // of each word, part of its width
    Constraint locKind = Constraint::None;
    Location location = {};
    std::string inputFile = {}, outputFile = {}, initFile = {};

    // Null until data come. Processors that share a block RAM have a lane each, with one content.
    MemoryContent* content = nullptr;
    BitLaneType* sharer = nullptr;  // another lane of this name, in an earlier map

    bool isLowBitFirst() const { return firstBit < lastBit; }
    std::int64_t lowBit() const { return std::min(firstBit, lastBit); }
    std::int64_t width() const { return std::int64_t{std::max(firstBit, lastBit)} - lowBit() + 1; }
    std::uint64_t dataWidth() const { return static_cast<std::uint64_t>(width()) - parityBits; }
    bool isLocated() const { return locKind != Constraint::None && memoryType->isBlockRam(); }
    bool hasData() const { return content && !content->placedBits.empty(); }
    bool isSameMemory(const BitLaneType& other) const;
    // "X0Y3", or "R3C0" for a RAMB4.
    std::string locationText() const;
};

struct BusBlockType {
    std::vector<BitLaneType> lanes;  // at least one; data is dealt to them in this order
    std::uint64_t startAddress = 0, size = 0;

    std::int64_t laneWidth() const { return lanes.front().width(); }
    std::int64_t busWidth() const { return laneWidth() * std::ssize(lanes); }
    std::uint64_t endAddress() const { return startAddress + size - 1; }
};

struct AddressRangeDefType {
    const MEMORYType* memoryType = nullptr;
    std::vector<BusBlockType> busBlocks = {};  // at least one, all of one size

    std::uint64_t startAddress() const { return busBlocks.front().startAddress; }
    std::uint64_t endAddress() const { return busBlocks.back().endAddress(); }
    std::uint64_t size() const { return endAddress() + 1 - startAddress(); }
};

// One data segment that was placed into an address space.
struct TransformRangeType {
    std::vector<std::uint8_t> bytes;
    std::string fileName;
    std::optional<std::uint32_t> promAddress;
};

// Which addresses have been given data by a file.
struct PlacedData {
    std::uint64_t first, end;  // up to the end, without it
    std::size_t file;          // an index of dataFileNames

    auto operator<=>(const PlacedData&) const = default;
};

struct AddressMapType;

struct AddressSpaceDefType {
    AddressMapType* map = nullptr;
    std::string name;             // behind that of a named map and a dot
    bool wordAddressing = false;  // addresses count the words of lanes, not bytes
    std::uint64_t startAddress = 0, endAddress = 0;
    std::vector<AddressRangeDefType> ranges = {};                           // at least one
    std::multimap<std::uint32_t, TransformRangeType> transformRanges = {};  // by load address
    std::vector<PlacedData> placedData = {};                                // of all segments, in any order

    std::uint32_t typeCode() const { return ranges.front().memoryType->code; }
    bool holds(std::uint64_t address) const { return address >= startAddress && address <= endAddress; }
    std::vector<BitLaneType*> lanes();
    bool hasContent = false;  // all its lanes have it
};

enum class ProcessorType : std::uint32_t {
    Ppc405 = 1,
    Halyard = 2,
    Bollard = 4,
    Ppc440 = 8,
    ConfigProm = 256
};

struct ProcessorWord {
    const char* word;
    ProcessorType type;
};
inline constexpr ProcessorWord kProcessorWords[] = {
    {"PPC405", ProcessorType::Ppc405},         {"HALYARD", ProcessorType::Halyard},
    {"BOLLARD", ProcessorType::Bollard},       {"PPC440", ProcessorType::Ppc440},
    {"CONFIGPROM", ProcessorType::ConfigProm},
};

struct AddressMapType {
    std::string name;  // empty for the spaces that stand outside maps
    ProcessorType processorType = ProcessorType::Ppc405;
    std::uint32_t processorId = 0;
    bool isGenerated = false;                       // for one data segment
    std::vector<AddressSpaceDefType*> spaces = {};  // by end address; of equal ones the later first
    std::optional<std::uint32_t> bootAddress = {};
    bool isBootAddressGiven = false;  // by an option: no program's entry point replaces it

    bool isNamed() const { return !name.empty(); }
};

// A lane that an INIT file has filled.
struct InitFileUse {
    std::string file;  // as it was opened
    const BitLaneType* lane;
    bool countsWords;  // as its addresses do
};

// All that some BMM files describe. Maps, spaces and types stay where they are as long as it lives.
class AddressMappingType {
public:
    AddressMappingType(std::string fileName, const DeviceTableType* device)
        : bmmFileName(std::move(fileName)), device(device) {}
    AddressMappingType(const AddressMappingType&) = delete;

    const std::string bmmFileName;
    const DeviceTableType* const device;  // null: any
    bool generatesMaps = false;           // for data segments that no space holds
    std::uint32_t generatedCount = 0;
    std::vector<std::string> dataFileNames;
    std::vector<InitFileUse> initFileUses;
    std::vector<std::string> lossesOfLanes;  // see warnOfLosses()
    std::set<std::string> toldOverlaps;      // what warnOfLosses() has told of files that overlap
    bool hasNewData = false;                 // since warnOfLosses() was called
    AddressMapType templateMap;              // none of maps()

    // Name and number must be new.
    AddressMapType& addMap(AddressMapType map);
    // Into its map, which may be that of the templates. The name must be new there.
    AddressSpaceDefType& addSpace(AddressSpaceDefType space);
    // Gives all lanes of a space their content, filled with zeros, unless they have it.
    void allocateContent(AddressSpaceDefType& space);
    // MEMORY or a type of the user's.
    MEMORYType& addMemoryType(std::string name, MEMORYType type);

    std::deque<AddressMapType>& maps() { return maps_; }
    const std::deque<AddressMapType>& maps() const { return maps_; }
    // Map by map.
    std::vector<AddressSpaceDefType*> spaces() const;
    std::size_t spaceCount() const { return spacesByName_.size(); }
    const std::deque<MEMORYType>& memoryTypes() const { return memoryTypes_; }

    // Null when there is none.
    AddressMapType* mapByName(const std::string& name) const;
    AddressMapType* mapByProcessorId(std::uint32_t id) const;
    AddressSpaceDefType* spaceByName(const std::string& name) const;
    // Maps and spaces share their names, since data files may be meant for either.
    bool isNameTaken(const std::string& name) const { return mapByName(name) || spaceByName(name); }
    AddressSpaceDefType* templateByName(const std::string& name) const;
    // The latest of this name.
    const MEMORYType* userMemoryType(const std::string& name) const;

private:
    std::span<std::uint8_t> takeMemory(std::uint64_t size);

    std::deque<MemoryContent> contents_;
    std::vector<platform::LazyMemory> memory_;                      // for them
    std::size_t usedMemory_ = 0;                                    // of the last one
    std::unordered_map<std::string_view, BitLaneType*> blockRams_;  // the latest lane of each name
    std::deque<AddressMapType> maps_;
    std::deque<AddressSpaceDefType> spaces_;
    std::deque<MEMORYType> memoryTypes_;
    std::unordered_map<std::string, const MEMORYType*> typesByName_;  // the types' names are these keys
    std::unordered_map<std::string, AddressMapType*> mapsByName_;
    std::unordered_map<std::uint32_t, AddressMapType*> mapsById_;
    std::unordered_map<std::string, AddressSpaceDefType*> spacesByName_, templatesByName_;
};

}  // namespace memmerge
