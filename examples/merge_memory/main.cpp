// The merging engine as a command: puts programs into the block RAMs of a memory map, and writes them as
// initialisation files or into a bit file.
//   merge_memory -bm system.bmm -bd app.elf -o uvh init
//   merge_memory -bm system.bmm -bd app.elf -bt design.bit -o b merged.bit
#include <algorithm>
#include <cstdio>
#include <optional>
#include <set>
#include <span>
#include <string_view>

#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "platform/files/FileReplacement.h"
#include "tools/memmerge/engine/bitstream/BitFile.h"
#include "tools/memmerge/engine/bmm/BmmParser.h"
#include "tools/memmerge/engine/bmm/BmmWriter.h"
#include "tools/memmerge/engine/data/ElfFile.h"
#include "tools/memmerge/engine/files/FileNames.h"
#include "tools/memmerge/engine/options/OptionParser.h"
#include "tools/memmerge/engine/output/InitOutputs.h"
#include "tools/memmerge/engine/text/TokenStream.h"
#include "tools/memmerge/engine/translation/InitFiles.h"
#include "tools/memmerge/engine/translation/Translation.h"

namespace {

using namespace memmerge;

constexpr const char* kUsage = R"(merge_memory OPTION...

What goes in
  -bm FILE         a memory map; * makes one for data that no map holds
  -mf STATEMENTS   a memory map in short form
  -bd FILE [tag NAME...] [boot [ADDRESS]] [start ADDRESS]
                   data (.elf, .mem, .coe, .mif), for these spaces or maps only
  -a [on|off]      fills lanes from the INIT files that the map names
  -i               passes over segments outside the map
  -bt FILE         a bit file to merge into, or to dump
  -p PART          the device, where no bit file tells it
  -f FILE          more options
  -I FOLDERS       where texts are looked for, between ':' or ';'
  -D NAME[=VALUE]  a macro for maps and INIT files

What comes out
  -o LETTERS FILE  u UCF, v Verilog, h VHDL, b bit file, p memory map, d the dump,
                   m the ELF files as one MEM file
  -bx [FOLDER [tag NAME...]]
                   a MEM file for each lane
  -u               also the address spaces without data
  -d [LETTERS]     dumps the ELF files and the bit file: e more about ELF, r raw, p parity,
                   u only the map's block RAMs, a no header, B whole sections
  -pp FILE         only preprocesses a map, to "-o p" or the screen
  -msg FILE, -msgc FILE
                   only writes the list of messages

What is told
  -q LETTERS       capitals show, small letters hide: Status Information Warnings Errors Debugging
  -intstyle silent hides all messages
  -pg              shows how far a bit file is
  -log FILE        keeps all that is shown and written
)";

ElfTables readElf(const BDSwitchDataType& data, const CmdOptionsType& options) {
    return readElf32Tables(openInputFile(data.file, "+elf"), options.dumpFlags);
}

void dump(const CmdOptionsType& options, const AddressMappingType* mapping) {
    std::vector<BDSwitchDataType> programs = options.dataFiles;
    std::erase_if(programs, [](const BDSwitchDataType& data) {
        return formatOfDataFile(data.file) != DataFormat::Elf;
    });
    if (programs.empty() && options.bitInput.empty()) fail(Result::FileError, Message::NothingToDump);
    std::optional<OutputFile> file;
    if (!options.dumpOutput.empty()) file.emplace(composeFileName(options.dumpOutput, "+dmp"));
    TextOutput& output = file ? *file : listing();
    for (const BDSwitchDataType& program : programs)
        dumpElfFile(readElf(program, options), output, options.dumpFlags);
    if (!options.bitInput.empty()) dumpBitFile(options.bitInput, output, options.dumpFlags, mapping);
    if (file) file->close();
}

[[noreturn]] void refuseFile(const std::string& name) {
    fail(Result::FileError, Message::Verbatim,
         "File '" + name + "' is read or written already.\n    Give each output a name of its own.");
}

void convertToMem(const CmdOptionsType& options, const AddressMappingType* mapping) {
    if (options.dataFiles.empty()) fail(Result::BadOption, Message::MissingDataFile);
    TextBuffer text;
    for (const BDSwitchDataType& data : options.dataFiles) writeElfAsMem(readElf(data, options), text);
    const std::string name = composeFileName(options.memOutput, "mem");
    if (mapping && ReadFiles(*mapping).contains(name)) refuseFile(name);
    replaceFile(name, text.text());
}

// Only a bit file may be brought up to date in its place. No output replaces another input, or another
// output.
void refuseToLoseFiles(const CmdOptionsType& options) {
    std::set<std::string> files;
    const auto add = [&](const std::string& name, const char* rule) {
        return name.empty() || files.insert(platform::replacedFile(fileSpecType(name).compose(rule))).second;
    };
    const auto claim = [&](const std::string& name, const char* rule) {
        if (!add(name, rule)) refuseFile(fileSpecType(name).compose(rule));
    };
    add(options.optionFile, "opt");
    add(options.preprocessFile, "bmm");
    for (const BmmEntry& map : options.bmmFiles) add(map.kind == BmmEntry::File ? map.text : "", "bmm");
    for (const BDSwitchDataType& data : options.dataFiles) add(data.file, "+elf");
    claim(options.bitOutput, "+bit");
    add(options.bitInput, "+bit");
    claim(options.logFile, "+wvl");
    claim(options.dumpOutput, "+dmp");
    claim(options.ucfOutput, "ucf");
    claim(options.verilogOutput, "v");
    claim(options.vhdlOutput, "vhd");
    claim(options.memOutput, "mem");
    claim(options.bmmOutput, "bmm");
}

bool writesLanes(const CmdOptionsType& options) {
    return !options.ucfOutput.empty() || !options.verilogOutput.empty() || !options.vhdlOutput.empty() ||
           !options.bitOutput.empty() || !options.memPaths.empty();
}

// A dump and a conversion can do without a memory map.
bool needsMapping(const CmdOptionsType& options) {
    return !options.bmmFiles.empty() || options.generatesMapping || writesLanes(options) ||
           !options.bmmOutput.empty() || (!options.wantsDump && options.memOutput.empty());
}

[[noreturn]] void refuseOtherOutputs(const char* option) {
    fail(Result::BadOption, Message::Verbatim,
         Port::formatted("'%s' merges nothing. Ask for other outputs in a run of their own.", option));
}

void preprocess(const CmdOptionsType& options) {
    if (writesLanes(options) || options.wantsDump || !options.dumpOutput.empty() ||
        !options.memOutput.empty())
        refuseOtherOutputs("-pp");
    ParsePreprocessToFile(options.preprocessFile, "bmm", options.defineText, options.bmmOutput);
}

void merge(CmdOptionsType options) {
    options.wantsDump |= !options.dumpOutput.empty();
    std::unique_ptr<AddressMappingType> mapping;
    if (needsMapping(options)) {
        mapping = buildBmmMapping(options);
        if (!mapping) fail(Result::FileError, Message::NoBmmFiles);
        if (options.loadsInitFiles) loadInitFiles(*mapping, options.defineText);
        const std::vector<std::string> messages =
            translateDataFileOptions(options, {*mapping, options.ignoresUndefinedRanges});
        for (const std::string& message : messages) listError(Message::Verbatim, message);
        if (!messages.empty()) throw Failure{Result::NoAddressSpace};
    }
    if (options.wantsDump) dump(options, mapping.get());

    const bool hasData = !options.dataFiles.empty() || options.loadsInitFiles;
    if (!hasData && !options.bitInput.empty()) {
        if (!options.wantsDump || !options.bitOutput.empty())
            fail(Result::BadOption, Message::MissingReplacementFile);
        options.bitInput.clear();
    }
    if (!options.bitOutput.empty() && options.bitInput.empty())
        fail(Result::FileError, Message::NullFileName, "bit");
    if (mapping) writeInitOutputs(options, *mapping);
    if (!options.memOutput.empty()) convertToMem(options, mapping.get());
    if (!options.bmmOutput.empty()) writeAnnotatedBmm(options.bmmOutput, *mapping, "");
}

// The list of messages is written, and ends the reading of options. An option file may name outputs, too.
void requireNoOtherOutput(std::span<const char* const> arguments) {
    constexpr std::string_view kOutputOptions[] = {"-o", "-bx", "-f", "-log", "-msg", "-msgc"};
    const auto isOutput = [&](const char* word) { return std::ranges::count(kOutputOptions, word) > 0; };
    if (std::ranges::count_if(arguments, isOutput) > 1) refuseOtherOutputs("-msg");
}

Result run(std::span<const char* const> arguments) {
    const std::string commandLine = joinCommandArguments(arguments);
    setCommandLine(commandLine);
    CmdOptionsType options;
    const Result parsed = resultOf([&] { parseCommandOptions(commandLine, options); });
    if (parsed == Result::NothingToDo) listing().write(kUsage);
    if (parsed == Result::NothingToDo) return Result::Success;
    if (parsed == Result::CatalogueWritten) return resultOf([&] { requireNoOtherOutput(arguments); });
    if (parsed != Result::Success) return parsed;
    return resultOf([&] {
        refuseToLoseFiles(options);
        if (!startLogFile()) throw Failure{Result::FileError};
        return options.preprocessFile.empty() ? merge(options) : preprocess(options);
    });
}

}  // namespace

// Ends with the engine's result: 255 for a bit file that is cut short.
int main(int argc, char** argv) {
    if (argc == 2 && std::string_view(argv[1]) == "--help") return std::fputs(kUsage, stdout) < 0;

    // Messages are part of the listing, which goes to the console here.
    Port_MsgDispatcher::removeMsgMan(Port_MsgDispatcher::getDefaultMsgMan());
    setConsoleOutput(true);
    setMessageFilter(kUsualMessages);
    const Result result = run({argv, argv + argc});
    const bool isAllWritten = closeLogFile() && std::fflush(stdout) == 0 && !std::ferror(stdout);
    return static_cast<int>(result == Result::Success && !isAllWritten ? Result::FileError : result);
}
