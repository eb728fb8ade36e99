#include "platform/ByteReader.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

TEST(ByteReader, ReadsNumbersInBothOrders) {
    const std::uint8_t bytes[] = {0x01, 0x02, 0x03, 0x04, 0x01, 0x02, 0x03, 0x04, 0xFF};
    ByteReader in(bytes);
    EXPECT_EQ(in.u32(), 0x04030201u);
    EXPECT_EQ(in.u32BigEndian(), 0x01020304u);
    EXPECT_FALSE(in.complete());
    EXPECT_EQ(in.u8(), 0xFF);
    EXPECT_TRUE(in.complete());
}

TEST(ByteReader, StaysFailedAfterTheFirstMissingByte) {
    const std::uint8_t bytes[] = {1, 2, 3};
    ByteReader in(bytes);
    EXPECT_TRUE(in.bytes(~std::uint64_t{0}).empty());
    EXPECT_EQ(in.u8(), 0) << "although bytes remain";
    EXPECT_TRUE(in.failed());
    EXPECT_FALSE(in.complete());
}

}  // namespace
}  // namespace platform
