/*
 * Checks the reading of memory texts and ELF programs and the listings made of ELF files.
 * sectionsOf() writes an input to a file, reads it back and shows the result as one line of text,
 * with a failure shown as its outcome in the same place, so good and bad input share one table.
 * The ELF cases start from a sample built in memory and overwrite header fields at fixed offsets.
 * The dump and the conversion to MEM text are compared by parts of their output.
 */
#include "tools/memmerge/engine/data/Bw_DataFile.h"

#include "tools/memmerge/engine/data/ElfFile.h"
#include "tools/memmerge/engine/testing/EngineTest.h"

namespace memmerge {
namespace {

class DataFiles : public EngineTest {
protected:
    // "@address bytes/bits" for each section, or the outcome of a failure.
    std::string sectionsOf(const std::string& name, const std::string& content) {
        // The name matters as much as the content, since its extension decides how the content is
        // read.
        folder.write(name, content);
        std::string text;
        const std::string outcome = outcomeOf([&] {
            const Bw_DataFile file = readDataFile(name);
            for (const DataSectionInfo& s : file.programSections) {
                text += Port::formatted("@%X %s/%d ", s.loadAddress, hexOf(s.content()), s.bitCount);
            }
        });
        // "0" is the outcome without a failure. Otherwise the text collected so far is dropped for
        // an outcome such as "2: 32".
        return outcome == "0" ? text : outcome;
    }
};

TEST_F(DataFiles, OfTextAreRead) {
    // For the case with macros: its loop runs for i = 0 and 5, W doubles each, and so 0 0 5 5
    // comes before EE 0F from here.
    folder.write("more.h", "EE 0F");
    struct Case {
        std::string name, text, expected;
    };
    // The bits behind the slash tell data from filling: "ABC D 1" is five hex digits, so 20 bits,
    // but shows as the three bytes ABCD10. Nine binary digits show as A580/9. From @FFFFFFFE two
    // bytes still fit below 2^32, and one more digit is refused.
    const Case cases[] = {
        {"a.mem", "@00000010\r\nDEADbeef 0001", "@10 DEADBEEF0001/48 "},
        {"a.mem", "ABC D 1 @5 @5 2/* 3 */4 // 5\n", "@0 ABCD10/20 @5 /0 @5 24/8 "},
        {"a.MIF", "1010 0101 1 @1F 11", "@0 A580/9 @1F C0/2 "},
        {"a.mem", "PACKED F RADIX 2 1 0 1 0 RADIX 16 10", "@0 FA10/16 "},
        {"a.coe", "memory_initialization_radix = 2;\nmemory_initialization_vector = 0001 0010;", "@0 12/8 "},
        {"a.mem", "#define W(x) x x\n#for i 0 ; i < 10 ; i (i + 5)\nW(i)\n#endfor\n#include \"more.h\"\n1A",
         "@0 0055EE0F1A/40 "},
        {"a.mem", "11 22\n#pragma output disabled\n33 44\n#pragma output enabled\n#if 0\n55 66\n#endif\n",
         "@0 1122/16 "},
        {"a.mem", std::string(70000, '7'), "@0 " + std::string(70000, '7') + "/280000 "},
        {"a.mem", "@FFFFFFFE 01 02 ", "@FFFFFFFE 0102/16 "},
        {"a.mem", "#set ADDR (0x100)\n@ADDR 11 @100 22\n#define AT @\nAT 20 AT ADDR",
         "@100 11/8 @100 22/8 @20 /0 @100 /0 "},
        {"a.mem", "#function ROW(a, b)\na #{ b }\n#endfunction\n#define OWN(al) al\n@0 ROW(AB, 34) OWN(c)",
         "@0 AB34C0/20 "},
        {"a.mem", "@FFFFFFFE 01 02 3 ", "2: 32"},
        {"a.mem", "@100000000 01", "2: 32"},
        {"a.mem", "01 0x02", "2: 40"},
        {"a.mem", "01 -2", "2: 40"},
        {"a.mem", "RADIX 10 12", "2: 40"},
        {"a.mem", "RADIX 7 12", "2: 40"},
        {"a.mem", "01 4G 02", "2: 11"},
        {"a.mem", "@ x", "2: 11"},
        {"a.coe", "memory_initialization_vector = 01, 02;", "3: 15"},
        {"a.mem", "RADIX 2", "2: 9"},
        {"a.mem", "", "17: 53"},
        {"a.hex", "01", "10: 3"},
    };
    for (const Case& c : cases) EXPECT_EQ(sectionsOf(c.name, c.text), c.expected) << c.text.substr(0, 80);
}

// The physical and the virtual address differ, so that a result shows which of them was used.
const std::vector<samples::ElfPart> kParts = {{".text", 0x100, 0x8000, "AB"}, {".data", 0x200, 0x9000, "C"}};

// With a little-endian word at this offset.
std::string changed(std::string file, std::size_t offset, std::uint32_t word, std::size_t size = 4) {
    // Works on a copy and puts in as many bytes as it takes out, so that other offsets stay right
    // and calls can be nested. With a size below 4 the low bytes of the word are used, given a
    // little-endian host.
    return file.replace(offset, size, reinterpret_cast<const char*>(&word), size);
}

TEST_F(DataFiles, OfProgramsLoadAtTheirPhysicalAddressesIfTheyHaveAny) {
    EXPECT_EQ(sectionsOf("a.elf", samples::elfFile(kParts)), "@100 4142/16 @200 43/8 ");
    EXPECT_EQ(sectionsOf("a.drf", samples::elfFile(kParts, 0, true)), "@100 4142/16 @200 43/8 ");
    // Both have the physical address 0, so the virtual addresses are used instead.
    EXPECT_EQ(sectionsOf("a.elf", samples::elfFile({{"", 0, 0x8000, "A"}, {"", 0, 0x9000, "B"}})),
              "@8000 41/8 @9000 42/8 ");
}

// The program headers follow the 52 bytes of the ELF header. Each is eight words, 32 bytes, so +4
// is p_offset, +8 p_vaddr, +16 p_filesz and +32 the p_type of the second one.
constexpr std::size_t kSegment = 52;

// Which build attributes would else overwrite at address 0, where the reset code is.
TEST_F(DataFiles, OfProgramsAreTheirLoadableSegments) {
    // With a type other than kLoadable the second segment must be missing from the sections and
    // from the MEM text.
    const std::string file = changed(samples::elfFile(kParts), kSegment + 32, 0x70000003);
    EXPECT_EQ(sectionsOf("a.elf", file), "@100 4142/16 ");
    TextBuffer mem;
    writeElfAsMem(readElf32Tables({"a.elf", file}, 0), mem);
    EXPECT_THAT(mem.text(), EndsWith("\n@00000100\n    41 42\n"));
}

TEST_F(DataFiles, OfProgramsLoseTheirOwnHeadersAndNothingElse) {
    constexpr std::size_t kHeaders = 116, kSectionTable = 32, kInitArray = 14;
    std::string file = samples::elfFile(kParts);
    // The section table ends the sample, and .text is the third header from its end, at 40 bytes
    // each.
    const std::size_t firstSection = file.size() - 3 * 40;
    // The first segment now begins at offset 0 and takes in the headers, 52 + 2 * 32 = 116 bytes.
    // Its p_paddr stays 0x100, so cutting them off moves it to 0x174.
    file = changed(changed(file, kSegment + 4, 0), kSegment + 8, 0x8000 - kHeaders);
    const auto withSize = [](const std::string& whole, std::size_t size) {
        return changed(whole, kSegment + 16, static_cast<std::uint32_t>(size));
    };
    // No section fits into the headers alone, so all 116 bytes go and an empty section is left.
    // With two more bytes .text lies inside and is kept.
    EXPECT_EQ(sectionsOf("a.elf", withSize(file, kHeaders)), "@174 /0 @200 43/8 ");
    EXPECT_EQ(sectionsOf("a.elf", withSize(file, kHeaders + 2)), "@174 4142/16 @200 43/8 ");
    // A section counts by its flag and its bytes, so another type than usual must not cost .text
    // its data.
    EXPECT_EQ(sectionsOf("a.elf", withSize(changed(file, firstSection + 4, kInitArray), kHeaders + 3)),
              "@174 414243/24 @200 43/8 ");
    // A table offset of 0 means no sections, and the size of the headers alone decides where to
    // cut.
    EXPECT_EQ(sectionsOf("a.elf", withSize(changed(file, kSectionTable, 0), kHeaders + 3)),
              "@174 414243/24 @200 43/8 ");
}

TEST_F(DataFiles, OfProgramsWithHostileHeadersAreRefused) {
    const std::string file = samples::elfFile(kParts);
    const std::size_t section = file.size() - 3 * 40;
    std::string repeating = samples::elfFile(std::vector<samples::ElfPart>(40, kParts[0]));
    // Forty segments of 1700 bytes claim 68000 together. It's the limit on repeated use that
    // refuses them, not the end of the file.
    for (std::size_t i = 0; i < 40; ++i) repeating = changed(repeating, 52 + 32 * i + 16, 1600 + 100);
    const std::pair<const char*, std::string> cases[] = {
        {"short", file.substr(0, 51)},
        {"cut", file.substr(0, file.size() - 1)},
        {"magic", changed(file, 1, 'e', 1)},
        {"header size", changed(file, 40, 64, 2)},
        {"segment table", changed(file, 28, 0xFFFFFFF0)},
        {"segment entry size", changed(file, 42, 56, 2)},
        {"segment count", changed(file, 44, 0xFFFF, 2)},
        {"section entry size", changed(file, 46, 0, 2)},
        {"name table", changed(file, 50, 4, 2)},
        {"segment offset", changed(file, 52 + 4, 0xFFFFFFFF)},
        {"segment size", changed(file, 52 + 16, 0xFFFFFFFF)},
        {"name", changed(file, section, 13)},
        {"section size", changed(file, section + 20, 0x10000)},
        {"the same bytes again and again", repeating},
    };
    for (const auto& [name, bytes] : cases) EXPECT_EQ(sectionsOf("a.elf", bytes), "10: 52") << name;
    // The size refused above is accepted once the type is 8, kNoBits, as such a section takes no
    // bytes from the file.
    EXPECT_THAT(sectionsOf("a.elf", changed(changed(file, section + 20, 0x10000), section + 4, 8)),
                StartsWith("@100"));
}

TEST_F(DataFiles, OfProgramsAreDumpedAndConverted) {
    const std::string program =
        samples::elfFile({{".text", 0x100, 0x8000, std::string(5000, 'x')}, {".bss", 0x200, 0x9000, ""}});
    const auto dumped = [&](std::uint32_t flags) {
        TextBuffer text;
        dumpElfFile(readElf32Tables({"a.elf", program}, flags), text, flags);
        return text.text();
    };
    // The two spaces behind "00009000:" tell a line of .text bytes, which must not appear, from
    // the bare address of the empty .bss.
    EXPECT_THAT(
        dumped(kBriefDump),
        testing::AllOf(
            HasSubstr("\n\nMemweave ELF file dump.\n\nFile = \"a.elf\".\n\n\n"
                      "Program header record #0, Size = 0x1388, Alignment = 0x4.\n\n 00008000:   78 78"),
            HasSubstr(" 00008FF0: "), Not(HasSubstr(" 00009000:  ")),
            HasSubstr("#2.  Name = \".bss\", Size = 0x0, Alignment = 0x4.\n\n 00009000:\n\n\n")));
    EXPECT_THAT(
        dumped(kExtendedDump),
        testing::AllOf(
            HasSubstr("\n    Physical load address = 00000100\n    Logical load address  = 00008000\n"
                      "\n    p_type :\n        PT_LOAD (loadable segment)\n\n    p_flags :\n"
                      "        PF_R (readable in memory\n        PF_X (executable in memory)\n\n"),
            HasSubstr("\n    sh_type :\n        SHT_STRTAB (string table)\n\n 0"), HasSubstr(" 00009380: ")));
    TextBuffer mem;
    writeElfAsMem(readElf32Tables({"a.elf", samples::elfFile(kParts)}, 0), mem);
    EXPECT_THAT(
        mem.text(),
        HasSubstr("//     a.elf\n\n\n// Program header record #0, Size = 0x2, at 0x00000100 to 0x00000101.\n"
                  "\n@00000100\n    41 42\n"));
}

}  // namespace
}  // namespace memmerge
