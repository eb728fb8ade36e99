#include "cable/support/firmware/IntelHex.h"

#include <gmock/gmock.h>

namespace DorCommNS {
namespace {

TEST(IntelHex, GivesDataRecordsAtTheAddressesOfTheirSegments) {
    const auto records = parseIntelHex(
        "made by hand\n:0219B90000012B\r\n:020000020100FB\n: 01 0010  00 "
        "AA45\n:0400000300000000F9\n:00000001FF\nrest",
        true, nullptr);
    ASSERT_TRUE(records);
    ASSERT_EQ(records->size(), 2u);
    EXPECT_EQ(records->front().address, 0x19B9);
    EXPECT_THAT(records->front().bytes, testing::ElementsAre(0, 1));
    EXPECT_EQ(records->back().address, 0x1010);
}

TEST(IntelHex, RefusesDamagedTexts) {
    const std::pair<const char*, const char*> kCases[] = {
        {":0219B90000012C\n", "line 1 is damaged"},  // checksum
        {":0319B90000012A\n", "line 1 is damaged"},  // count
        {":0219B900000x2B\n", "line 1 is damaged"},
        {":\n", "line 1 is damaged"},
        {":0219B90000012B\nwords\n", "line 2 is damaged"},
        {":02FFFF00000000\n", "address out of range"},
        {":020000021000EC\n:0100000000FF\n", "address out of range"},
        {":0219B90000012B\n", "no end record"},
    };
    for (const auto& [text, reason] : kCases) {
        std::string error;
        EXPECT_FALSE(parseIntelHex(text, false, &error)) << text;
        EXPECT_THAT(error, testing::HasSubstr(reason)) << text;
    }
}

}  // namespace
}  // namespace DorCommNS
