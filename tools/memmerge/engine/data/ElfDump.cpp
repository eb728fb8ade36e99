/*
 * Turns the tables of an ELF file into text, either as a listing for people or as a MEM file. The
 * listing goes through the segments and then the sections, each with a heading, details if
 * kExtendedDump is set, and a hex dump at its virtual address. The MEM file has just the loadable
 * segments that hold bytes, at their physical addresses. Both take the bytes from
 * ElfTables::content() and change nothing in the tables.
 */
#include "tools/memmerge/engine/data/ElfFile.h"
#include "tools/memmerge/engine/options/CmdOptions.h"
#include "tools/memmerge/engine/output/MemText.h"

namespace memmerge {
namespace {

// A brief dump shows at most 4096 / 16 = 256 lines of each content.
constexpr std::size_t kBriefBytes = 4096, kBytesPerLine = 16;
// Leaves the top four bits of p_flags.
constexpr unsigned kProcessorFlagsShift = 28;

// By their numbers. Scripts look for these lines, so their brackets stay as they are.
constexpr const char* kSegmentTypes[] = {
    "PT_NULL (inactive element)",
    "PT_LOAD (loadable segment)",
    "PT_DYNAMIC (dynamic linking information)",
    "PT_INTERP (interpreter file path)",
    "PT_NOTE (size and location offset of auxiliary information)",
    "PT_SHLIB (undefined, program specific)",
    "PT_PHDR (program header size and location offset)",
    "PT_NUM (????????????]",
};
// The position is the value of sh_type, so an entry can't be left out or moved without renaming
// those behind it.
constexpr const char* kSectionTypes[] = {
    "SHT_NULL (inactive section)",
    "SHT_PROGBITS (program defined)",
    "SHT_SYMTAB (symbol table)",
    "SHT_STRTAB (string table)",
    "SHT_RELA (relocation entries with explicit append)",
    "SHT_HASH (symbol hash table)",
    "SHT_DYNAMIC (dynamic linking information)",
    "SHT_NOTE (file information)",
    "SHT_NOBITS (no bits defined in ELF file)",
    "SHT_REL (relocation entries without explicit append)",
    "SHT_SHLIB (undefined, program specific)",
    "SHT_DYNSYM (dynamic symbol table)",
    "SHT_NUM (???????????]",
};

struct FlagLine {
    std::uint32_t bit;
    const char* text;
};
constexpr FlagLine kSegmentFlags[] = {
    {4, "PF_R (readable in memory"}, {2, "PF_W (writable in memory)"}, {1, "PF_X (executable in memory)"}};
constexpr FlagLine kSectionFlags[] = {{1, "SHF_WRITE (writable in memory)"},
                                      {2, "SHF_ALLOC (occupies space in memory"},
                                      {4, "SHF_EXECINSTR (executable machine instructions)"}};

void printType(TextOutput& output, const char* field, std::span<const char* const> lines,
               std::uint32_t type) {
    // A type beyond the table, such as 14 for a section, gets the heading with no line below it.
    output.print("\n    %s :\n", field);
    if (type < lines.size()) output.print("        %s\n", lines[type]);
}

void printFlags(TextOutput& output, const char* field, std::span<const FlagLine> lines, std::uint32_t flags) {
    // Flags of 0 print nothing at all, while flags with unknown bits only still print the heading.
    if (flags != 0) output.print("\n    %s :\n", field);
    for (const FlagLine& line : lines) {
        if (flags & line.bit) output.print("        %s\n", line.text);
    }
}

void printContent(TextOutput& output, std::uint32_t address, std::span<const std::uint8_t> bytes,
                  std::uint32_t flags) {
    output.write("\n");
    // Without bytes there would be no line to show the address, so it's printed alone. This is
    // also the case for kNoBits sections, whatever size their heading gives.
    if (bytes.empty()) output.print(" %08lX:\n", address);
    // Only the bytes shown are cut, and the heading keeps the full size.
    if (flags & kBriefDump) bytes = bytes.first(std::min(bytes.size(), kBriefBytes));
    dumpHexBytes(output, HexStyle::WithAddressesAndCharacters, address, bytes, kBytesPerLine);
    output.write("\n\n");
}

void printDetails(TextOutput& output, const ElfSegment& segment) {
    output.print("\n    Physical load address = %08lX", segment.p_paddr);
    output.print("\n    Logical load address  = %08lX\n", segment.p_vaddr);
    printType(output, "p_type", kSegmentTypes, segment.p_type);
    printFlags(output, "p_flags", kSegmentFlags, segment.p_flags);
    // Comes under the heading of printFlags(), which is there whenever one of these bits is set.
    // Flags of 0xA0000005 give 0x0A here, below the lines for readable and executable.
    if (const std::uint32_t specific = segment.p_flags >> kProcessorFlagsShift) {
        output.print("        0x%02X (processor specific flags)\n", specific);
    }
}

}  // namespace

void dumpElfFile(const ElfTables& tables, TextOutput& output, std::uint32_t flags) {
    writeListingBanner(
        output, "",
        Port::formatted("\n\n%s ELF file dump.\n\nFile = \"%s\".\n\n", "Memweave", tables.fileName));
    // Segments of all types are listed, also those that writeElfAsMem() leaves out.
    for (std::size_t i = 0; i < tables.segments.size(); ++i) {
        const ElfSegment& segment = tables.segments[i];
        output.print("Program header record #%ld, Size = 0x%lX, Alignment = 0x%lX.\n", i, segment.p_filesz,
                     segment.p_align);
        if (flags & kExtendedDump) printDetails(output, segment);
        printContent(output, segment.p_vaddr, tables.content(segment), flags);
    }
    // Entry 0 of an ELF section table is reserved and describes no section. With an empty table
    // the loop doesn't run either.
    for (std::size_t i = 1; i < tables.sections.size(); ++i) {
        const ElfSection& section = tables.sections[i];
        output.print("Section header record #%ld.  Name = \"%s\", Size = 0x%lX, Alignment = 0x%lX.\n", i,
                     section.name, section.sh_size, section.sh_addralign);
        if (flags & kExtendedDump) {
            printType(output, "sh_type", kSectionTypes, section.sh_type);
            printFlags(output, "sh_flags", kSectionFlags, section.sh_flags);
        }
        printContent(output, section.sh_addr, tables.content(section), flags);
    }
}

void writeElfAsMem(const ElfTables& tables, TextOutput& output) {
    writeMemHeader(output, "//", "MEM file");
    output.print("//     %s\n", tables.fileName);
    for (std::size_t i = 0; i < tables.segments.size(); ++i) {
        const ElfSegment& segment = tables.segments[i];
        // An empty segment has no last address: the "- 1" below would put it before the first. Two
        // bytes at 0x100 give 0x100 to 0x101.
        if (segment.p_type != ElfSegment::kLoadable || segment.p_filesz == 0) continue;
        output.print("\n\n// Program header record #%ld, Size = 0x%lX, at 0x%08lX to 0x%08lX.\n", i,
                     segment.p_filesz, segment.p_paddr, segment.p_paddr + segment.p_filesz - 1);
        writeMemData(output, segment.p_paddr, {.data = tables.content(segment), .dataWidth = 8}, 0,
                     segment.p_filesz);
    }
}

}  // namespace memmerge
