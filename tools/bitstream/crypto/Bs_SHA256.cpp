/*
 * Computes SHA-256 digests of bit streams, with constants derived at compile time. A caller first
 * pads the message in place with AddLengthPadding() and then passes it to ComputeMessageDigest(),
 * which folds one block of 512 bits after the other into a running hash. The order matters, since
 * a length that is no multiple of a block is refused.
 */
#include "tools/bitstream/crypto/Bs_SHA256.h"

#include <algorithm>
#include <array>

#include "platform/ByteReader.h"
#include "tools/bitstream/bits/BS_BITSTREAM.h"
#include "tools/bitstream/detail/Messages.h"

namespace {

using Word = Bs_SHA256::Word;
using Hash = std::array<Word, 8>;

constexpr int kBlockBits = 512;
constexpr int kLengthBits = 64;
constexpr std::size_t kBlockWords = 16;
constexpr std::size_t kRounds = 64;

// The first 32 bits behind the point of a small number's square or cube root.
constexpr Word fractionOfRoot(unsigned number, int degree) {
    using Wide = unsigned __int128;
    // Scaling by 2^32 for each degree makes the integer root carry 32 fraction bits. The loop then
    // settles the root bit by bit from the top.
    const Wide scaled = Wide{number} << 32 * degree;
    std::uint64_t root = 0;
    for (std::uint64_t bit = std::uint64_t{1} << 36; bit != 0; bit >>= 1) {
        Wide power = 1;
        for (int i = 0; i < degree; ++i) power *= root | bit;
        if (power <= scaled) root |= bit;
    }
    // The cast drops the whole part: the square root of 2 gives 0x16A09E667, which leaves
    // 0x6A09E667.
    return static_cast<Word>(root);
}

// The constants of the standard are such fractions for the first prime numbers.
template <std::size_t kCount>
constexpr std::array<Word, kCount> rootsOfPrimes(int degree) {
    std::array<Word, kCount> words{};
    for (unsigned number = 2, found = 0; found < kCount; ++number) {
        unsigned divisor = 2;
        while (number % divisor != 0) ++divisor;
        // The smallest divisor above 1 is the number itself only for a prime.
        if (divisor == number) words[found++] = fractionOfRoot(number, degree);
    }
    return words;
}

constexpr Hash kInitialHash = rootsOfPrimes<8>(2);
constexpr auto kRoundConstants = rootsOfPrimes<kRounds>(3);

std::array<Word, kRounds> scheduleOfNextBlock(platform::ByteReader& in) {
    std::array<Word, kRounds> words;
    for (std::size_t t = 0; t < kBlockWords; ++t) words[t] = in.u32BigEndian();
    for (std::size_t t = kBlockWords; t < kRounds; ++t) {
        words[t] = Bs_SHA256::sigma_1(words[t - 2]) + words[t - 7] + Bs_SHA256::sigma_0(words[t - 15]) +
                   words[t - 16];
    }
    return words;
}

void compress(Hash& hash, const std::array<Word, kRounds>& schedule) {
    Hash working = hash;
    for (std::size_t t = 0; t < kRounds; ++t) {
        // These names are copies, so `working` can be overwritten below while they are in use.
        const auto [a, b, c, d, e, f, g, h] = working;
        const Word first =
            h + Bs_SHA256::c_sigma_1(e) + Bs_SHA256::Ch(e, f, g) + kRoundConstants[t] + schedule[t];
        const Word second = Bs_SHA256::c_sigma_0(a) + Bs_SHA256::Maj(a, b, c);
        working = {first + second, a, b, c, d + first, e, f, g};
    }
    // Adding the hash from before the block chains the blocks together.
    std::ranges::transform(hash, working, hash.begin(), std::plus());
}

}  // namespace

void Bs_SHA256::AddLengthPadding(BS_BITSTREAM& message) {
    // Taken before anything is appended, since the padding ends with the length of the message
    // alone.
    const std::int64_t length = message.getnumbits();
    message.addbit(1);
    // A message of 24 bits gets 423 zeros and fills one block. With 448 bits the length no longer
    // fits, so 511 zeros lead into a second block. The outer remainder gives 0 for 447 bits, which
    // fit exactly.
    message.addbits(0, (kBlockBits - (length + 1 + kLengthBits) % kBlockBits) % kBlockBits);
    message.addvalue(length, kLengthBits);
}

bool Bs_SHA256::ComputeMessageDigest(BS_BITSTREAM& digest, const BS_BITSTREAM& message) {
    if (message.getnumbits() % kBlockBits != 0) {
        BS_MESSAGE.issueError(
            "Incorrect message length %d for SHA256 computation. It should be a multiple of %d.\n",
            message.getnumbits(), kBlockBits);
        return false;
    }
    Hash hash = kInitialHash;
    for (platform::ByteReader in(message.bytes()); in.remaining() > 0;)
        compress(hash, scheduleOfNextBlock(in));
    // The words go behind whatever `digest` already holds.
    for (const Word word : hash) digest.addvalue(word, 32);
    return true;
}
