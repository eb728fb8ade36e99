#include "engine/jtag/detail/devices/DeviceList.h"

#include <gmock/gmock.h>

namespace PelRT {
namespace {

const std::string kCode = "XXXX" + std::string(27, '0') + "1";

TEST(DeviceList, ReadsEntriesHoweverTheyAreWritten) {
    const std::string lines[] = {
        kCode + " 6 1 2 ab",
        "XXXX_0000_0000_0000_0000_0000_0000_0001 6 1 2 ab",
        "  " + kCode + ", 6,1 ,2\tab  and more\r",
        kCode + " 6 1 2 ab#c",
        "\n# comment\n  \n" + kCode + " 6 1 2 ab\n\x1A",
    };
    for (const std::string& line : lines) {
        DeviceList list;
        list.add(line, "list", false);
        const DeviceRecord* record = list.find(0x70000001);
        ASSERT_TRUE(record) << line;
        EXPECT_EQ(record->name, "ab");
        EXPECT_EQ(record->irLength, 6u);
        EXPECT_EQ(record->familyType, 1u);
        EXPECT_EQ(record->familySubType, 2u);
        EXPECT_FALSE(list.find(0x70000003));
    }
}

TEST(DeviceList, NamesTheLineThatItRefuses) {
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
        DeviceList list;
        EXPECT_THAT([&] { list.add("# first\n" + line + "\n", "my.lst", false); },
                    testing::ThrowsMessage<std::logic_error>("Input error in file: my.lst line:1 - " +
                                                             std::string(reason)))
            << line;
    }
}

TEST(DeviceList, PrefersTheMostPreciseEntryAndThenTheUsers) {
    const std::string rest = std::string(27, '0') + "1 6 1 2 ";
    DeviceList list;
    list.add("XXXX" + rest + "any\n0001" + rest + "one\n0010" + rest + "two", "list", false);
    EXPECT_EQ(list.find(0x10000001)->name, "one");
    EXPECT_EQ(list.find(0x30000001)->name, "any");
    // Also what stands before a malformed line counts.
    EXPECT_THROW(list.add("0010" + rest + "mine\n?", "user", true), std::logic_error);
    EXPECT_EQ(list.find(0x20000001)->name, "mine");
    EXPECT_TRUE(list.find(0x20000001)->isUserEntry);
    EXPECT_EQ(list.find(0x10000001)->name, "one");
}

}  // namespace
}  // namespace PelRT
