/*
 * Tests the primality check, the searches in both directions, the ranges and the table of sizes.
 * The numbers sit where mistakes are likely: around 2, at composites that resemble primes, and at
 * the upper end of 64 bits.
 */
#include "utilities/math/Util_Prime.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdint>
#include <vector>

namespace Util {
namespace {

using testing::ElementsAre;

// The largest prime below 2^64, so a search upward from the next number must give 0.
constexpr std::uint64_t kLargest = 18446744073709551557u;

TEST(Prime, IsToldFromOtherNumbers) {
    // 561 is 3 * 11 * 17, yet passes the simple Fermat test for every base without a common
    // factor. The product near the end has no small factor and nearly fills 64 bits.
    const struct {
        std::uint64_t number;
        bool isPrime;
    } cases[] = {
        {0, false},
        {1, false},
        {2, true},
        {7, true},
        {9, false},
        {37, true},
        {561, false},
        {3215031751, false},           // few witnesses convict this one
        {3825123056546413051, false},  // and this one
        {4294967291u * 4294967279u, false},
        {kLargest, true},
        {kLargest + 2, false},
    };
    Prime exact, guessing;
    guessing.checkPrimeBy(Prime::WITNESS);
    for (const auto& [number, isPrime] : cases) {
        EXPECT_EQ(exact.isPrime(number), isPrime) << number;
        EXPECT_EQ(guessing.isPrime(number), isPrime) << number;
    }
    guessing.setMaxTrialsForWitnessCheck(1);
    // A single trial draws no witness, so even 9 passes.
    EXPECT_TRUE(guessing.isPrime(9));
}

TEST(Prime, IsFoundNearANumber) {
    const struct {
        std::uint64_t number, below, above;
    } cases[] = {
        {0, 0, 2}, {2, 2, 2}, {3, 3, 3}, {4, 3, 5}, {14, 13, 17}, {17, 17, 17}, {kLargest + 1, kLargest, 0},
    };
    for (const auto& [number, below, above] : cases) {
        EXPECT_EQ(Prime().primeLessThanEqual(number), below) << number;
        EXPECT_EQ(Prime().primeGreaterThanEqual(number), above) << number;
    }
}

TEST(Prime, IsListedWithOthers) {
    EXPECT_THAT(Prime().primeNumbersInRange(20, 10), ElementsAre(11, 13, 17, 19));
    EXPECT_THAT(Prime().primeNumbersInRange(0, 3), ElementsAre(2, 3));
    // The range reaches beyond the last prime, so the listing must stop when the search returns 0.
    EXPECT_THAT(Prime().primeNumbersInRange(UINT64_MAX, kLargest - 1), ElementsAre(kLargest));
    EXPECT_EQ(Prime().primeNumbersInRange(0, 100'000).size(), 9592);
}

TEST(Prime, IsAtHandForEverySizeOfATable) {
    std::vector<std::uint64_t> sizes{3};
    std::uint64_t number = 4, size;
    // Asking for size + 1 visits the table entries one by one. That number is even and so never an
    // entry itself; getting it back means the table has ended.
    for (; (size = Prime::anyPrimeGreaterThanEqual(number)) != number; number = size + 1) {
        EXPECT_TRUE(Prime().isPrime(size)) << size;
        // Neighbouring sizes are about 4.4% apart; the 4 allows for gaps between small primes.
        EXPECT_LE(size, number + number / 10 + 4);
        sizes.push_back(size);
    }
    EXPECT_EQ(sizes.size(), 410);
    EXPECT_EQ(sizes.back(), 2056468787);
    EXPECT_EQ(Prime::anyPrimeGreaterThanEqual(61), 67);
    EXPECT_EQ(Prime::anyPrimeGreaterThanEqual(2), 2);
    EXPECT_EQ(Prime::anyPrimeGreaterThanEqual(3'000'000'000), 3'000'000'000);
}

}  // namespace
}  // namespace Util
