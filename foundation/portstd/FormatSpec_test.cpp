/*
 * Checks a single format that mixes 32-bit and 64-bit integers, narrow and wide texts, left
 * alignment and zero padding.
 */
#include <gtest/gtest.h>
#include "foundation/portstd/Port_Printf.h"
namespace Port {
namespace {
TEST(Formatting, First) {
    EXPECT_EQ(formatted("%d %lU %s %z|%-5d|%05.1f", -3, std::uint64_t{1} << 40, "abc", L"wide", 7, 2.25),
              "-3 1099511627776 abc wide|7    |002.2");
}
}  // namespace
}  // namespace Port
