#pragma once

#include <cstdint>
#include <string>
#include <vector>

// Inputs for the merging of programs into memories.
namespace samples {

struct ElfPart {
    std::string name;
    std::uint32_t physicalAddress, virtualAddress;
    std::string bytes;
};

// A 32-bit program with one segment and one section for each part, and a table of names. The segment table
// follows the header, and the section table is the end of the file.
inline std::string elfFile(const std::vector<ElfPart>& parts, std::uint32_t entry = 0,
                           bool isBigEndian = false) {
    const auto fields = [isBigEndian](unsigned size, std::initializer_list<std::size_t> values) {
        std::string bytes;
        for (const std::size_t value : values) {
            for (unsigned i = 0; i < size; ++i)
                bytes += static_cast<char>(value >> 8 * (isBigEndian ? size - 1 - i : i));
        }
        return bytes;
    };
    const std::size_t start = 52 + 32 * parts.size();
    std::string segments, sections(40, '\0'), content, names(1, '\0');
    for (const auto& [name, physical, address, bytes] : parts) {
        segments +=
            fields(4, {1, start + content.size(), address, physical, bytes.size(), bytes.size(), 5, 4});
        sections +=
            fields(4, {names.size(), 1, 6, address, start + content.size(), bytes.size(), 0, 0, 4, 0});
        content += bytes;
        names += name + '\0';
    }
    sections += fields(4, {0, 3, 0, 0, start + content.size(), names.size(), 0, 0, 1, 0});
    content += names;
    return std::string(
               "\x7F"
               "ELF\1") +
           (isBigEndian ? '\2' : '\1') + '\1' + std::string(9, '\0') + fields(2, {2, 3}) +
           fields(4, {1, entry, 52, start + content.size(), 0}) +
           fields(2, {52, 32, parts.size(), 40, parts.size() + 2, parts.size() + 1}) + segments + content +
           sections;
}

// A bus block of `count` lanes, "name0" and so on, the highest bits first. Each has the clause that goes with
// it.
inline std::string busBlock(const std::string& name, int count, int width,
                            const std::vector<std::string>& clauses = {}) {
    std::string text = "BUS_BLOCK\n";
    for (int i = 0; i < count; ++i) {
        const int low = (count - 1 - i) * width;
        text += "  " + name + std::to_string(i) + " [" + std::to_string(low + width - 1) + ':' +
                std::to_string(low) + "] " + (clauses.empty() ? "" : clauses.at(i)) + ";\n";
    }
    return text + "END_BUS_BLOCK;\n";
}

// `heading` is the name, the type and the addresses.
inline std::string addressSpace(const std::string& heading, const std::string& body) {
    return "ADDRESS_SPACE " + heading + '\n' + body + "END_ADDRESS_SPACE;\n";
}

// A memory map with one of everything.
inline const std::string kRichMap = R"(#define BASE 0x10000
DEFINE_MEMORY_TYPE flash [0x666] 8 16;
ADDRESS_TEMPLATE pair RAMB16 [0x1000]
  BUS_BLOCK high [15:8] INPUT = "my data.mem"; low [0:7]; END_BUS_BLOCK;
END_ADDRESS_TEMPLATE;
ADDRESS_MAP cpu HALYARD 3
  ADDRESS_SPACE boot COMBINED [BASE:BASE + 0x10FF]
    ADDRESS_RANGE RAMB18
      BUS_BLOCK */top/u1.ram[3] [35:0] LOC = X1Y2 OUTPUT = out/a.mem; END_BUS_BLOCK;
    END_ADDRESS_RANGE;
    ADDRESS_RANGE RAMB16
      BUS_BLOCK /top/2/ram RAMB16 [31:0] [0:511] PLACED = X0Y1; END_BUS_BLOCK;
    END_ADDRESS_RANGE;
  END_ADDRESS_SPACE;
  ADDRESS_BLOCK rom flash [0:0x665]
    BUS_BLOCK rom [7:0]; END_BUS_BLOCK;
  END_ADDRESS_SPACE;
END_ADDRESS_MAP;
ADDRESS_MAP idle PPC440 4 END_ADDRESS_MAP;
ADDRESS_SPACE words RAMB18 WORD_ADDRESSING [0x20000:0x20FFF]
#for i 0 ; i < 2 ; i (i + 1)
  BUS_BLOCK w[i] [8:0]; END_BUS_BLOCK;
#endfor
END_ADDRESS_SPACE;
ADDRESS_SPACE ddr MEMORY [0x40000000:0x401FFFFF]
  BUS_BLOCK ddr [31:0]; END_BUS_BLOCK;
END_ADDRESS_SPACE;
ADDRESS_INSTANCE pair left [0x30000] top/left;
)";

}  // namespace samples
