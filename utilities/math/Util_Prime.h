#pragma once

#include <cstdint>
#include <vector>

#include "platform/Export.h"

namespace Util {

// Finds prime numbers.
class DORVEL_API Prime {
public:
    enum PrimeCheckMethod {
        TRIAL_DIVISION,  // makes no mistake
        WITNESS,         // may take another odd number for a prime, the less likely the more trials it has
    };

    void checkPrimeBy(PrimeCheckMethod method) { method_ = method; }
    // How many trials the method WITNESS has. With fewer than 2 it takes every odd number for a prime.
    void setMaxTrialsForWitnessCheck(std::uint64_t trials) { maxTrials_ = trials; }

    bool isPrime(std::uint64_t number) const;
    // The nearest prime, which may be `number` itself; 0 when 64 bits hold none.
    std::uint64_t primeGreaterThanEqual(std::uint64_t number) const;
    std::uint64_t primeLessThanEqual(std::uint64_t number) const;
    // The primes between the two numbers, which are included, in ascending order.
    std::vector<std::uint64_t> primeNumbersInRange(std::uint64_t a, std::uint64_t b) const;

    // A prime that is a little larger than `number`, found without a search: a good size for a hash table.
    // Below 4 and above 2056468787 the answer is `number` itself.
    static std::uint64_t anyPrimeGreaterThanEqual(std::uint64_t number);

private:
    PrimeCheckMethod method_ = TRIAL_DIVISION;
    std::uint64_t maxTrials_ = 100;
};

}  // namespace Util
