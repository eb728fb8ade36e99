#include "foundation/portability/process/Port_Host.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>

namespace Port {
namespace {

TEST(Host, IsResolvedWhenItIsMade) {
    const Host here;
    ASSERT_TRUE(here.IsValid());
    ASSERT_NE(here.AddressBegin(), here.AddressEnd());
    EXPECT_EQ(here.AddressBegin()->ToString(), "127.0.0.1");

    const Host unknown("no.such.host.invalid");
    EXPECT_FALSE(unknown.IsValid());
    EXPECT_EQ(unknown.AddressBegin(), unknown.AddressEnd());
    EXPECT_EQ(unknown.AliasBegin(), unknown.AliasEnd());
    EXPECT_EQ(unknown.GetName(), "no.such.host.invalid");
}

TEST(SocketAddress, HoldsItsNumberInNetworkOrder) {
    const std::uint32_t address = SocketAddress("1.2.3.4").GetAddress();
    EXPECT_EQ(std::memcmp(&address, "\1\2\3\4", 4), 0);
    EXPECT_EQ(SocketAddress("nonsense").GetAddress(), 0xFFFFFFFF);
    EXPECT_STREQ(SocketAddress("nonsense"), "nonsense");
}

TEST(LocalHostId, HasTwelveDigitsAndStays) {
    const std::string id(Host::GetLocalHostId());
    EXPECT_EQ(id.size(), 12U);
    EXPECT_EQ(id.find_first_not_of("0123456789abcdef"), id.npos);
    EXPECT_EQ(Host::GetLocalHostId(), id);
}

}  // namespace
}  // namespace Port
