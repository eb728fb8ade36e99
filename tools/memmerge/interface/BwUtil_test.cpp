#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/board/configuration/SampleDesign.h"
#include "tests/support/merging/MergeFixture.h"
#include "tests/support/merging/MergeSamples.h"
#include "tools/memmerge/interface/BwUtil_Translate.h"

namespace {

using samples::addressSpace;
using samples::busBlock;
using testing::ElementsAre;
using testing::HasSubstr;
using Mapping = BwUtil_BramMapping;
using Texts = std::vector<std::string>;

const std::string kMap =
    "ADDRESS_MAP cpu HALYARD 7\n" + addressSpace("b MEMORY [0x100000:0x1FFFFF]", busBlock("flash", 1, 8)) +
    addressSpace("a RAMB16 [0:0x1FFF]", busBlock("u", 2, 8, {"LOC = X0Y1", "PLACED = X1Y2 INPUT = old.mem"}) +
                                            busBlock("v", 2, 8, {"", "INIT = init.mem"})) +
    "END_ADDRESS_MAP;\n" + addressSpace("c RAMB18 [0x4000:0x48FF]", busBlock("w", 1, 36));

class Merging : public MergeFixture {
protected:
    Merging() {
        folder.write("map.bmm", kMap);
        folder.write("init.mem", "@1 5A");
    }

    void addData(const char* name, const std::string& content, std::optional<std::uint32_t> start = {}) {
        folder.write(name, content);
        set.AddDataFile(name);
        if (start) set.AddDataFileStartAddress(*start);
        ASSERT_EQ(set.FinalizeDataFile(), 0);
    }

    // The mapping is gone when the translation is used.
    BwUtil_Translate translate(const char* maps = "map.bmm") {
        set.AddBMMFile(maps);
        BwUtil_BMMMapping mapping(&set, nullptr, &result);
        EXPECT_EQ(result, 0) << messages();
        return BwUtil_Translate(&mapping, &set, nullptr, &result);
    }

    BwUtil_Parameter_Set set;
    Mapping::BwUtil_Results result = Mapping::kUnknownName;
};

Texts bramsOf(BwUtil_BramSpace& space) {
    Texts names;
    while (const BwUtil_Bram* const bram = space.GetNextBram()) names.push_back(bram->GetInstanceName());
    return names;
}

// "processor's number: load address, PROM address, file, bytes" for each memory.
Texts memoriesOf(BwUtil_Translate& translation, std::uint32_t mask) {
    Texts lines;
    translation.ResetNextEmbeddedProcessor();
    for (BwUtil_EmbeddedProcessor* processor; translation.GetNextEmbeddedProcessor(mask, processor) == 0;) {
        const std::size_t before = lines.size();
        for (BwUtil_External_Memory* memory; processor->GetNextExternalMemory(memory) == 0;) {
            std::ostringstream line;
            line << processor->GetProcessorID() << ": " << std::hex << memory->GetMemoryLoadAddress() << ' ';
            if (std::uint32_t address; memory->GetMemoryPROMAddress(address)) line << address << ' ';
            line << memory->GetNextTranslationFilename() << ' ';
            line.write(reinterpret_cast<const char*>(memory->GetMemoryDataPointer()),
                       memory->GetMemoryByteCount());
            lines.push_back(line.str());
        }
        EXPECT_EQ(processor->GetExternalMemoryCount(), lines.size() - before);
    }
    return lines;
}

TEST_F(Merging, ParameterSetGivesBackWhatItWasTold) {
    EXPECT_EQ(set.GetBMMFile(), nullptr);
    EXPECT_EQ(set.GetNextDataFile(), nullptr);
    EXPECT_EQ(set.AddBMMFile("\"a b.bmm\",c.bmm"), 0);
    EXPECT_STREQ(set.GetBMMFile(), "a b.bmm");
    set.AddBITFile("top.bit");
    set.AddBITFile(set.GetBitFile());
    EXPECT_STREQ(set.GetBitFile(), "top.bit");
    set.AddMEMFilePath("out");
    EXPECT_STREQ(set.GetMEMFilePath(), "out");
    EXPECT_EQ(set.AddPartName("dq3b500e-4fg320"), 0);
    EXPECT_STREQ(set.GetPartName(), "dq3b500e-4fg320");

    set.AddDataFileTagName("early");
    set.AddDataFile("one.elf");
    set.AddDataFileTagName("cpu.a");
    set.AddDataFileTagName("boot");
    set.AddDataFile("two.elf");
    EXPECT_EQ(set.GetDataFileCount(), 2u);
    EXPECT_EQ(set.FinalizeDataFile(), 0);
    EXPECT_EQ(set.ResetNextDataFile(), 2u);
    const char* const* tags = nullptr;
    EXPECT_EQ(set.GetDataFileTagNameList(tags), 0u);
    EXPECT_STREQ(set.GetNextDataFile(), "one.elf");
    ASSERT_EQ(set.GetDataFileTagNameList(tags), 2u);
    EXPECT_THAT(Texts(tags, tags + 2), ElementsAre("cpu.a", "boot"));
    EXPECT_STREQ(set.GetNextDataFile(), "two.elf");
    EXPECT_STREQ(set.GetNextDataFile(), "two.elf");
}

TEST_F(Merging, NoArgumentBecomesAnOption) {
    EXPECT_EQ(set.AddPartName("4tlx25 -log x"), 14);
    EXPECT_EQ(set.AddPartName(nullptr), 3);
    EXPECT_EQ(set.AddOutputMessageFiltering("E -log x"), 14);
    EXPECT_EQ(set.AddFileOutputFormats("out", "u a -log"), 14);
    set.AddDataFile("a.elf");
    set.AddDataFileTagName("cpu -log x");
    EXPECT_EQ(set.FinalizeDataFile(), 14);
    set.AddDataFileStartAddress(1);
    EXPECT_EQ(set.FinalizeDataFile(), 14);
    set.AddGeneratedBMMInfo("m rom 16 8 -log x", "", "");
    EXPECT_EQ(set.FinalizeGeneratedBMMInfo(), 3);
    EXPECT_EQ(messageNumbers(), "74 67 67 59 11 11");
    EXPECT_FALSE(std::filesystem::exists("x.wvl"));

    addData("a\" -log x \"b.mem", "@100000 41");
    BwUtil_Translate translation = translate();
    EXPECT_THAT(memoriesOf(translation, 0xF00F), ElementsAre("7: 100000 a\" -log x \"b.mem A"));
    EXPECT_FALSE(std::filesystem::exists("x.wvl"));
}

TEST_F(Merging, KeepsTheChoiceOfMessagesAndClosesTheLogWithItsSet) {
    {
        BwUtil_Parameter_Set quiet;
        quiet.AddLogFile("log");
        quiet.AddPartName("none");
        quiet.AddOutputMessageFiltering("e");
        const BwUtil_BramMapping other;
        const BwUtil_BMMMapping mapping(&quiet, nullptr, &result);
        EXPECT_EQ(result, 1);
        EXPECT_EQ(messageNumbers(), "74");
    }
    const BwUtil_BMMMapping mapping(&set, nullptr, &result);
    EXPECT_EQ(messageNumbers(), "112");
    EXPECT_THAT(folder.read("log.wvl"),
                testing::AllOf(testing::StartsWith("// Release "), testing::EndsWith("name 'none'.\n\n")));
}

TEST_F(Merging, SelectsAddressSpaces) {
    set.AddBMMFile("map");
    BwUtil_BMMMapping mapping(&set, nullptr, &result);
    const char* const* names = nullptr;
    const std::uint32_t count = mapping.GetAddressSpaceNames(names);
    EXPECT_THAT(Texts(names, names + count), ElementsAre("cpu", "cpu.a", "cpu.b", "c"));

    BwUtil_BramSpace* space = nullptr;
    const auto selected = [&](std::uint32_t mask, std::int32_t number, std::vector<const char*> wanted = {}) {
        const int code =
            mapping.GetAddressSpace(mask, number, wanted.empty() ? nullptr : wanted.data(), space);
        EXPECT_EQ(space == nullptr, code != 0);
        return code == 0 ? bramsOf(*space) : Texts{std::to_string(code)};
    };
    EXPECT_THAT(selected(0, 0), ElementsAre("u0", "u1", "v0", "v1"));
    EXPECT_THAT(selected(0, 0), ElementsAre());
    EXPECT_THAT(selected(0, 0), ElementsAre("w0"));
    EXPECT_THAT(selected(0, 0), ElementsAre("4"));
    EXPECT_EQ(mapping.ResetNextAddressSpace(4), 4);
    EXPECT_EQ(mapping.ResetNextAddressSpace(3), 0);
    EXPECT_THAT(selected(0, 0), ElementsAre("w0"));
    EXPECT_EQ(mapping.ResetNextAddressSpace(1), 0);
    EXPECT_THAT(selected(Mapping::kMemory, -1), ElementsAre());
    EXPECT_THAT(selected(0, 0), ElementsAre("4"));
    EXPECT_THAT(selected(0, 3, {"c", "cpu.a", "cpu"}), ElementsAre("w0", "u0", "u1", "v0", "v1"));
    EXPECT_THAT(selected(0, 3), ElementsAre("w0"));
    EXPECT_THAT(selected(0, 4), ElementsAre("4"));
    EXPECT_THAT(selected(0, 1, {"a"}), ElementsAre("19"));
    EXPECT_EQ(messageNumbers(), "80");
}

TEST_F(Merging, ShowsAndChangesBlockRams) {
    Mapping mapping;
    BwUtil_BramSpace* space = nullptr;
    EXPECT_EQ(mapping.OpenBramMapping("none", "map.bmm"), 8);
    EXPECT_EQ(mapping.GetAddressSpace(-1, nullptr, space), 4);
    ASSERT_EQ(mapping.OpenBramMapping("4tlx25", "map"), 0);
    EXPECT_EQ(mapping.CountMappingSpaces(), 3u);
    ASSERT_EQ(mapping.GetAddressSpace(-1, nullptr, space), 0);
    EXPECT_EQ(space->CountSpaceBrams(), 5u);

    BwUtil_Bram* bram = space->GetNextBram();
    EXPECT_STREQ(bram->GetMappingFileName(), "map.bmm");
    EXPECT_STREQ(bram->GetLogicalType(), "RAMB16_S8");
    EXPECT_STREQ(bram->GetLocation(), "RAMB16_X0Y1");
    EXPECT_EQ(bram->GetInitStringCount(), 0u);
    EXPECT_EQ(bram->SetLocation("RAMB16_X2Y2"), 6);
    EXPECT_THAT(
        messages(),
        HasSubstr(
            "'u0' is hard LOC'ed to 'X0Y1'.\n    An attempt was made to change the location to 'X2Y2'"));

    bram = space->GetNextBram();
    EXPECT_EQ(bram->SetLocation("X2Y2"), 5);
    EXPECT_EQ(bram->SetLocation("RAMB16_X2"), 3);
    EXPECT_EQ(bram->SetLocation("RAMB16_r5c2"), 0);
    EXPECT_EQ(bram->GetLocation(), nullptr);
    bram->SetMEMInputFileName("old.mem");
    EXPECT_EQ(messages(), "");
    bram->SetMEMInputFileName("new one.mem");
    EXPECT_EQ(messageNumbers(), "110");
    EXPECT_STREQ(bram->GetMEMInitFileName(), "new one.mem");
    EXPECT_EQ(mapping.CloseBramMapping(1), 0);
    EXPECT_THAT(folder.read("map_bd.bmm"), HasSubstr("u1 [7:0] INPUT = \"new one.mem\" PLACED = X2Y5;"));
    std::filesystem::remove("map_bd.bmm");
    std::filesystem::create_directory("map_bd.bmm");
    EXPECT_EQ(mapping.CloseBramMapping(1), 1);
}

TEST_F(Merging, TranslatesIntoASelectionAndGivesInitStrings) {
    Mapping mapping;
    BwUtil_BramSpace* space = nullptr;
    mapping.OpenBramMapping("4tlx25", "map.bmm");
    ASSERT_EQ(mapping.GetAddressSpace(3, nullptr, space), 0);
    folder.write("low.mem", "@0 11");
    folder.write("my data.mem", "@4000 A12345678 50000009A");
    EXPECT_EQ(space->TranslateDataFile("low.mem"), 4);
    EXPECT_EQ(space->TranslateDataFile("\"my data.mem\" tag c"), 0);

    BwUtil_Bram* const bram = space->GetNextBram();
    EXPECT_EQ(bram->GetInitStringCount(), 72u);
    std::map<std::string, std::string> strings;
    const char *name, *value;
    while (bram->GetNextInitString(name, value) == 0) strings[name] = value;
    EXPECT_EQ(name, nullptr);
    EXPECT_EQ(strings.size(), 72u);
    EXPECT_EQ(strings["INIT_00"], std::string(48, '0') + "0000009A12345678");
    EXPECT_EQ(strings["INITP_00"], std::string(62, '0') + "5A");
    EXPECT_EQ(strings["INITP_07"], std::string(64, '0'));
}

TEST_F(Merging, ShowsProcessorsAndTheirMemories) {
    addData("app.elf",
            samples::elfFile({{"x", 0x100200, 0, "late"}, {"y", 0x10, 0, "ram"}, {"z", 0x900000, 0, "lost"}},
                             0x10));
    addData("more.mem", "@100000 6869 @100010 21", 0x2000);
    addData("last.mem", "@4000 6F6B");
    BwUtil_Translate translation = translate();
    EXPECT_EQ(result, 0);
    EXPECT_EQ(translation.GetEmbeddedProcessorCount(), 2u);
    const Texts expected = {"7: 10 app.elf ram", "7: 100000 2000 more.mem hi", "7: 100010 2010 more.mem !",
                            "7: 100200 app.elf late", "0: 4000 2011 last.mem ok"};
    EXPECT_EQ(memoriesOf(translation, 0xF00F), expected);
    EXPECT_THAT(memoriesOf(translation, Mapping::kBlockRams), ElementsAre(expected.front(), expected.back()));

    BwUtil_EmbeddedProcessor* processor = nullptr;
    EXPECT_EQ(translation.GetNextEmbeddedProcessor(0xF00F, processor), 16);
    translation.ResetNextEmbeddedProcessor();
    translation.GetNextEmbeddedProcessor(0xF00F, processor);
    std::uint32_t start = 0;
    EXPECT_EQ(processor->GetProcessorType(), Mapping::kHalyard);
    EXPECT_EQ(processor->GetProcessorStartAddress(start), 0);
    EXPECT_EQ(start, 0x10u);
    translation.GetNextEmbeddedProcessor(0xF00F, processor);
    EXPECT_EQ(processor->GetProcessorStartAddress(start), 13);

    BwUtil_BMMMapping second(&set, nullptr, nullptr);
    BwUtil_Translate again(&second, &set, nullptr, nullptr);
    EXPECT_EQ(memoriesOf(again, 0xF00F), expected);
}

TEST_F(Merging, GeneratesAMapForEachSegmentOutsideTheMaps) {
    addData("my app.elf",
            samples::elfFile({{"x", 0x900000, 0, "one"}, {"y", 0, 0, ""}, {"z", 0x10, 0, "ram"}}), 0x100);
    addData("same.mem", "@900000 74776F");
    BwUtil_Translate translation = translate("map.bmm,*");
    EXPECT_EQ(result, 0);
    EXPECT_THAT(memoriesOf(translation, 0xF00F),
                ElementsAre("7: 10 103 my app.elf ram", "100: 900000 100 my app.elf one",
                            "101: 900000 106 same.mem two"));
}

TEST_F(Merging, FillsLanesFromInitFilesUnlessToldNotTo) {
    const auto lastDigits = [](BwUtil_Translate translation) {
        BwUtil_Bram* bram = nullptr;
        for (int i = 0; i < 4; ++i) translation.GetNextBram(bram);
        const char *name, *value;
        return bram->GetNextInitString(name, value) == 0 ? std::string(value + 60) : "none";
    };
    EXPECT_EQ(lastDigits(translate()), "5A00");
    set.AddAutoInitalizeFromMEMFiles(false);
    EXPECT_EQ(lastDigits(translate("*")), "none");
}

TEST_F(Merging, BuildsAMapFromLinesOfInformation) {
    set.AddGeneratedBMMInfo(" a * 0 16 f RAMB16 4096 8 / c pair", "mem", "top/mem");
    set.AddGeneratedBMMInfo("c pair * 0", "low", "top/sub/low");
    set.AddGeneratedBMMInfo("c pair * 1", "high", "");
    set.AddGeneratedBMMInfo("z is no statement", "", "");
    ASSERT_EQ(set.FinalizeGeneratedBMMInfo(), 0) << messages();
    EXPECT_STREQ(set.GetGeneratedBMMInfo(), "a mem 0 16 f RAMB16 4096 8 */ high top/sub/low ");
    BwUtil_BMMMapping mapping(&set, nullptr, &result);
    EXPECT_EQ(mapping.Create_Annotated_BMM_File("_x"), 0);
    EXPECT_THAT(folder.read("Auto_Generated_x.bmm"), HasSubstr("high [15:8];\n        top/sub/low [7:0];"));
}

TEST_F(Merging, AFailedMappingHasNothingToTranslate) {
    set.AddBMMFile("absent");
    BwUtil_BMMMapping mapping(&set, nullptr, &result);
    EXPECT_EQ(result, 1);
    BwUtil_Translate translation(&mapping, &set, nullptr, &result);
    EXPECT_EQ(result, 4);
    BwUtil_Bram* bram = nullptr;
    EXPECT_EQ(translation.GetEmbeddedProcessorCount(), 0u);
    EXPECT_EQ(translation.GetNextBram(bram), 5);
}

TEST_F(Merging, TellsOfBitsThatBlockRamsLoseWhenTheirContentsAreTaken) {
    folder.write("parity.bmm", addressSpace("c RAMB18 [0:0x8FF]", busBlock("w", 1, 9, {"LOC = X0Y0"})));
    addData("data.mem", "7A");
    set.AddPartName("5tlx50");
    set.AddBMMFile("parity.bmm");
    const std::function<void(BwUtil_Translate&)> waysToTakeThem[] = {
        [](BwUtil_Translate& translation) {
            BwUtil_Bram* bram = nullptr;
            const char *name, *value;
            translation.GetNextBram(bram);
            bram->GetNextInitString(name, value);
        },
        [this](BwUtil_Translate& translation) {
            std::uint8_t image[4] = {};
            translation.TranslateBITImage(image, sizeof image, &set, nullptr);
        },
    };
    for (const auto& take : waysToTakeThem) {
        BwUtil_BMMMapping mapping(&set, nullptr, &result);
        BwUtil_Translate translation(&mapping, &set, nullptr, &result);
        EXPECT_THAT(memoriesOf(translation, 0xF00F), ElementsAre("0: 0 data.mem z"));
        EXPECT_EQ(messages(), "");
        take(translation);
        EXPECT_THAT(messages(), HasSubstr("loses bits"));
    }
}

TEST_F(Merging, RewritesAnImageAtTheLocationsThatWereSet) {
    folder.write("one.bmm", addressSpace("c RAMB16 [0:0x7FF]", busBlock("w", 1, 8)));
    addData("data.mem", "FF");
    BwUtil_Translate translation = translate("one.bmm");
    const board::DeviceType* const type = board::findDeviceType("3b500e");
    const std::vector<std::uint8_t> original = board::sampleStream(*type, 700);
    std::vector<std::uint8_t> image = original;
    const auto rewrite = [&](BwUtil_Message_Callback progress = nullptr) {
        return translation.TranslateBITImage(image.data(), static_cast<std::uint32_t>(image.size()), &set,
                                             progress);
    };
    EXPECT_EQ(rewrite(), 8);
    set.AddPartName("3b500e");
    EXPECT_EQ(rewrite(), 12);
    EXPECT_EQ(messageNumbers(), "47");
    EXPECT_EQ(image, original);

    BwUtil_Bram* bram = nullptr;
    translation.GetNextBram(bram);
    bram->SetLocation("RAMB16_X9Y0");
    EXPECT_EQ(rewrite(), 3);
    bram->SetLocation("RAMB16_X1Y0");
    EXPECT_EQ(rewrite([](std::uint32_t percent, const char*) -> std::int32_t { return percent == 100; }), 15);
    EXPECT_EQ(image, original);
    static std::vector<std::uint32_t> percents;
    percents.clear();
    EXPECT_EQ(rewrite([](std::uint32_t percent, const char*) { return percents.push_back(percent), 0; }), 0);
    EXPECT_NE(image, original);
    ASSERT_EQ(percents.size(), 100u);
    EXPECT_TRUE(std::ranges::is_sorted(percents) && percents.back() == 100);

    // A header of any length may stand before it.
    const std::vector<std::uint8_t> rewritten = std::exchange(image, board::sampleBitFile(*type, 700));
    const auto start = image.end() - rewritten.size();
    const std::vector<std::uint8_t> header(image.begin(), start);
    EXPECT_EQ(rewrite(), 0);
    EXPECT_TRUE(std::equal(header.begin(), header.end(), image.begin()));
    EXPECT_TRUE(std::equal(start, image.end(), rewritten.begin()));
    set.AddPartName("3b1200e");
    EXPECT_EQ(rewrite(), 8);
}

}  // namespace
