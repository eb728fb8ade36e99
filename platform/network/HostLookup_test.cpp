#include "platform/network/HostLookup.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

TEST(HostLookup, KnowsTheMachineItself) {
    const auto host = lookUpHost("localhost");
    ASSERT_TRUE(host);
    ASSERT_FALSE(host->addresses.empty());
    EXPECT_EQ(host->addresses[0], "127.0.0.1");
    EXPECT_FALSE(lookUpHost("no.such.host.invalid"));
}

TEST(HostLookup, ReadsDottedAddresses) {
    const auto address = parseAddress("1.2.3.4");
    ASSERT_TRUE(address);
    EXPECT_EQ(reinterpret_cast<const unsigned char&>(*address), 1);
    EXPECT_FALSE(parseAddress("1.2.3.4.5"));
}

}  // namespace
}  // namespace platform
