#include "tools/memmerge/engine/translation/Translation.h"

#include <algorithm>

#include "tools/memmerge/engine/bmm/BmmParser.h"
#include "tools/memmerge/engine/translation/LaneWords.h"

namespace memmerge {
namespace {

std::uint64_t lastAddressOf(const DataSectionInfo& section) {
    return std::uint64_t{section.loadAddress} + section.byteCount - 1;
}

Selection spacesOfBmmFiles(const AddressMappingType& mapping) {
    Selection spaces = mapping.spaces();
    std::erase_if(spaces, [](const AddressSpaceDefType* space) { return space->map->isGenerated; });
    return spaces;
}

// Where addresses count words, the data is counted in bus words of whole hexadecimal digits.
bool endsInside(const AddressSpaceDefType& space, const DataSectionInfo& section) {
    if (!space.wordAddressing) return space.holds(lastAddressOf(section));
    const auto busDigits =
        static_cast<std::uint64_t>(space.ranges.front().busBlocks.front().busWidth() + 3) / 4;
    return section.loadAddress + section.bitCount / 4 / busDigits <= space.endAddress + 1;
}

// How many bits of a data file an address stands for.
std::uint64_t bitsPerAddress(const AddressSpaceDefType& space) {
    return space.wordAddressing ? sourceWidth(space.ranges.front().busBlocks.front().lanes.front()) : 8;
}

// Whether it begins below the space and has data for it.
bool reachesInto(const AddressSpaceDefType& space, const DataSectionInfo& section) {
    return section.loadAddress < space.startAddress &&
           (space.startAddress - section.loadAddress) * bitsPerAddress(space) < section.bitCount;
}

// The bytes between two segments of a file, the first of which this space has taken. The addresses of an ELF
// file, which alone has a startup address, count bytes here in any case.
std::uint64_t gapBetween(const AddressSpaceDefType& space, const Bw_DataFile& file,
                         const DataSectionInfo& first, const DataSectionInfo& second) {
    const std::uint64_t bits = file.startupAddress ? 8 : bitsPerAddress(space);
    const std::uint64_t end = first.loadAddress * bits / 8 + first.byteCount;
    return std::max(second.loadAddress * bits / 8, end) - end;
}

// How many addresses this many bits of a data file fill.
std::uint64_t countAddresses(const BitLaneType& lane, bool countsWords, std::uint64_t bits) {
    const auto width = static_cast<std::uint64_t>(lane.width());
    const std::uint64_t divisor = sourceWidth(lane) * (countsWords ? width : 8);
    return (bits * width + divisor - 1) / divisor;
}

// Answers the address behind the data, or nothing when not all of it finds room.
std::optional<std::uint64_t> placeBits(AddressSpaceDefType& space, std::uint64_t address,
                                       SourceBits& source) {
    for (AddressRangeDefType& range : space.ranges) {
        while (address <= range.endAddress() && range.size() > 0) {
            BusBlockType& block =
                range.busBlocks[(address - range.startAddress()) / range.busBlocks.front().size];
            const std::uint64_t before = source.position;
            if (!dealWords(block.lanes, {address - block.startAddress, block.size, space.wordAddressing},
                           source))
                return std::nullopt;
            if (source.isEmpty()) {
                return address +
                       countAddresses(block.lanes.front(), space.wordAddressing, source.position - before);
            }
            address = block.endAddress() + 1;
        }
    }
    return std::nullopt;
}

// The record of a segment with this address and size that has no place in a PROM, or a new one.
TransformRangeType& recordFor(AddressSpaceDefType& space, const DataSectionInfo& section) {
    auto& records = space.transformRanges;
    const bool isLast = !records.empty() && records.rbegin()->first < section.loadAddress;
    auto [first, behind] =
        isLast ? std::pair(records.end(), records.end()) : records.equal_range(section.loadAddress);
    const auto same = std::find_if(first, behind, [&section](const auto& record) {
        return record.second.bytes.size() == section.byteCount && !record.second.promAddress;
    });
    if (same != behind) return same->second;
    // Before others of its address, but the first of all stays the first.
    if (first == records.begin() && first != behind) ++first;
    return records.emplace_hint(first, section.loadAddress, TransformRangeType())->second;
}

// The pairs of files that share addresses. Where two segments begin and end alike, one takes the place of the
// other, which is no overlap.
std::set<std::pair<std::size_t, std::size_t>> findOverlaps(std::vector<PlacedData>& data) {
    std::ranges::sort(data);
    std::set<std::pair<std::size_t, std::size_t>> overlaps;
    std::map<std::size_t, std::uint64_t> ends;  // of the files whose data reaches the next addresses
    for (auto next = data.begin(); next != data.end();) {
        const std::uint64_t first = next->first, end = next->end;
        const auto behind = std::upper_bound(next, data.end(), PlacedData{first, end, SIZE_MAX});
        const std::span sameAddresses(next, behind);
        std::erase_if(ends, [first](const auto& other) { return other.second <= first; });
        for (const PlacedData& segment : sameAddresses) {
            for (const auto& other : ends) {
                if (other.first != segment.file) overlaps.insert(std::minmax(other.first, segment.file));
            }
        }
        for (const PlacedData& segment : sameAddresses)
            ends[segment.file] = std::max(ends[segment.file], end);
        next = behind;
    }
    return overlaps;
}

void setBootAddress(AddressMapType& map, const Bw_DataFile& file, const BDSwitchDataType& clauses) {
    if (map.isBootAddressGiven) return;
    const std::optional<std::uint32_t> address =
        clauses.bootAddress ? clauses.bootAddress : file.startupAddress;
    if (clauses.boots && !address) fail(Result::NoBootAddress, Message::NoBootAddress, file.fileName);
    if (address) map.bootAddress = address;
    map.isBootAddressGiven = clauses.boots;
}

}  // namespace

struct Translation::Segment {
    const Bw_DataFile& file;
    std::size_t fileIndex;  // among the mapping's dataFileNames
    const BDSwitchDataType& clauses;
    std::size_t index;
    const DataSectionInfo& section;
    std::uint64_t gap;  // in bytes, behind the file's last segment that was placed
};

Translation::Translation(AddressMappingType& mapping, bool ignoresUndefinedRanges)
    : Translation(mapping, spacesOfBmmFiles(mapping), ignoresUndefinedRanges) {
    generatesMaps_ = mapping.generatesMaps;
}

Translation::Translation(AddressMappingType& mapping, Selection spaces, bool ignoresUndefinedRanges)
    : mapping_(mapping), spaces_(std::move(spaces)), ignoresUndefinedRanges_(ignoresUndefinedRanges) {}

std::string Translation::place(const Bw_DataFile& file, const BDSwitchDataType& clauses) {
    std::vector<std::string>& names = mapping_.dataFileNames;
    const auto fileIndex = static_cast<std::size_t>(std::ranges::find(names, file.fileName) - names.begin());
    if (fileIndex == names.size()) names.push_back(file.fileName);
    if (file.programSections.empty()) fail(Result::BadData, Message::NoSectionData, file.fileName);
    const Selection spaces = clauses.tags.empty() ? spaces_ : selectByNames(mapping_, clauses.tags);
    ignoresUndefinedRanges_ |= !clauses.tags.empty();
    if (clauses.startAddress) givenPromAddress_ = clauses.startAddress;
    const AddressSpaceDefType* previousSpace = nullptr;  // the last one that took the previous segment
    const DataSectionInfo *previous = nullptr, *firstLeft = nullptr;
    for (std::size_t i = 0; i < file.programSections.size(); ++i) {
        const DataSectionInfo& section = file.programSections[i];
        if (section.byteCount == 0) continue;
        const std::uint64_t gap = previous ? gapBetween(*previousSpace, file, *previous, section) : 0;
        const Segment segment{file, fileIndex, clauses, i, section, gap};
        if (const AddressSpaceDefType* const space = placeSegment(segment, spaces)) {
            previousSpace = space;
            previous = &section;
        } else if (ignoresUndefinedRanges_) {
            requireOutside(spaces, segment);
            if (!firstLeft) firstLeft = &section;
        } else {
            fail(Result::NoAddressSpace, Message::NoSpaceForSegment, i, mapping_.bmmFileName, i,
                 section.loadAddress, lastAddressOf(section));
        }
    }
    if (previous || !firstLeft) return {};
    return Port::formatted(
        "Nothing of data file '%s' is merged.\n    It begins at 0x%08lX, where '%s' has no address space for "
        "it.",
        file.fileName, firstLeft->loadAddress, mapping_.bmmFileName);
}

// Answers the last space that takes it, null when none does.
const AddressSpaceDefType* Translation::placeSegment(const Segment& segment, const Selection& spaces) {
    const DataSectionInfo& section = segment.section;
    const auto holdsIt = [&section](const AddressSpaceDefType* space) {
        return space->holds(section.loadAddress);
    };
    if (generatesMaps_ && std::ranges::none_of(spaces_, holdsIt)) {
        AddressSpaceDefType& space =
            generateSpaceForSegment(mapping_, segment.file.fileName, section.loadAddress, section.byteCount);
        placeInto(space, segment);
        return &space;
    }
    const AddressSpaceDefType* taker = nullptr;
    for (AddressSpaceDefType* const space : spaces) {
        if (!holdsIt(space)) continue;
        placeInto(*space, segment);
        taker = space;
    }
    return taker;
}

void Translation::refuse(const AddressSpaceDefType& space, const Segment& segment) const {
    fail(Result::OutOfRoom, Message::SegmentOutOfBounds, mapping_.bmmFileName, space.name, space.startAddress,
         space.endAddress, segment.index, segment.section.loadAddress, lastAddressOf(segment.section));
}

void Translation::requireOutside(const Selection& spaces, const Segment& segment) const {
    for (const AddressSpaceDefType* const space : spaces) {
        if (reachesInto(*space, segment.section)) refuse(*space, segment);
    }
}

void Translation::placeInto(AddressSpaceDefType& space, const Segment& segment) {
    const DataSectionInfo& section = segment.section;
    if (!endsInside(space, section)) refuse(space, segment);
    const std::optional<std::uint32_t> promAddress = takePromAddress(segment);
    setBootAddress(*space.map, segment.file, segment.clauses);
    mapping_.allocateContent(space);
    SourceBits source{section.content(), 0, section.bitCount};
    const std::optional<std::uint64_t> end = placeBits(space, section.loadAddress, source);
    if (!end) refuse(space, segment);
    space.placedData.push_back({section.loadAddress, *end, segment.fileIndex});
    mapping_.hasNewData = true;
    if (source.hasLostBits) {
        const BitLaneType& lane = space.ranges.front().busBlocks.front().lanes.front();
        mapping_.lossesOfLanes.push_back(
            Port::formatted("Data file '%s' loses bits: of each %ld the lanes of '%s' take %ld.",
                            segment.file.fileName, sourceWidth(lane), space.name, lane.width()));
    }
    TransformRangeType& record = recordFor(space, section);
    record.bytes.assign(section.content().begin(), section.content().end());
    record.fileName = segment.file.fileName;
    record.promAddress = promAddress;
}

std::optional<std::uint32_t> Translation::takePromAddress(const Segment& segment) {
    const DataSectionInfo& section = segment.section;
    if (!givenPromAddress_ && !nextPromAddress_) return std::nullopt;
    const std::uint64_t address = givenPromAddress_ ? *givenPromAddress_ : *nextPromAddress_ + segment.gap;
    if (address + section.byteCount > kAddressCount)
        fail(Result::BadData, Message::SegmentBeyondAddresses, address);
    givenPromAddress_.reset();
    nextPromAddress_ = address + section.byteCount;
    return static_cast<std::uint32_t>(address);
}

std::vector<std::string> translateDataFileOptions(const CmdOptionsType& options, Translation translation) {
    std::vector<std::string> messages;
    for (const BDSwitchDataType& data : options.dataFiles) {
        std::string message = translation.place(readDataFile(data.file), data);
        if (!message.empty()) messages.push_back(std::move(message));
    }
    return messages;
}

void warnOfLosses(AddressMappingType& mapping) {
    for (const std::string& loss : std::exchange(mapping.lossesOfLanes, {}))
        listWarning(Message::Verbatim, loss);
    if (!std::exchange(mapping.hasNewData, false)) return;
    for (AddressSpaceDefType* const space : mapping.spaces()) {
        for (const auto& [earlier, later] : findOverlaps(space->placedData)) {
            const std::string overlap = Port::formatted(
                "Data files '%s' and '%s' overlap in address space '%s'.\n    One overwrites the other "
                "there.",
                mapping.dataFileNames[earlier], mapping.dataFileNames[later], space->name);
            if (mapping.toldOverlaps.insert(overlap).second) listWarning(Message::Verbatim, overlap);
        }
    }
}

}  // namespace memmerge
