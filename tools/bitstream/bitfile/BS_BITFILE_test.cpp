#include "tools/bitstream/bitfile/BS_BITFILE.h"

#include "tools/bitstream/testing/MappedBitfile.h"
#include "tools/bitstream/testing/Samples.h"

namespace {

using namespace samples;
using testing::ExitedWithCode;
using testing::HasSubstr;

class BitFile : public InFolder {
protected:
    std::unique_ptr<MappedBitfile> withData(const std::string& entries) {
        auto file = std::make_unique<MappedBitfile>("dq4000", 12, 8);
        file->takeDeviceData(folder.write("data" + std::to_string(count_++) + ".acd", "::" + entries + ";"));
        return file;
    }

private:
    int count_ = 0;
};

TEST_F(BitFile, KnowsFamilyAndVoltageOfItsArchitecture) {
    const std::tuple<const char*, FAMILY, VOLTS> cases[] = {
        {"dq4700", FAMILY_DQ47, VOLTS_UNKNOWN},     {"dq4000e", FAMILY_DQ4000, VOLTS_5_0},
        {"briscaxl", FAMILY_DQ4000, VOLTS_3_3},     {"brisca3a", FAMILY_BRISCA3A, VOLTS_UNKNOWN},
        {"brisca3e", FAMILY_TORNEL2, VOLTS_1_0},    {"TORNEL4", FAMILY_TORNEL4, VOLTS_1_2},
        {"tornel4x", FAMILY_TORNEL, VOLTS_UNKNOWN}, {"other", FAMILY_UNKNOWN, VOLTS_UNKNOWN},
    };
    for (const auto& [architecture, family, voltage] : cases) {
        const MappedBitfile file(architecture, 1, 1);
        EXPECT_EQ(file.getfamily(), family) << architecture;
        EXPECT_EQ(file.getvoltage(), voltage) << architecture;
    }
    EXPECT_THAT(said(), HasSubstr("Unsupported device family <other>"));
}

TEST_F(BitFile, PrefersFamilyAndVoltageOfItsDeviceData) {
    const auto file = withData("BSFAMILY=FB3E;BSVOLTAGE=1.0;");
    EXPECT_EQ(file->getfamily(), FAMILY_BRISCA3E);
    EXPECT_EQ(file->getvoltage(), VOLTS_1_0);
    const auto wrong = withData("BSFAMILY=fb3e;BSVOLTAGE=0.9;");
    EXPECT_EXIT(wrong->getfamily(), ExitedWithCode(1), "Invalid family fb3e");
    EXPECT_EXIT(wrong->getvoltage(), ExitedWithCode(1), "Invalid voltage string 0.9");
}

TEST_F(BitFile, OfNoFamilyCannotConvertItsBits) {
    const auto file = BS_BITFILE::newbitfile("top", "nonesuch", "none", 1, 1);
    EXPECT_EXIT(file->stream2map(), ExitedWithCode(19), "Invoked pure virtual");
    EXPECT_FALSE(file->ChangeBitOrder(BS_WIDTH_16));
    EXPECT_FALSE(file->prom_chain(file.get(), BS_CHAIN_BPI_SERIAL, 1, true));
    EXPECT_THAT(said(), HasSubstr("nonesuch devices do not support this type of chain"));
}

TEST_F(BitFile, KeepsSomeOptionsBehindTheDesignName) {
    const auto file = BS_BITFILE::newbitfile("top;a.c=;abc=1;A.C=Two", "tornel4", "4tlx25", 1, 1);
    EXPECT_STREQ(file->getoption("a.c"), "Two");
    EXPECT_EQ(file->getoption("bc"), nullptr);
    EXPECT_FALSE(file->setoption("Other", "1"));
    for (const char* const value : {"", "1;Encrypt=Yes"}) EXPECT_FALSE(file->setoption("UserID", value));
    EXPECT_TRUE(file->setoption("UserID", file->getoption("a.c")));
    EXPECT_FALSE(file->setoption("USERID", "again"));
    EXPECT_THAT(file->designName, testing::EndsWith("Two;UserID=Two"));
    file->stream.addbit(1);
    EXPECT_FALSE(file->setoption("Stepping", "1"));
}

TEST_F(BitFile, KeepsTheOptionsOfItsDeviceDataInTheMap) {
    const auto file = withData(
        "OPTIONS=Pull,Off,On:-Hidden,A:Unknown,A;QUERIES=Rate,Slow,Fast;"
        "OPTION_PULL=2,10,3,10,4,00,Off,11,On;"
        "OPTION_RATE=2,0,0,0,1,00,Slow,01,Fast,10,Slow;STATIC_RATE=0;");
    ASSERT_EQ(file->getNumOptions(), 2);
    Bs_Option& pull = *file->getOption("PULL");
    EXPECT_EQ(pull.getNumLegalValues(), 2);
    EXPECT_EQ(pull.getLegalValue(2), nullptr);
    EXPECT_TRUE(pull.isValue("off"));
    EXPECT_FALSE(pull.setOptionValue("Up"));
    EXPECT_TRUE(pull.setOptionValue("on"));
    EXPECT_STREQ(pull.getOptionValue(), "On");
    EXPECT_EQ(file->configMap->get(10, 3) + file->configMap->get(10, 4), 2);
    file->configMap->set(10, 3, 0);
    EXPECT_EQ(file->getoption("pull"), nullptr);

    file->configMap->set(0, 0, 1);
    file->configMap->set(0, 1, 1);
    EXPECT_FALSE(file->getOption(1)->setOptionValue("Fast"));
    EXPECT_TRUE(file->setoption("Rate", "Slow"));
    EXPECT_EQ(file->configMap->get(0, 0), 1);
    EXPECT_EQ(file->configMap->get(0, 1), 0);

    file->printinfo();
    EXPECT_THAT(
        said(),
        HasSubstr("Map: (12, 8) Express: FALSE Compat: FALSE Option: Pull = On Option: Rate = Slow All: -1"));
}

TEST_F(BitFile, MakesNoRuleOfMalformedOptionData) {
    for (const char* const rule :
         {"0,0,A", "1,0,0", "1,0,0,0,A,1", "2,0,0,0,1,0,A", "2147483647,0,0,0,A", "1,0,0,0,A;STATIC_X=1"})
        EXPECT_EQ(withData("OPTIONS=x,A;OPTION_X="s + rule + ';')->options.getnummanipulators(), 0) << rule;
}

TEST_F(BitFile, TakesLengthCountBitAndReadbackLengthsFromItsDeviceData) {
    const auto file = withData("DISABLE_LC=11,7,1;READBACK_CLOCK_COUNT=77;");
    EXPECT_FALSE(file->lc_disabled());
    EXPECT_TRUE(file->disable_lc());
    EXPECT_TRUE(file->lc_disabled());
    EXPECT_EQ(file->configMap->get(11, 7), 1);
    EXPECT_EQ(file->getReadbackLength(BS_BITFILE::RDBK_ALL), 77);
    EXPECT_EQ(file->getReadbackLength(BS_BITFILE::RDBK_POSTCRC), -1);
    file->configMap.reset();
    EXPECT_FALSE(file->disable_lc());
    EXPECT_FALSE(withData("DISABLE_LC=12,7,1;")->disable_lc());
    EXPECT_FALSE(withData("DISABLE_LC=1,1;")->disable_lc());
}

TEST_F(BitFile, CountsTheBitsInWhichStreamsDiffer) {
    MappedBitfile a("tornel", 1, 1), b("tornel", 1, 1);
    a.stream.addvalue(0b0000000001, 10);
    b.stream.addvalue(0b000000000000, 12);
    EXPECT_EQ(a.compare(&b, true), 3);
    EXPECT_EQ(said(), "Number of bits differs: 10 bits in file 1, 12 bits in file 2. bit 9 is 1 and 0 ");
}

TEST_F(BitFile, ComparesMapsWhereTheMaskIsClear) {
    MappedBitfile a("tornel", 2, 3), b("tornel", 2, 3), mask("tornel", 2, 3), other("tornel", 3, 2);
    a.configMap->set(0, 1, 1);
    b.configMap->set(1, 2, 1);
    mask.configMap->set(0, 1, 1);
    EXPECT_EQ(a.MaskAndCompare(&b, nullptr, 0), 2);
    EXPECT_EQ(said(), "");
    EXPECT_EQ(a.MaskAndCompare(&b, &mask, -1), 1);
    EXPECT_THAT(said(), testing::ContainsRegex("^bit \\(1, 2\\) is 0 and 1 .*There are 1 differences"));
    EXPECT_EQ(a.MaskAndCompare(&b, &other, 1), -1);
    EXPECT_THAT(said(), HasSubstr("different size"));
    EXPECT_EQ(a.MaskAndCompare(nullptr, nullptr, 0), -1);
}

TEST_F(BitFile, TakesAnOldBitfileOfTheSameDeviceOnly) {
    const auto of = [](const char* part) { return BS_BITFILE::newbitfile("top", "tornel4", part, 1, 1); };
    of("4tlx25")->setoldbitfile(of("dq4tlx25"));
    EXPECT_EXIT(of("4tlx25")->setoldbitfile(of("4tlx60")), ExitedWithCode(1), "does not match");
}

}  // namespace
