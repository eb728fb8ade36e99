#include "cable/support/Access.h"

#include <gtest/gtest.h>

#include "tests/support/cables/SimulatedCables.h"

namespace DorCommNS {
namespace {

class AccessToAPort : public testing::Test {
    SimulatedCables locksOfItsOwn_{{}};
};

TEST(Access, HasAnIdForEachPortAndKind) {
    EXPECT_EQ(Access::generatePortId("usb2", 3, Access::SHARE), 163);
    EXPECT_EQ(Access::generatePortId("LPT", 1, Access::COUNT), 1021);
    EXPECT_EQ(Access::generatePortId("XYZ", 5, Access::SHARE), 100);
}

TEST_F(AccessToAPort, LocksForOneAtATime) {
    Access second(160, Access::SHARE);
    {
        Access first(160, Access::SHARE);
        EXPECT_TRUE(first.lock() && !first.lock());
        EXPECT_FALSE(second.lock() || second.unlock());
        EXPECT_TRUE(first.unlock() && first.lock());
        EXPECT_TRUE(Access(161, Access::SHARE).lock());
    }
    EXPECT_TRUE(second.lock());
}

TEST_F(AccessToAPort, CountsFiveClients) {
    Access counter(1060, Access::COUNT);
    for (int client = 0; client < 6; ++client) EXPECT_EQ(Access(1060, Access::COUNT).decCount(), client < 5);
    EXPECT_EQ(counter.getNormalizedCount(), 5);
    for (const int free : {1, 2, 3, 4, 5, 0}) EXPECT_EQ(counter.incCount(), free);
}

}  // namespace
}  // namespace DorCommNS
