/*
 * Tells primes from other numbers with the Miller-Rabin test and finds them by trying one odd
 * number after another. isPrime settles even numbers and those below 2, then uses either the fixed
 * witnesses or random ones. Searches and ranges rest on isPrime, so they are as reliable as the
 * chosen method. anyPrimeGreaterThanEqual looks its answer up in a table built at its first use.
 */
#include "utilities/math/Util_Prime.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdlib>

namespace Util {
namespace {

// Together they convict every number below 2^64 that is no prime.
constexpr std::uint64_t kWitnesses[] = {2, 3, 5, 7, 11, 13, 17, 19, 23, 29, 31, 37};

std::uint64_t multiply(std::uint64_t a, std::uint64_t b, std::uint64_t modulus) {
    // The product of two 64-bit numbers needs up to 128 bits.
    return static_cast<std::uint64_t>(static_cast<unsigned __int128>(a) * b % modulus);
}

// Whether the witness proves that a number is no prime: its power of number - 1 is not 1, or 1 turns out to
// have a third square root on the way there (Miller and Rabin).
bool convicts(std::uint64_t witness, std::uint64_t number) {
    const std::uint64_t exponent = number - 1;
    std::uint64_t power = 1;
    for (int bit = std::bit_width(exponent) - 1; bit >= 0; --bit) {
        const std::uint64_t square = multiply(power, power, number);
        // Modulo a prime, only 1 and number - 1 have the square 1. For 561 and witness 2 the power
        // reaches 67, whose square 4489 leaves 1, so 561 is convicted.
        if (square == 1 && power != 1 && power != number - 1) return true;
        power = exponent >> bit & 1 ? multiply(square, witness, number) : square;
    }
    return power != 1;
}

bool isOddPrime(std::uint64_t number) {
    // Must come before the witnesses: 37 as a witness against itself would give the power 0 and
    // convict a prime.
    for (const std::uint64_t prime : kWitnesses) {
        if (number % prime == 0) return number == prime;
    }
    return std::ranges::none_of(kWitnesses, [&](std::uint64_t witness) { return convicts(witness, number); });
}

bool passesTrials(std::uint64_t number, std::uint64_t maxTrials) {
    // Counting from 1 makes one trial fewer than maxTrials, so 1 tests nothing.
    for (std::uint64_t trial = 1; trial < maxTrials; ++trial) {
        const auto random = static_cast<std::uint64_t>(std::rand());
        if (convicts(1 + random % (number - 1), number)) return false;
    }
    return true;
}

// The odd primes below 60, then one for each sixteenth of a doubling, counted from 65537.
std::vector<std::uint64_t> tableSizes() {
    const Prime primes;
    std::vector<std::uint64_t> sizes = primes.primeNumbersInRange(3, 59);
    for (int sixteenths = -161; sixteenths < 240; ++sixteenths) {
        const double size = std::ceil(65537 * std::exp2(sixteenths / 16.0));
        const std::uint64_t prime = primes.primeGreaterThanEqual(static_cast<std::uint64_t>(size));
        // Small steps can meet in one prime: the first two sizes, 62 and 65, both lead to 67.
        if (prime != sizes.back()) sizes.push_back(prime);
    }
    return sizes;
}

}  // namespace

bool Prime::isPrime(std::uint64_t number) const {
    if (number < 2 || number % 2 == 0) return number == 2;
    return method_ == WITNESS ? passesTrials(number, maxTrials_) : isOddPrime(number);
}

std::uint64_t Prime::primeGreaterThanEqual(std::uint64_t number) const {
    if (number < 3) return 2;
    // Past the largest 64-bit number odd wraps to a small one, which ends the search.
    for (std::uint64_t odd = number | 1; odd >= number; odd += 2) {
        if (isPrime(odd)) return odd;
    }
    return 0;
}

std::uint64_t Prime::primeLessThanEqual(std::uint64_t number) const {
    if (number < 4) return number < 2 ? 0 : number;
    // The largest odd number not above number: 14 gives 13, 17 stays 17. The search ends at 3 at
    // the latest.
    std::uint64_t odd = (number - 1) | 1;
    while (!isPrime(odd)) odd -= 2;
    return odd;
}

std::vector<std::uint64_t> Prime::primeNumbersInRange(std::uint64_t a, std::uint64_t b) const {
    const auto [first, last] = std::minmax(a, b);
    std::vector<std::uint64_t> primes;
    std::uint64_t prime = primeGreaterThanEqual(first);
    while (prime != 0 && prime <= last) {
        primes.push_back(prime);
        prime = prime == last ? 0 : primeGreaterThanEqual(prime + 1);
    }
    return primes;
}

std::uint64_t Prime::anyPrimeGreaterThanEqual(std::uint64_t number) {
    static const std::vector<std::uint64_t> sizes = tableSizes();
    // Keeps lower_bound from returning the end, which must not be dereferenced.
    if (number < 4 || number > sizes.back()) return number;
    return *std::ranges::lower_bound(sizes, number);
}

}  // namespace Util
