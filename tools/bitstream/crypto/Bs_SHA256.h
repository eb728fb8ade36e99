#pragma once

#include <bit>
#include <cstdint>

#include "platform/Export.h"

class BS_BITSTREAM;

// The digest of FIPS 180-2 for programs that authenticate configuration data, of any number of bits.
class DORVEL_API Bs_SHA256 {
public:
    // Appends the padding and the length to a message. Every message needs them before its digest is
    // computed.
    static void AddLengthPadding(BS_BITSTREAM& message);
    // Appends the 256 bits to `digest`. False, after an error message, for a message that isn't padded.
    static bool ComputeMessageDigest(BS_BITSTREAM& digest, const BS_BITSTREAM& message);

    // The functions of the standard; "c_" stands for its capital letter.
    using Word = std::uint32_t;
    static constexpr Word Ch(Word x, Word y, Word z) { return (x & y) ^ (~x & z); }
    static constexpr Word Maj(Word x, Word y, Word z) { return (x & y) ^ (x & z) ^ (y & z); }
    static constexpr Word c_sigma_0(Word x) { return std::rotr(x, 2) ^ std::rotr(x, 13) ^ std::rotr(x, 22); }
    static constexpr Word c_sigma_1(Word x) { return std::rotr(x, 6) ^ std::rotr(x, 11) ^ std::rotr(x, 25); }
    static constexpr Word sigma_0(Word x) { return std::rotr(x, 7) ^ std::rotr(x, 18) ^ x >> 3; }
    static constexpr Word sigma_1(Word x) { return std::rotr(x, 17) ^ std::rotr(x, 19) ^ x >> 10; }
};
