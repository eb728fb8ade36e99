// What the merging of programs into memories reads. Each input goes as far as it gets: a map is filled and
// written, data is placed, a bit file is dumped and rewritten.
#include "tests/board/configuration/SampleDesign.h"
#include "tests/fuzz/Survival.h"
#include "tests/fuzz/formats.h"
#include "tests/support/TestFolder.h"
#include "tests/support/merging/MergeSamples.h"
#include "tools/memmerge/engine/bitstream/BitFile.h"
#include "tools/memmerge/engine/bitstream/Dump.h"
#include "tools/memmerge/engine/bitstream/Rewrite.h"
#include "tools/memmerge/engine/bmm/BmmParser.h"
#include "tools/memmerge/engine/data/ElfFile.h"
#include "tools/memmerge/engine/data/MemFile.h"
#include "tools/memmerge/engine/options/OptionParser.h"
#include "tools/memmerge/engine/output/InitStrings.h"
#include "tools/memmerge/engine/text/Lexer.h"
#include "tools/memmerge/engine/translation/Translation.h"

using namespace memmerge;
using samples::addressSpace;
using samples::busBlock;

namespace {

// Stands before several seeds, so that damage reaches the directives too. STEP(5) sets next to 6,
// which is more than 2, so the first branch is taken and returns. The loop adds one to k and
// continues, so it ends with k at 3; #break is reached only once damage has taken the #continue
// away.
const std::string kDirectives = R"x(#define TWICE(x) x x
#define JOIN(a,b) a##b
#define QUOTED(x) #x
#function STEP(n)
#set next (n + 1)
#if defined(next) && next > 2 || ~0 >> 70
#global next
#return
#elif __LINE__ % 2
#export next
#else
#undef next
#endif
#endfunction
#pragma trace directives, macros
#set k 0
#while k < 3 /* a /* nested */ comment */
#set k (k + 1)
#ifdef k
#continue
#endif
#break
#endwhile
#info QUOTED(k) #{ k } "a\x41\101" __DATE__
STEP(5)
)x";

// Messages are made, for their places in the text, but not shown, and endless texts are given up soon.
void survive(auto operation) {
    // These objects have names so that they last until the operation is over; unnamed ones would
    // be gone at their semicolons. A loop is given 1000 turns and a text 1048576 bytes, so that a
    // damaged condition can't use up the time for one input.
    const Setting<TextLimits> tight(textLimits,
                                    {.loopTurns = 1000, .expandedBytes = 1 << 20, .repeatedBytes = 1 << 20});
    const Survival quiet;
    const EngineUse engine;
    setMessageFilter(kUsualMessages);
    resultOf(operation);
}

// Goes through the options that a command line would fill, with the map given as text instead of a
// file name. The caller owns the result and has to keep it while a Translation, a space or a lane
// of it is in use.
std::unique_ptr<AddressMappingType> mappingOf(std::string_view text, const char* part) {
    CmdOptionsType options;
    options.bmmFiles = {{BmmEntry::Text, std::string(text)}};
    options.device = lookupDeviceTable(part);
    options.generatesMapping = true;
    return buildBmmMapping(options);
}

Bw_DataFile dataIn(std::string text) { return readMemFile({"data.mem", std::move(text)}, 16); }

// At both ends of each space.
void fill(AddressMappingType& mapping) {
    // For a space from 0 to 0x1FFF the text is "@0 0123456789ABCDEF0 @1FFF 12". The seventeen
    // digits make an odd number, and the last value begins at the very end of the space.
    for (AddressSpaceDefType* const space : mapping.spaces()) {
        const std::string data =
            Port::formatted("@%X 0123456789ABCDEF0 @%X 12", space->startAddress, space->endAddress);
        // Has its own resultOf, so that a space that refuses the data keeps neither its lanes nor
        // the next space from being tried.
        resultOf([&] { Translation(mapping, {space}, true).place(dataIn(data), {}); });
        for (const BitLaneType* const lane : space->lanes()) {
            // Makes just the last string, whose index is the highest. The test for zero matters,
            // since count - 1 would wrap to a huge index.
            if (const std::size_t count = countInitStrings(*lane)) initString(*lane, count - 1);
        }
    }
}

void place(const Bw_DataFile& file) {
    const auto mapping = mappingOf(samples::kRichMap, "4tlx25");
    Translation(*mapping, true).place(file, {.file = {}, .startAddress = 0x100});
}

}  // namespace

// The second map spells its memory as JOIN(r,am), which becomes ram only if the macros of
// kDirectives work. The third brings a memory type of its own.
std::vector<std::string> memoryMapSeeds() {
    return {
        samples::kRichMap,
        kDirectives + addressSpace("JOIN(r,am) RAMB32 [0:0x1FFF]", busBlock("u", 2, 64, {"LOC = X0Y0", ""})),
        "DEFINE_MEMORY_TYPE odd [10] 3 24 100;" +
            addressSpace("s odd [0:29]", busBlock("u", 3, 24, {"INIT = \"a b\"/c", "", ""}))};
}

void readMemoryMap(std::string_view bytes, const char*) {
    survive([&] { fill(*mappingOf(bytes, "5tlx50")); });
}

std::vector<std::string> mergeOptionSeeds() {
    return {kDirectives +
                "-bd a.elf tag cpu.ram boot 1 start 2 -bm * -bt \"b c\" -d aBe -o uv out -q sW -a off -D N=1 "
                "-I a:b -p 4tlx25 -h me",
            "-mf n sys m rom 16 8 16 e r s rom 32 8 */top/u < a.mem p cpu PPC405 1 a x.y b 0x100 16 e r "
            "-mf t one w 2048 9 s RAMB18 2048 9 v i one two 0x8000 top j both 0 8 s rom 16 8 j0 j both 16 8 "
            "s rom 16 8 j1",
            "-mf h lo top/core c ** * [0:7][0:0] << *.mem c core hi 8 a * 0 16 f RAMB16 4096 8 / c core"};
}

// Options that name files to write are left out.
void readMergeOptions(std::string_view bytes, const char*) {
    // Looks for these letters anywhere, even inside a quoted word. Passing over a few harmless
    // inputs costs little, while a damaged name could make a file in any place.
    if (bytes.find("-log") != bytes.npos || bytes.find("-msg") != bytes.npos) return;
    survive([&] {
        CmdOptionsType options;
        parseCommandOptions("fuzz " + std::string(bytes), options);
        // There may be no mapping, when the options don't ask for one.
        if (const auto mapping = buildBmmMapping(options)) fill(*mapping);
    });
    // An option such as -I a:b changes a path that outlasts the call. It is reset outside survive,
    // so that this also happens after a failure and the next input doesn't depend on this one.
    setIncludePath({});
}

// The first text ends at FFFFFFFF, the highest address of 32 bits, where one more byte would wrap.
// The end of the third comes to "@600 12 12 3" when the macros are applied and k has its final
// value.
std::vector<std::string> memFileSeeds() {
    return {
        "@10001 DEADBEEF 0123 456 @108FE 11223344 @20FFE 1AB 0CD @30000 01 02 RADIX 2 0101 @40000001 11 "
        "@FFFFFFFF 1",
        "memory_initialization_radix = 16;\nmemory_initialization_vector = 01 02 03;\nPACKED",
        kDirectives + "@600 TWICE(JOIN(1,2)) k"};
}

void readMemText(std::string_view bytes, const char*) {
    survive([&] { place(dataIn(std::string(bytes))); });
}

std::vector<std::string> elfFileSeeds() {
    // The literal of the first part is split after \x7F, because the E that follows is a hex digit
    // and would be taken into the escape.
    const std::vector<samples::ElfPart> parts = {{".text", 0x10002, 0x8000,
                                                  "\x7F"
                                                  "ELF and some code"},
                                                 {".data", 0x40000000, 0x9000, "data"}};
    return {samples::elfFile(parts, 0x10), samples::elfFile(parts, 0, true), samples::elfFile({parts[1]})};
}

void readElfFile(std::string_view bytes, const char*) {
    survive([&] {
        ElfTables tables = readElf32Tables({"a.elf", std::string(bytes)}, 0);
        TextBuffer text;
        dumpElfFile(tables, text, kExtendedDump);
        writeElfAsMem(tables, text);
        // Moves the tables away, so it has to come after the dump and the conversion, which still
        // read them.
        place(dataOf(std::move(tables)));
    });
}

// Small devices. The first three have the frames of their first block RAMs.
std::vector<std::string> mergedBitFileSeeds() {
    struct Seed {
        const char *playedBy, *name;
        unsigned frameWords;
        std::uint32_t frames;
    };
    std::vector<std::string> seeds;
    // One row has to name Seed, since the element type of the list can't be deduced from bare
    // braces.
    for (const Seed& seed : {Seed{"t600", "2b15", 7, 2},
                             {"2t1000", "2t40", 26, 296},
                             {"3b700a", "3b50a", 74, 348},
                             {"6blx45t", "6blx4", 65, 1},
                             {"5tlx50", "5tlx30", 41, 1}}) {
        // Changes a copy. The known type supplies the rest of the layout, while the name and the
        // frame length become those of the smaller device: 6blx45t is written as 6blx4 with 65
        // words and one frame.
        board::DeviceType type = *board::findDeviceType(seed.playedBy);
        type.name = seed.name;
        type.frameWords = seed.frameWords;
        const std::vector<std::uint8_t> file =
            board::sampleBitFile(type, seed.frames, board::BlockRamColumns::With);
        seeds.emplace_back(file.begin(), file.end());
    }
    return seeds;
}

void readMergedBitFile(std::string_view bytes, const char*) {
    // Made once; each input overwrites a.bit in it.
    static const platform::TestFolder folder;
    survive([&] {
        BitFile file = openBitFile(folder.write("a.bit", std::string(bytes)));
        const MEMORYType& type = file.device->family.memoryTypes.back();
        // Sizes the space to one memory of that type: 16384 counted bits are 2048 bytes, which
        // gives [0:2047].
        const std::string heading =
            Port::formatted("s %s [0:%d]", std::string(type.name), type.countedBits() / 8 - 1);
        const auto mapping = mappingOf(addressSpace(heading, busBlock("u", 1, 2, {"LOC = X0Y0"})), "");
        // Comes before the dump and the rewrite, which both use the mapping, so that they find
        // data in it.
        Translation(*mapping, true).place(dataIn("123456"), {});
        TextBuffer text;
        // Wrapped on its own, so that the rewrite is still tried when the dump fails.
        resultOf([&] { dumpBitImage(*file.device, file.data(), mapping.get(), 0, text, "a.bit"); });
        rewriteBitImage(*file.device, file.data(), *mapping, nullptr);
    });
}
