#pragma once

#include <optional>
#include <string>

#include "tools/memmerge/engine/data/Bw_DataFile.h"
#include "tools/memmerge/engine/mapping/Selection.h"
#include "tools/memmerge/engine/options/CmdOptions.h"

// Placing data into a mapping. After a failure, what was placed before stays.
namespace memmerge {

// Places data files, one after the other. A segment goes into each space that holds its load address.
class Translation {
public:
    // Into all spaces of the mapping, and into new ones where it generates maps.
    Translation(AddressMappingType& mapping, bool ignoresUndefinedRanges);
    // Files without tags go into these spaces only.
    Translation(AddressMappingType& mapping, Selection spaces, bool ignoresUndefinedRanges);

    // A segment that no space takes is a failure, unless that is ignored or this or an earlier file had tags;
    // also then none may begin below a space and reach into it. Answers a message when the file has data and
    // none of it found a place.
    std::string place(const Bw_DataFile& file, const BDSwitchDataType& clauses);

private:
    struct Segment;

    const AddressSpaceDefType* placeSegment(const Segment& segment, const Selection& spaces);
    void placeInto(AddressSpaceDefType& space, const Segment& segment);
    void requireOutside(const Selection& spaces, const Segment& segment) const;
    [[noreturn]] void refuse(const AddressSpaceDefType& space, const Segment& segment) const;
    std::optional<std::uint32_t> takePromAddress(const Segment& segment);

    AddressMappingType& mapping_;
    Selection spaces_;
    bool generatesMaps_ = false;
    bool ignoresUndefinedRanges_;

    // Segments follow each other in a PROM with the gaps that they have in their file; files without gaps.
    std::optional<std::uint64_t> nextPromAddress_;
    std::optional<std::uint32_t> givenPromAddress_;  // until the first segment that is placed has it
};

// Places the files of the "-bd" options. Answers a message for each of which nothing found a place.
[[nodiscard]] std::vector<std::string> translateDataFileOptions(const CmdOptionsType& options,
                                                                Translation translation);

// Warns, once, of data that lanes had no room for all bits of, and of each two files that overlap in an
// address space. Whoever hands on what lanes hold calls this first. The segments themselves, which a PROM
// gets, have lost nothing.
void warnOfLosses(AddressMappingType& mapping);

}  // namespace memmerge
