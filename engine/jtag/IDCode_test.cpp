#include "engine/jtag/IDCode.h"

#include <gtest/gtest.h>

namespace PelRT {
namespace {

TEST(IDCode, ConvertsBetweenNumberAndText) {
    EXPECT_EQ(IDCode().getIDCode(), std::string(32, '0'));
    EXPECT_EQ(IDCode(0x80000001u).getIDCode(), "10000000000000000000000000000001");
    EXPECT_EQ(IDCode("1X1").getIDCode32(), 5u);
    EXPECT_EQ(IDCode('1' + std::string(32, '0')).getIDCode32(), 0u);
    IDCode code;
    code.setIDCode("X1");
    EXPECT_EQ(code[0], 0);
    EXPECT_EQ(code[1], 1);
    EXPECT_EQ(code[40], 0);
}

TEST(IDCode, ComparesWithAnyValueBits) {
    EXPECT_EQ(IDCode("1X"), "0010");
    EXPECT_EQ(IDCode("011"), "1X");
    EXPECT_EQ(IDCode("1X"), 3u);
    EXPECT_EQ(IDCode(""), "");
    EXPECT_FALSE(IDCode("1x") == "10") << "only the capital letter means any value";
    EXPECT_FALSE(IDCode("1X") == "110");
}

}  // namespace
}  // namespace PelRT
