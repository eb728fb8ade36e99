#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "tools/memmerge/engine/data/Bw_DataFile.h"
#include "tools/memmerge/engine/files/Files.h"

// Programs in the 32-bit ELF format, of either byte order. Fields have the names of the standard.
namespace memmerge {

struct ElfSegment {
    static constexpr std::uint32_t kLoadable = 1;  // a type; others describe parts of the file and of these

    std::uint32_t p_type, p_offset, p_vaddr, p_paddr, p_filesz, p_memsz, p_flags, p_align;
};

struct ElfSection {
    static constexpr std::uint32_t kNoBits = 8;     // a type
    static constexpr std::uint32_t kAllocated = 2;  // a flag

    std::uint32_t sh_name, sh_type, sh_flags, sh_addr, sh_offset, sh_size, sh_link, sh_info, sh_addralign,
        sh_entsize;
    std::string name = {};
};

// All that its tables point to lies in the image.
struct ElfTables {
    std::string fileName;
    std::vector<std::uint8_t> image;
    std::uint32_t entry = 0;
    std::uint32_t headersSize = 0;  // of the headers that the file begins with
    std::vector<ElfSegment> segments = {};
    std::vector<ElfSection> sections = {};

    std::span<const std::uint8_t> content(const ElfSegment& segment) const;
    std::span<const std::uint8_t> content(const ElfSection& section) const;  // empty for kNoBits
};

// Two things are adjusted. When all segments have one physical address, as a single one has, they load at
// their virtual addresses, unless the flags have kExtendedDump. A segment that begins with the file's headers
// is cut to begin with its first section, or right behind them if it has none, unless they have kRawDump.
ElfTables readElf32Tables(InputFile file, std::uint32_t flags);

// Each loadable segment is a program section.
Bw_DataFile dataOf(ElfTables tables);

// Headers and contents, as the flags of "-d" say.
void dumpElfFile(const ElfTables& tables, TextOutput& output, std::uint32_t flags);
// The loadable segments as a MEM file of bytes.
void writeElfAsMem(const ElfTables& tables, TextOutput& output);

}  // namespace memmerge
