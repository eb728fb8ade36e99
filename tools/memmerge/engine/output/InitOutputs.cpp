#include "tools/memmerge/engine/output/InitOutputs.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <numeric>
#include <set>
#include <unordered_set>

#include "tools/memmerge/engine/bitstream/BitFile.h"
#include "tools/memmerge/engine/files/FileNames.h"
#include "tools/memmerge/engine/files/Files.h"
#include "tools/memmerge/engine/mapping/Layout.h"
#include "tools/memmerge/engine/mapping/Selection.h"
#include "tools/memmerge/engine/output/InitStrings.h"
#include "tools/memmerge/engine/output/MemText.h"
#include "tools/memmerge/engine/output/VerilogPath.h"
#include "tools/memmerge/engine/text/Token.h"
#include "tools/memmerge/engine/translation/InitFiles.h"
#include "tools/memmerge/engine/translation/LaneWords.h"
#include "tools/memmerge/engine/translation/Translation.h"

namespace memmerge {
namespace {

// VHDL takes letters and digits with single underscores between them, and a letter first.
std::string vhdlName(const std::string& path) {
    std::string text = path;
    std::ranges::replace_if(
        text, [](char c) { return !isWordCharacter(c); }, '_');
    const auto repeats = std::ranges::unique(text, [](char a, char b) { return a == '_' && b == '_'; });
    text.erase(repeats.begin(), repeats.end());
    if (text.ends_with('_')) text.pop_back();
    if (text.starts_with('_')) text.erase(0, 1);
    return text.empty() || !isLetter(text.front()) ? 'x' + text : text;
}

std::string asWritten(const std::string& path) { return path; }

struct Language {
    std::string CmdOptionsType::*fileName;
    const char *extension, *title, *purpose;
    const char *commentPrefix, *locPrefix;
    const char *dataFormat, *parityFormat, *lineEnd;
    std::string (*nameOf)(const std::string& path);
    bool takesOtherMemories;  // in the later ranges of a space that begins with block RAMs
    bool hasPackages;
};

constexpr Language kLanguages[] = {
    {&CmdOptionsType::ucfOutput, "ucf", "UCF initialization records", "UCF file creation", "//", "",
     "INST %s INIT_%02X  = ", "INST %s INITP_%02X = ", ";", asWritten, true, false},
    {&CmdOptionsType::verilogOutput, "v", "Verilog initialization records", "Verilog file creation", "//",
     "// ", "defparam %s.INIT_%02X  = 256'h", "defparam %s.INITP_%02X = 256'h", ";", verilogPath, false,
     false},
    {&CmdOptionsType::vhdlOutput, "vhd", "VHDL initialization records", "VHDL file creation", "--", "-- ",
     "\tconstant %s_INIT_%02X  : bit_vector(0 to 255) := x\"",
     "\tconstant %s_INITP_%02X : bit_vector(0 to 255) := x\"", "\";", vhdlName, false, true},
};

// Up to the line that tells what follows.
void writeSources(TextOutput& output, const char* prefix, const char* title,
                  const AddressMappingType& mapping) {
    output.print("%s %s.\n%s\n", prefix, title, prefix);
    writeListingBanner(
        output, prefix,
        Port::formatted(", from:\n%s\n%s     Map file     - %s", prefix, prefix, mapping.bmmFileName));
    output.print("%s     Data file(s) -", prefix);
    for (const std::string& name : mapping.dataFileNames)
        output.print(&name == &mapping.dataFileNames.front() ? " %s" : ", %s", name);
    output.print("%s\n%s\n", mapping.dataFileNames.empty() ? " none" : "", prefix);
}

void writeWidths(TextOutput& output, const char* prefix, const AddressRangeDefType& range) {
    const BusBlockType& block = range.busBlocks.front();
    output.print("%s\n%s Bus width = %ld bits, bit lane width = %ld bits, number of bus blocks = %ld.\n",
                 prefix, prefix, block.busWidth(), block.laneWidth(), range.busBlocks.size());
}

// Different texts may become one name, which then gets a number. The case of letters doesn't count.
class VhdlNames {
public:
    std::string take(const std::string& name) {
        for (std::string numbered = name;; numbered = name + '_' + std::to_string(taken_.size())) {
            std::string key = numbered;
            std::ranges::transform(key, key.begin(), platform::lower<char>);
            if (taken_.insert(key).second) return numbered;
        }
    }

private:
    std::unordered_set<std::string> taken_;
};

class RecordWriter {
public:
    RecordWriter(const Language& language, const AddressMappingType& mapping, const std::string& name)
        : language_(language), mapping_(mapping), file_(composeFileName(name, language.extension)) {}

    void write(const AddressSpaceDefType& space) {
        const std::string package =
            vhdlNames_.take(vhdlName(fileSpecType(file_.name()).baseName + "_pkg_" + space.name));
        bool isOpen = false;
        for (const AddressRangeDefType& range : space.ranges) {
            if (!range.memoryType->isBlockRam() &&
                !(language_.takesOtherMemories && space.typeCode() & kBlockRams))
                continue;
            writeHeader(space, range);
            if (language_.hasPackages && !std::exchange(isOpen, true)) {
                file_.print("\nlibrary ieee;\nuse ieee.std_logic_1164;\n\npackage %s is\n", package);
            }
            writeInitLines(range);
        }
        if (isOpen) file_.print("end %s;\n", package);
    }

    void close() { file_.close(); }

private:
    void writeHeader(const AddressSpaceDefType& space, const AddressRangeDefType& range) {
        const char* const prefix = language_.commentPrefix;
        writeSources(file_, prefix, language_.title, mapping_);
        file_.print("%s Address space '%s' [0x%08X:0x%08X], %ld bytes in size.\n", prefix, space.name,
                    range.startAddress(), range.endAddress(), range.size());
        writeWidths(file_, prefix, range);
    }

    void writeInitLines(const AddressRangeDefType& range) {
        file_.write("\n");
        for (const BusBlockType& block : range.busBlocks) {
            for (const BitLaneType& lane : block.lanes) {
                file_.print("%s BRAM %ld in address space [0x%08X:0x%08X], bit lane [%ld:%ld]\n",
                            language_.commentPrefix, &lane - block.lanes.data(), block.startAddress,
                            block.endAddress(), lane.firstBit, lane.lastBit);
                if (lane.isLocated())
                    file_.print("%sINST %s LOC = %s;\n", language_.locPrefix, lane.name,
                                formatLocation(lane));
                writeInitBlock(lane);
                file_.write("\n");
            }
        }
    }

    void writeInitBlock(const BitLaneType& lane) {
        if (lane.memoryType->isBlockRam() && !written_.insert({lane.name, lane.content}).second) return;
        std::string instance = language_.nameOf(lane.name);
        if (language_.hasPackages) instance = vhdlNames_.take(instance);
        for (std::size_t i = 0; i < countInitStrings(lane); ++i) {
            const InitString init = initString(lane, i);
            const char* const format = init.isParity ? language_.parityFormat : language_.dataFormat;
            file_.write(Port::formatted(format, instance.c_str(), init.number) + init.digits +
                        language_.lineEnd + '\n');
        }
    }

    const Language& language_;
    const AddressMappingType& mapping_;
    OutputFile file_;
    VhdlNames vhdlNames_;
    std::set<std::pair<std::string_view, const MemoryContent*>> written_;  // block RAMs that may be shared
};

Selection withContent(Selection spaces) {
    std::erase_if(spaces, [](const AddressSpaceDefType* space) { return !space->hasContent; });
    return spaces;
}

// The words of a lane as loadInitFiles() reads them, in pieces that begin and end with whole bytes, since
// addresses may count those.
void writeInitWords(TextOutput& file, const BitLaneType& lane, bool countsWords) {
    const auto width = static_cast<std::uint64_t>(lane.width());
    const std::uint64_t step = std::lcm(width, 8) / width, rowWidth = sourceWidth(lane);
    if (!lane.hasData())  // a file without data can't be read
        return writeMemRow(file, 0, std::vector<std::uint8_t>((step * rowWidth + 7) / 8), rowWidth);
    const std::uint64_t depth = lane.content->data.size() * 8 / lane.dataWidth();
    std::uint64_t next = 0;
    for (const auto& [firstBit, count] : lane.content->placedBits) {
        const std::uint64_t first = std::max(next, firstBit / lane.dataWidth() / step * step);
        const std::uint64_t bitsOfStep = step * lane.dataWidth();
        const std::uint64_t end = std::min(depth, (firstBit + count + bitsOfStep - 1) / bitsOfStep * step);
        if (end <= first) continue;
        writeMemRow(file, countsWords ? first : first * width / 8, gatherWords(lane, first, end - first),
                    rowWidth);
        next = end;
    }
}

// Newer families show a parity digit also where the map doesn't use the parity bits.
MemWords wordsOf(const BitLaneType& lane) {
    const bool showsUnusedParity = lane.memoryType->parityPresentFlag && lane.width() % 8 == 0;
    return {lane.content->data, lane.dataWidth(), lane.content->parity,
            showsUnusedParity ? lane.dataWidth() / 8 : lane.parityBits};
}

// A map must not lead the file out of its folder.
std::string memFileName(const std::string& folder, const BitLaneType& lane) {
    const std::string& own = !lane.initFile.empty()     ? lane.initFile
                             : !lane.outputFile.empty() ? lane.outputFile
                                                        : lane.inputFile;
    const std::string name = folder + (folder.empty() || folder.ends_with('/') ? "" : "/") + own;
    const std::filesystem::path steps = fileSpecType(own).directory;
    if (std::ranges::count(steps, "..") > 0 || (folder.empty() && steps.is_absolute())) {
        fail(Result::FileError, Message::FileNotCreated, name);
    }
    return composeFileName(name, "mem");
}

class MemFileWriter {
public:
    // The programs' own MEM file, if there is one, is written by others and stays theirs.
    MemFileWriter(const AddressMappingType& mapping, const std::string& programs)
        : mapping_(mapping),
          readFiles_(mapping),
          programs_(programs.empty() ? "" : platform::replacedFile(fileSpecType(programs).compose("mem"))) {}

    // After a failure the other lanes of the range are still written.
    void write(const std::string& folder, AddressSpaceDefType& space) {
        std::size_t number = 0;
        for (AddressRangeDefType& range : space.ranges) {
            bool hasFailed = false;
            for (BusBlockType& block : range.busBlocks) {
                for (BitLaneType& lane : block.lanes) {
                    if (lane.initFile.empty() && lane.outputFile.empty() && lane.inputFile.empty()) {
                        lane.inputFile = Port::formatted("%s_%ld.mem", space.name, number);
                    }
                    ++number;
                    hasFailed |= resultOf([&] { writeLane(folder, space, range, lane); }) != Result::Success;
                }
            }
            if (hasFailed) throw Failure{Result::FileError};
        }
    }

private:
    void writeLane(const std::string& folder, const AddressSpaceDefType& space,
                   const AddressRangeDefType& range, const BitLaneType& lane) {
        const std::string name = memFileName(folder, lane);
        if (!claim(name, lane)) return;
        if (readFiles_.contains(name)) {
            TextBuffer text;
            write(text, space, range, lane);
            if (!lane.hasData() || !readFiles_.isReplaceable(name, text.text())) refuseToSpoil(name);
        }
        OutputFile file(name);
        write(file, space, range, lane);
        file.close();
    }

    [[noreturn]] static void refuseToSpoil(const std::string& name) {
        fail(Result::FileError, Message::Verbatim,
             Port::formatted("File '%s' is an input and would read differently if it were written here.\n"
                             "    Name another folder for the MEM files.",
                             name));
    }

    void write(TextOutput& file, const AddressSpaceDefType& space, const AddressRangeDefType& range,
               const BitLaneType& lane) const {
        writeSources(file, "//", "Mem file initialization records", mapping_);
        file.print("%s Address space '%s', bit lane [%ld:%ld].\n", "//", space.name, lane.firstBit,
                   lane.lastBit);
        writeWidths(file, "//", range);
        if (!lane.initFile.empty()) return writeInitWords(file, lane, space.wordAddressing);
        if (!lane.content) return;
        const std::uint64_t width = lane.dataWidth();
        for (const auto& [first, count] : lane.content->placedBits) {
            const std::uint64_t word = first / width;
            writeMemData(file, word, wordsOf(lane), word, (first + count + width - 1) / width - word);
        }
    }

    // Several lanes may name one file, as those of a template's instances do. False when the file has all of
    // this lane's data already.
    bool claim(const std::string& name, const BitLaneType& lane) {
        const std::string file = platform::replacedFile(name);
        if (file == programs_) {
            fail(Result::FileError, Message::Verbatim,
                 Port::formatted("File '%s' can't hold bit lane '%s' and whole programs.", name, lane.name));
        }
        const BitLaneType*& owner = owners_[file];
        if (!owner || !owner->hasData()) {
            owner = &lane;
            return true;
        }
        const auto isSame = [&] {
            return owner->width() == lane.width() &&
                   std::ranges::equal(owner->content->data, lane.content->data) &&
                   std::ranges::equal(owner->content->parity, lane.content->parity);
        };
        if (!lane.hasData() || isSame()) return false;
        fail(Result::FileError, Message::Verbatim,
             Port::formatted("Bit lanes '%s' and '%s' have different data for the one file '%s'.",
                             owner->name, lane.name, name));
    }

    const AddressMappingType& mapping_;
    const ReadFiles readFiles_;
    const std::string programs_;
    std::map<std::string, const BitLaneType*> owners_;  // by replacedFile()
};

}  // namespace

void writeInitOutputs(const CmdOptionsType& options, AddressMappingType& mapping) {
    warnOfLosses(mapping);
    std::vector<std::string> outputsWithoutData;
    bool isAnyWritten = options.wantsDump || !options.memOutput.empty() || !options.bmmOutput.empty();
    const auto isToWrite = [&](const std::string& output, const Selection& spaces) {
        if (spaces.empty()) outputsWithoutData.push_back(output);
        isAnyWritten |= !spaces.empty();
        return !spaces.empty();
    };
    const auto chosen = [&](Selection spaces) {
        return options.writesUnusedSpaces ? spaces : withContent(std::move(spaces));
    };

    const Selection blockRams = withBlockRams(mapping.spaces());
    if (!options.bitInput.empty()) {
        checkBitstreamReplacement(mapping);
        if (isToWrite(options.bitOutput.empty() ? options.bitInput : options.bitOutput,
                      withContent(blockRams)))
            rewriteBitFile(options.bitInput, options.bitOutput, mapping, options.progress);
    }
    for (const Language& language : kLanguages) {
        const std::string& name = options.*language.fileName;
        if (name.empty()) continue;
        if (blockRams.empty()) fail(Result::NotLocated, Message::NoBlockRams, language.purpose);
        const Selection spaces = chosen(blockRams);
        if (!isToWrite(fileSpecType(name).compose(language.extension), spaces)) continue;
        RecordWriter writer(language, mapping, name);
        for (const AddressSpaceDefType* const space : spaces) writer.write(*space);
        writer.close();
    }
    MemFileWriter writer(mapping, options.memOutput);
    for (const BDSwitchDataType& path : options.memPaths) {
        const Selection spaces =
            chosen(path.tags.empty() ? mapping.spaces() : selectByNames(mapping, path.tags));
        if (!isToWrite(path.file + "/*.mem", spaces)) continue;
        for (AddressSpaceDefType* const space : spaces) writer.write(path.file, *space);
    }

    for (const std::string& output : outputsWithoutData) {
        const std::string message =
            Port::formatted("'%s' isn't written, since none of its address spaces has data.", output);
        if (!isAnyWritten) fail(Result::BadData, Message::Verbatim, message);
        listWarning(Message::Verbatim, message);
    }
}

}  // namespace memmerge
