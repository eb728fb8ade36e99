/*
 * Pins the known rows of Rand and Rand_r: the second state, 2524885223, is negative as a signed
 * number, so rounding toward zero gives 5759 and rounding down 5758.
 */
#include "foundation/portability/process/Port_Random.h"

#include <gtest/gtest.h>

namespace {

TEST(RandomNumbers, FollowTheClassicRows) {
    Port_Random::Srand(1);
    for (const int expected : {16838, 5759, 10113}) EXPECT_EQ(Port_Random::Rand(), expected);
    unsigned seed = 0;
    for (const int expected : {16838, 5758, 10113}) EXPECT_EQ(Port_Random::Rand_r(&seed), expected);
    EXPECT_NE(Port_Random::NoRepeatRand(), Port_Random::NoRepeatRand());
}

}  // namespace
