/*
 * Turns a mapping back into the text of a memory map. The text is built in memory by one pass from
 * the outside in: user memory types, templates, then maps with their spaces, ranges, bus blocks
 * and lanes. Each level widens the shared indentation for as long as its scope lasts. Only the
 * finished text replaces the file, so a failure on the way doesn't leave half a map behind.
 */
#include "tools/memmerge/engine/bmm/BmmWriter.h"

#include <algorithm>

#include "tools/memmerge/engine/files/FileNames.h"
#include "tools/memmerge/engine/files/Files.h"
#include "tools/memmerge/engine/output/MemText.h"
#include "tools/memmerge/engine/text/Lexer.h"
#include "tools/memmerge/engine/text/Paths.h"

namespace memmerge {
namespace {

constexpr std::size_t kRuleLength = 79;

// Holds a reference to the output, which must outlive it. Apart from the indentation it keeps no
// state, so the order of the text is just the order of the calls.
class BmmWriter {
public:
    explicit BmmWriter(TextOutput& output) : output_(output) {}

    // Types come before templates and maps because the spaces refer to them by name. Only those of
    // the user are written; the others are known to the reader without a definition.
    void write(const AddressMappingType& mapping) {
        writeMemHeader(output_, "//", "BMM LOC annotation file");
        output_.write("\n");
        for (const MEMORYType& type : mapping.memoryTypes()) {
            if (type.code == kUserMemory) writeMemoryType(type);
        }
        for (const AddressSpaceDefType* const model : mapping.templateMap.spaces) writeTemplate(*model);
        for (const AddressMapType& map : mapping.maps()) writeMap(map);
    }

private:
    // The result must be kept in a named variable: the old indentation returns when that variable
    // goes out of scope.
    Setting<std::string> indented() { return {indent_, indent_ + "    "}; }

    // Writes the indentation apart from the format. Text that continues a line must go to output_
    // directly, or it would be indented again.
    void line(const char* format, const auto&... values) {
        output_.write(indent_);
        output_.print(format, values...);
    }

    void writeCommentBanner(const char* format, const auto&... values) {
        const std::string rule(kRuleLength, '/');
        output_.write("\n");
        for (const std::string& text :
             {rule, std::string("//"), "// " + Port::formatted(format, values...), std::string("//"), rule}) {
            // The text goes through "%s" because it's already formatted; a percent sign in a name
            // would otherwise be taken for a conversion.
            line("%s\n", text);
        }
        output_.write("\n");
    }

    // Takes what follows the last dot, so "cpu.rom" gives "rom". Without a dot rfind returns npos,
    // and npos + 1 is 0, which keeps the whole name.
    static std::string plainName(const AddressSpaceDefType& space) {
        return space.name.substr(space.name.rfind('.') + 1);
    }
    // A space with one range names its memory type itself. With several, COMBINED leaves the type
    // to each ADDRESS_RANGE, so this must agree with the choice in writeSpaceRanges.
    static std::string typeWord(const AddressSpaceDefType& space) {
        return space.ranges.size() == 1 ? std::string(space.ranges.front().memoryType->name) : "COMBINED";
    }
    static const char* addressing(const AddressSpaceDefType& space) {
        return space.wordAddressing ? " WORD_ADDRESSING" : "";
    }
    static std::string sizeLabel(const AddressSpaceDefType& space) {
        return formatSizeLabel(space.endAddress + 1 - space.startAddress, space.wordAddressing);
    }

    // The size is held in bits but written in bytes: 128 bits become [0x00000010].
    void writeMemoryType(const MEMORYType& type) {
        const std::uint64_t bytes = type.dataBits / 8;
        writeCommentBanner("User defined memory device of 0x%08lX bytes (%s).", bytes,
                           formatSizeLabel(bytes, false));
        line("DEFINE_MEMORY_TYPE %s [0x%08lX] %s;\n\n", std::string(type.name), bytes, type.widthsText());
    }

    void writeTemplate(const AddressSpaceDefType& model) {
        // Templates begin at 0, so the last address plus one is the size: 0x7FF gives
        // [0x00000800].
        const std::uint64_t size = model.endAddress + 1;
        writeCommentBanner("Address space template '%s' 0x%08lX (%s).", model.name, size, sizeLabel(model));
        line("ADDRESS_TEMPLATE %s %s%s [0x%08lX]\n", model.name, typeWord(model), addressing(model), size);
        writeSpaceRanges(model);
        line("END_ADDRESS_TEMPLATE;\n\n");
    }

    void writeMap(const AddressMapType& map) {
        // The unnamed map holds the spaces that stand outside any ADDRESS_MAP, and they're written
        // that way.
        if (!map.isNamed()) return writeMapSpaces(map);
        // The entry is used without a check, so the type of each named map must be in
        // kProcessorWords.
        const char* const word =
            std::ranges::find(kProcessorWords, map.processorType, &ProcessorWord::type)->word;
        writeCommentBanner("Processor '%s', ID %ld, memory map.", map.name, map.processorId);
        line("ADDRESS_MAP %s %s %ld\n\n", map.name, word, map.processorId);
        {
            // The block around this ends the wider indentation before END_ADDRESS_MAP is written.
            const auto inside = indented();
            writeMapSpaces(map);
        }
        line("END_ADDRESS_MAP;\n\n");
    }

    void writeMapSpaces(const AddressMapType& map) {
        for (const AddressSpaceDefType* const space : map.spaces) {
            // Inside ADDRESS_MAP the bare name is enough, as the reader puts the map's name before
            // it again.
            const std::string name = plainName(*space);
            const std::uint64_t start = space->startAddress, end = space->endAddress;
            if (map.isNamed()) {
                writeCommentBanner("Processor '%s' address space '%s' 0x%08lX:0x%08lX (%s).", map.name, name,
                                   start, end, sizeLabel(*space));
            } else {
                writeCommentBanner("Address space '%s' 0x%08lX:0x%08lX (%s).", name, start, end,
                                   sizeLabel(*space));
            }
            line("ADDRESS_SPACE %s %s%s [0x%08lX:0x%08lX]\n", name, typeWord(*space), addressing(*space),
                 start, end);
            writeSpaceRanges(*space);
            line("END_ADDRESS_SPACE;\n\n");
        }
    }

    void writeSpaceRanges(const AddressSpaceDefType& space) {
        // A single range needs no ADDRESS_RANGE around it, and its bus blocks then stand one level
        // further out.
        if (space.ranges.size() == 1) return writeBusBlocks(space.ranges.front());
        const auto inside = indented();
        for (const AddressRangeDefType& range : space.ranges) {
            // Adds a blank line between ranges, on top of the one with which the banner begins.
            if (&range != &space.ranges.front()) output_.write("\n");
            writeCommentBanner("Address range 0x%08lX:0x%08lX (%s).", range.startAddress(),
                               range.endAddress(), formatSizeLabel(range.size(), space.wordAddressing));
            line("ADDRESS_RANGE %s\n", std::string(range.memoryType->name));
            writeBusBlocks(range);
            line("END_ADDRESS_RANGE;\n");
        }
    }

    void writeBusBlocks(const AddressRangeDefType& range) {
        const auto inside = indented();
        for (const BusBlockType& block : range.busBlocks) {
            if (&block != &range.busBlocks.front()) output_.write("\n");
            line("BUS_BLOCK\n");
            writeBitLanes(block);
            line("END_BUS_BLOCK;\n");
        }
    }

    void writeBitLanes(const BusBlockType& block) {
        const auto inside = indented();
        for (const BitLaneType& lane : block.lanes) {
            // The absolute mark isn't part of the name and has to be added again. The bits are
            // written in the direction in which they're held, since 15:8 and 8:15 mean different
            // lanes.
            line("%s%s [%ld:%ld]", lane.absolutePath ? "*/" : "", lane.name, lane.firstBit, lane.lastBit);
            if (!lane.outputFile.empty()) output_.print(" OUTPUT = %s", writtenPath(lane.outputFile));
            if (!lane.inputFile.empty()) output_.print(" INPUT = %s", writtenPath(lane.inputFile));
            if (!lane.initFile.empty()) output_.print(" INIT = %s", writtenPath(lane.initFile));
            if (lane.isLocated()) {
                output_.print(lane.locKind == Constraint::Loc ? " LOC = %s" : " PLACED = %s",
                              lane.locationText());
            }
            output_.write(";\n");
        }
    }

    TextOutput& output_;
    std::string indent_;
};

}  // namespace

void writeAnnotatedBmm(const std::string& name, const AddressMappingType& mapping,
                       const std::string& suffix) {
    const std::string composed = composeFileName(name, "bmm", suffix);
    // The whole text is ready before the disk is touched, so the old file stays as it was if
    // writing fails.
    TextBuffer text;
    BmmWriter(text).write(mapping);
    replaceFile(composed, text.text());
}

// Sizes below 1 KByte still use that unit, so 512 gives "0.5 KBytes". Exact multiples have no
// decimal; others are rounded to the nearest tenth.
std::string formatSizeLabel(std::uint64_t size, bool countsWords) {
    struct Unit {
        std::uint64_t size;
        const char *bytes, *words;
    };
    constexpr Unit kUnits[] = {
        {1 << 10, "KBytes", "KWwords"}, {1 << 20, "MBytes", "MWwords"}, {1 << 30, "GBytes", "GWwords"}};
    const Unit& unit = size < kUnits[1].size ? kUnits[0] : size < kUnits[2].size ? kUnits[1] : kUnits[2];
    const char* const name = countsWords ? unit.words : unit.bytes;
    if (size % unit.size == 0) return Port::formatted("%ld %s", size / unit.size, name);
    // Adding half a unit before the division rounds instead of cutting off: for 1280 it is (12800
    // + 512) / 1024 = 13, hence "1.3".
    const std::uint64_t tenths = (size * 10 + unit.size / 2) / unit.size;
    return Port::formatted("%ld.%ld %s", tenths / 10, tenths % 10, name);
}

}  // namespace memmerge
