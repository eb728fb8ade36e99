#include "engine/jtag/Pel_DeviceData.h"

#include <gmock/gmock.h>

#include <sstream>

namespace PelRT {
namespace {

const std::string kCode = "XXXX" + std::string(27, '0') + "1";

void add(Pel_DeviceData& list, const std::string& text, const char* fileName, bool isUserEntry) {
    std::istringstream in(text);
    list.addEntriesFromFile(fileName, in, isUserEntry);
}

TEST(DeviceData, ReadsEntriesHoweverTheyAreWritten) {
    const std::string lines[] = {
        kCode + " 6 1 2 ab",
        "XXXX_0000_0000_0000_0000_0000_0000_0001 6 1 2 ab",
        "  " + kCode + ", 6,1 ,2\tab  and more\r",
        kCode + " 6 1 2 ab#c",
        "\n# comment\n  \n" + kCode + " 6 1 2 ab\n\x1A",
    };
    for (const std::string& line : lines) {
        Pel_DeviceData list;
        add(list, line, "list", false);
        const Pel_OneDeviceData* record = list.findByIdcode(0x70000001);
        ASSERT_TRUE(record) << line;
        EXPECT_EQ(record->getName(), "ab");
        EXPECT_EQ(record->getIRLength(), 6);
        EXPECT_EQ(record->getFamilyType(), 1);
        EXPECT_EQ(record->getSubType(), 2);
        EXPECT_FALSE(list.findByIdcode(0x70000003));
    }
}

TEST(DeviceData, NamesTheLineThatItRefuses) {
    const std::pair<std::string, const char*> cases[] = {
        {"01y", "invalid character in idcode."},
        {kCode + " 6# 1 2 ab", "non-digit character in register length."},
        {kCode + " 6 -1 2 ab", "non-digit character in family type."},
        {kCode + " 6 1 b ab", "non-digit character in sub type."},
        {kCode + " 6 1 2 a", "bad data."},
        {kCode + "1 6 1 2 ab", "bad data."},
        {kCode.substr(1) + " 6 1 2 ab", "bad data."},
        {kCode, "bad data."},
        {kCode + " 65536 1 2 ab", "bad data."},
        {kCode + " 4294967295 1 2 ab", "bad data."},
        {"01#", "bad data."},
    };
    for (const auto& [line, reason] : cases) {
        Pel_DeviceData list;
        EXPECT_THAT([&] { add(list, "# first\n" + line + "\n", "my.lst", false); },
                    testing::ThrowsMessage<std::logic_error>("Input error in file: my.lst line:1 - " +
                                                             std::string(reason)))
            << line;
    }
}

TEST(DeviceData, PrefersTheMostPreciseEntryAndThenTheUsers) {
    const std::string rest = std::string(27, '0') + "1 6 1 2 ";
    Pel_DeviceData list;
    add(list, "XXXX" + rest + "any\n0001" + rest + "one\n0010" + rest + "two", "list", false);
    EXPECT_EQ(list.findByIdcode(0x10000001)->getName(), "one");
    EXPECT_EQ(list.findByIdcode(0x30000001)->getName(), "any");
    // Also what stands before a malformed line counts.
    EXPECT_THROW(add(list, "0010" + rest + "mine\n?", "user", true), std::logic_error);
    EXPECT_EQ(list.findByIdcode(0x20000001)->getName(), "mine");
    EXPECT_TRUE(list.findByIdcode(0x20000001)->isUserEntry());
    add(list, "0010" + rest + "corrected\n0010" + rest + "repeated", "user", true);
    EXPECT_EQ(list.findByIdcode(0x20000001)->getName(), "corrected");
    EXPECT_EQ(list.findByIdcode(0x10000001)->getName(), "one");
}

}  // namespace
}  // namespace PelRT
