#include "tools/memmerge/datautil/BwUtil_Data_Utils.h"

#include <gtest/gtest.h>

#include "tests/support/merging/MergeFixture.h"
#include "tests/support/merging/MergeSamples.h"
#include "tools/memmerge/interface/BwUtil_Parameter_Set.h"

namespace {

class DataUtils : public MergeFixture {
protected:
    BwUtil_Data_Utils open(const char* name) { return {name, BwUtil_Data_Utils::kNoDump, &result}; }

    BwUtil_BramMapping::BwUtil_Results result = BwUtil_BramMapping::kUnknownName;
};

TEST_F(DataUtils, ShowsAProgram) {
    folder.write(
        "app.release.ELF",
        samples::elfFile({{".text", 0x100, 0x8000, "code"}, {".data", 0x200, 0x9000, "xy"}}, 0x8002));
    const BwUtil_Data_Utils file = open("app.release.ELF");
    ASSERT_EQ(result, 0);
    EXPECT_STREQ(file.GetDataFileExtension(), "ELF");
    EXPECT_EQ(file.GetDataFileStatupAddressStyle(), 2u);
    EXPECT_EQ(file.GetDataFileStatupAddressValue(), 0x8002u);
    std::uint32_t lowest = 0, highest = 0;
    file.GetProgramSectionAddressRange(lowest, highest);
    EXPECT_EQ(std::pair(lowest, highest), std::pair(0x100u, 0x201u));

    ASSERT_EQ(file.GetProgramSectionCount(), 2u);
    EXPECT_EQ(file.GetProgramSectionLoadAddress(1), 0x200u);
    EXPECT_EQ(file.GetProgramSectionVirtualAddress(1), 0x9000u);
    EXPECT_EQ(file.GetProgramSectionbufferByteSize(1), 2u);
    EXPECT_EQ(file.GetProgramSectionBufferAddress(1)[1], 'y');
    EXPECT_EQ(file.GetProgramSectionBufferAddress(2), nullptr);

    ASSERT_EQ(file.GetSectionCount(), 4u);
    EXPECT_STREQ(file.GetSectionName(1), ".text");
    EXPECT_EQ(file.GetSectionLoadAddress(1), 0u);
    EXPECT_EQ(file.GetSectionVirtualAddress(1), 0x8000u);
    EXPECT_EQ(file.GetSectionbufferByteSize(1), 4u);
    EXPECT_EQ(file.GetSectionBufferAddress(1)[0], 'c');
    EXPECT_EQ(file.GetSectionName(UINT32_MAX), nullptr);
}

TEST_F(DataUtils, ShowsAText) {
    folder.write("a.mem", "@20 01 @10 0203");
    const BwUtil_Data_Utils file = open("a.mem");
    EXPECT_EQ(file.GetProgramSectionCount(), 2u);
    EXPECT_EQ(file.GetProgramSectionVirtualAddress(1), 0x10u);
    EXPECT_EQ(file.GetSectionCount(), 0u);
    EXPECT_EQ(file.GetDataFileStatupAddressStyle(), 0u);
}

TEST_F(DataUtils, TellsOfFailuresByItsResultAlone) {
    const BwUtil_Parameter_Set talkative;  // of the other library
    folder.write("bad.mem", "0x12");
    folder.write("empty.mem", "");
    for (const auto& [name, expected] :
         {std::pair{"a.hex", 10}, {"absent", 1}, {"bad.mem", 2}, {"empty.mem", 17}}) {
        EXPECT_EQ(open(name).GetProgramSectionCount(), 0u);
        EXPECT_EQ(result, expected) << name;
    }
    EXPECT_EQ(messages(), "");
}

}  // namespace
