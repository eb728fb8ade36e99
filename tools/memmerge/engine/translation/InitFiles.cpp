/*
 * Fills memory lanes from their init files and later decides whether a file that was read can be
 * replaced without changing what it gave. loadInitFiles() records each use in
 * mapping.initFileUses; ReadFiles groups these uses and the data files by the file they lead to,
 * and isReplaceable() tries a new text against them.
 */
#include "tools/memmerge/engine/translation/InitFiles.h"

#include <algorithm>

#include "tools/memmerge/engine/data/Bw_DataFile.h"
#include "tools/memmerge/engine/data/MemFile.h"
#include "tools/memmerge/engine/messages/Messages.h"
#include "tools/memmerge/engine/translation/LaneWords.h"

namespace memmerge {
namespace {

std::uint64_t addressesOf(const BitLaneType& lane, bool countsWords) {
    const std::uint64_t depth = lane.content->data.size() * 8 / lane.dataWidth();
    // Multiplied before the division by 8, since width / 8 would be 0 for lanes narrower than a
    // byte: 4096 words of 4 bits are 2048 bytes.
    return countsWords ? depth : depth * static_cast<std::uint64_t>(lane.width()) / 8;
}

// True only if all bits of the section found a place; a remainder means that it runs out of the
// lane.
bool place(const DataSectionInfo& section, BitLaneType& lane, bool countsWords) {
    SourceBits source{section.content(), 0, section.bitCount};
    return dealWords({&lane, 1}, {section.loadAddress, addressesOf(lane, countsWords), countsWords},
                     source) &&
           source.isEmpty();
}

void loadInitFile(AddressMappingType& mapping, BitLaneType& lane, bool countsWords,
                  const std::string& startText) {
    const Bw_DataFile file = readDataFile(lane.initFile, startText);
    mapping.initFileUses.push_back({file.fileName, &lane, countsWords});
    for (std::size_t i = 0; i < file.programSections.size(); ++i) {
        const DataSectionInfo& section = file.programSections[i];
        if (place(section, lane, countsWords)) continue;
        fail(Result::OutOfRoom, Message::SegmentOutOfBounds, mapping.bmmFileName, lane.name, 0,
             static_cast<std::uint32_t>(addressesOf(lane, countsWords) - 1), i, section.loadAddress,
             std::uint64_t{section.loadAddress} + section.byteCount - 1);
    }
}

// Deals the sections into zeroed buffers through a copy of the lane, which leaves the real content
// alone. A byte that the file doesn't set counts as zero, so it has to be zero at present too.
bool givesPresentContent(const Bw_DataFile& file, const InitFileUse& use) {
    const MemoryContent& present = *use.lane->content;
    std::vector<std::uint8_t> data(present.data.size()), parity(present.parity.size());
    MemoryContent content{data, parity};
    BitLaneType lane = *use.lane;
    lane.content = &content;
    return std::ranges::all_of(
               file.programSections,
               [&](const DataSectionInfo& section) { return place(section, lane, use.countsWords); }) &&
           std::ranges::equal(data, present.data) && std::ranges::equal(parity, present.parity);
}

// Sections are compared in their order, so the same bytes cut into other sections count as
// different.
bool haveSameData(const Bw_DataFile& a, const Bw_DataFile& b) {
    return std::ranges::equal(
        a.programSections, b.programSections, [](const DataSectionInfo& one, const DataSectionInfo& other) {
            return one.loadAddress == other.loadAddress && one.bitCount == other.bitCount &&
                   std::ranges::equal(one.content(), other.content());
        });
}

}  // namespace

void loadInitFiles(AddressMappingType& mapping, const std::string& startText) {
    for (AddressSpaceDefType* const space : mapping.spaces()) {
        for (BitLaneType* const lane : space->lanes()) {
            if (lane->initFile.empty()) continue;
            // Comes first, because placing a section needs the lane's content and its size.
            mapping.allocateContent(*space);
            loadInitFile(mapping, *lane, space->wordAddressing, startText);
        }
    }
}

ReadFiles::ReadFiles(const AddressMappingType& mapping) {
    for (const std::string& file : mapping.dataFileNames) uses_[platform::replacedFile(file)].dataFile = file;
    // Keeps pointers into mapping.initFileUses, so the mapping has to outlive this object and that
    // list mustn't grow meanwhile.
    for (const InitFileUse& use : mapping.initFileUses)
        uses_[platform::replacedFile(use.file)].lanes.push_back(&use);
}

// The file has to be one that was read, as at() throws for others. A data file is read anew for
// the comparison, so ask before it is overwritten.
bool ReadFiles::isReplaceable(const std::string& file, std::string text) const {
    const Uses& uses = uses_.at(platform::replacedFile(file));
    const Bw_DataFile replacement = readMemFile({file, std::move(text)}, 16);
    return std::ranges::all_of(
               uses.lanes, [&](const InitFileUse* use) { return givesPresentContent(replacement, *use); }) &&
           (uses.dataFile.empty() || haveSameData(replacement, readDataFile(uses.dataFile)));
}

}  // namespace memmerge
