/*
 * Reads the headers of a 32-bit ELF file into tables and turns these into sections to load.
 * ElfReader checks each offset and size against the image while it reads, so content() can later
 * cut its spans without a check. readElf32Tables() then adjusts addresses and cuts headers off,
 * and dataOf() makes the result that the other formats give too. Tables and results refer to bytes
 * of one image, which is moved along and not copied after the tables are made.
 */
#include "tools/memmerge/engine/data/ElfFile.h"

#include <algorithm>
#include <cstring>

#include "platform/ByteReader.h"
#include "tools/memmerge/engine/options/CmdOptions.h"

namespace memmerge {
namespace {

constexpr std::uint8_t kMagic[] = {0x7F, 'E', 'L', 'F'};
constexpr std::size_t kByteOrderIndex = 5, kEntryOffset = 24;
// Each other value of that byte is read as little-endian.
constexpr std::uint8_t kBigEndian = 2;
constexpr std::uint16_t kHeaderSize = 52, kSegmentSize = 32, kSectionSize = 40;

// Segments and names may share their bytes, but not so often that a small file becomes a huge one.
constexpr std::uint64_t kMostUses = 16;

// Fills the tables in one pass over the file. The reader `in_` is shared by all methods, so each
// table begins with moveTo(), and the fields must be read in the order of the file.
class ElfReader {
public:
    explicit ElfReader(ElfTables& tables) : tables_(tables), in_(tables.image) {}

    void read() {
        // The size comes first, since the comparison would read beyond a shorter image.
        require(tables_.image.size() >= kHeaderSize &&
                std::equal(std::begin(kMagic), std::end(kMagic), tables_.image.begin()));
        // Must be known before the first half() or word().
        isBigEndian_ = tables_.image[kByteOrderIndex] == kBigEndian;
        moveTo(kEntryOffset);
        tables_.entry = word();
        const std::uint32_t segmentTable = word(), sectionTable = word();
        word();  // flags
        require(half() == kHeaderSize);
        const std::uint16_t segmentSize = half(), segmentCount = half();
        const std::uint16_t sectionSize = half(), sectionCount = half(), nameSection = half();
        // All header fields have been read by now, as reading a table moves `in_` away from them.
        if (sectionTable != 0 && sectionCount > 0) {
            require(sectionSize == kSectionSize);
            readSections(sectionTable, sectionCount);
            if (nameSection != 0) readNames(nameSection);
        }
        tables_.headersSize = kHeaderSize;
        if (segmentTable != 0 && segmentCount > 0) {
            require(segmentSize == kSegmentSize);
            readSegments(segmentTable, segmentCount);
            // Only a segment table right behind the ELF header counts as part of the leading
            // headers: with two segments 52 + 2 * 32 = 116 bytes.
            if (segmentTable == kHeaderSize) tables_.headersSize += segmentCount * kSegmentSize;
        }
    }

private:
    void require(bool holds) const {
        if (!holds) fail(Result::UnknownFormat, Message::CorruptedFile, tables_.fileName);
    }
    // The sum has 64 bits, since in 32 an offset of 0xFFFFFFF0 and a size of 0x40 would wrap to
    // 0x30 and pass. Nothing is asked of the offset when the size is 0, so content() must not use
    // it then.
    void requireInFile(std::uint64_t offset, std::uint64_t size) const {
        require(size == 0 || offset + size <= tables_.image.size());
    }
    // Adds up over sections, names and segments. A file of 3000 bytes may have 48000 used in all.
    void use(std::uint64_t bytes) { require((usedBytes_ += bytes) <= kMostUses * tables_.image.size()); }

    void moveTo(std::uint64_t offset) {
        in_ = platform::ByteReader(tables_.image);
        in_.skip(offset);
    }
    std::uint16_t half() { return isBigEndian_ ? in_.u16BigEndian() : in_.u16(); }
    std::uint32_t word() { return isBigEndian_ ? in_.u32BigEndian() : in_.u32(); }

    void readSections(std::uint32_t offset, std::uint16_t count) {
        requireInFile(offset, count * kSectionSize);
        for (moveTo(offset); count > 0; --count) {
            // Braces evaluate the calls from left to right, which the order of the fields depends
            // on. Parentheses wouldn't promise that.
            const ElfSection section{word(), word(), word(), word(), word(),
                                     word(), word(), word(), word(), word()};
            // The size of a kNoBits section is one in memory and may exceed the file.
            if (section.sh_type != ElfSection::kNoBits) requireInFile(section.sh_offset, section.sh_size);
            tables_.sections.push_back(section);
            use(tables_.content(section).size());
        }
    }

    void readNames(std::uint16_t index) {
        require(index < tables_.sections.size());
        const std::span<const std::uint8_t> names = tables_.content(tables_.sections[index]);
        for (ElfSection& section : tables_.sections) {
            // Also refuses a name table without content, as no offset is below 0.
            require(section.sh_name < names.size());
            const auto rest = names.subspan(section.sh_name);
            const auto end = std::ranges::find(rest, 0);
            // A name must end inside the table and not run on into the bytes behind it.
            require(end != rest.end());
            section.name.assign(rest.begin(), end);
            use(section.name.size());
        }
    }

    void readSegments(std::uint32_t offset, std::uint16_t count) {
        requireInFile(offset, count * kSegmentSize);
        for (moveTo(offset); count > 0; --count) {
            const ElfSegment segment{word(), word(), word(), word(), word(), word(), word(), word()};
            requireInFile(segment.p_offset, segment.p_filesz);
            tables_.segments.push_back(segment);
            use(segment.p_filesz);
        }
    }

    ElfTables& tables_;
    platform::ByteReader in_;
    bool isBigEndian_ = false;
    std::uint64_t usedBytes_ = 0;
};

bool holds(const ElfSegment& segment, const ElfSection& section) {
    const std::uint64_t sectionEnd = std::uint64_t{section.sh_offset} + section.sh_size;
    const std::uint64_t segmentEnd = std::uint64_t{segment.p_offset} + segment.p_filesz;
    return section.sh_offset >= segment.p_offset && sectionEnd <= segmentEnd;
}

// Expects a segment with p_offset 0, so that an offset in the file is also the distance to cut.
// The start never exceeds p_filesz, as the section lies inside the segment or the minimum below
// sees to it.
void cutHeadersOff(const ElfTables& tables, ElfSegment& segment) {
    std::uint32_t start = UINT32_MAX;  // of its first section
    for (const ElfSection& section : tables.sections) {
        const bool isProgram = section.sh_flags & ElfSection::kAllocated && !tables.content(section).empty();
        if (isProgram && holds(segment, section)) start = std::min(start, section.sh_offset);
    }
    if (start == UINT32_MAX) start = std::min(tables.headersSize, segment.p_filesz);
    segment.p_offset += start;
    segment.p_vaddr += start;
    segment.p_paddr += start;
    segment.p_filesz -= start;
    segment.p_memsz -= start;
}

// The size may be that of a kNoBits section, whose content is empty and whose pointer is null.
DataSectionInfo infoOf(std::uint32_t loadAddress, std::uint32_t virtualAddress, std::uint32_t size,
                       std::span<const std::uint8_t> content) {
    return {loadAddress, virtualAddress, size, std::uint64_t{size} * 8, content.data()};
}

}  // namespace

std::span<const std::uint8_t> ElfTables::content(const ElfSegment& segment) const {
    if (segment.p_filesz == 0) return {};
    return std::span(image).subspan(segment.p_offset, segment.p_filesz);
}

std::span<const std::uint8_t> ElfTables::content(const ElfSection& section) const {
    if (section.sh_size == 0 || section.sh_type == ElfSection::kNoBits) return {};
    return std::span(image).subspan(section.sh_offset, section.sh_size);
}

ElfTables readElf32Tables(InputFile file, std::uint32_t flags) {
    ElfTables tables{std::move(file.name), {file.content.begin(), file.content.end()}};
    ElfReader(tables).read();
    // Isn't called when there are no segments, so front() is fine here.
    const auto loadsLikeFirst = [&tables](const ElfSegment& s) {
        return s.p_paddr == tables.segments.front().p_paddr;
    };
    // Decided before the loop, which changes the physical addresses that are compared.
    const bool loadsAtVirtual =
        !(flags & kExtendedDump) && std::ranges::all_of(tables.segments, loadsLikeFirst);
    for (ElfSegment& segment : tables.segments) {
        // Comes before the cut, which moves both addresses on: a p_vaddr of 0x7F8C with 116 bytes
        // of headers ends as 0x8000 in both.
        if (loadsAtVirtual) segment.p_paddr = segment.p_vaddr;
        if (!(flags & kRawDump) && segment.p_offset == 0) cutHeadersOff(tables, segment);
    }
    return tables;
}

Bw_DataFile dataOf(ElfTables tables) {
    Bw_DataFile file;
    for (const ElfSegment& segment : tables.segments) {
        if (segment.p_type != ElfSegment::kLoadable) continue;
        file.programSections.push_back(
            infoOf(segment.p_paddr, segment.p_vaddr, segment.p_filesz, tables.content(segment)));
    }
    for (const ElfSection& section : tables.sections) {
        // Sections have no physical address in ELF, so the load address is 0.
        file.sections.push_back(infoOf(0, section.sh_addr, section.sh_size, tables.content(section)));
        file.sections.back().name = section.name;
    }
    file.fileName = std::move(tables.fileName);
    file.startupAddress = tables.entry;
    // Moving a vector keeps its buffer, so the pointers taken above stay valid.
    file.image = std::move(tables.image);
    return file;
}

}  // namespace memmerge
