/*
 * Checks the packets of the compressor byte by byte for tiny images, and for larger ones by
 * expanding them again. The copies that the expansion reports are held against a plain search that
 * tries every place, so the choice of copies is tested as well as the bytes. All tests go through
 * compress() of an image, which answers true on failure.
 */
#include "tools/bitstream/prom/Bs_PromCompress.h"

#include "tools/bitstream/testing/Expansion.h"
#include "tools/bitstream/testing/Samples.h"

namespace {

using namespace samples;
using PromCompression = InFolder;

// 8 MiB, far beyond the output of the tests that use it, so no boundary disturbs their packets.
constexpr std::int64_t kFarBoundary = 0x800000;

std::string compressed(const std::string& bytes, std::int64_t boundary = kFarBoundary) {
    const auto images = imagesOf(BS_PROM_BIN, {{0, bytes}});
    EXPECT_FALSE(images[0]->compress(boundary));
    EXPECT_EQ(images[0]->end, images[0]->data.getnumbytes() - 1);
    return bytesOf(images[0]->data);
}

// Bytes of so few values that they repeat in many ways.
std::string repetitive(std::size_t size, unsigned seed) {
    // Odd seeds leave the four values 0 to 3, even ones mostly 0 with a rare 1, which gives long
    // runs.
    std::string bytes = randomBytes(size, seed);
    for (char& byte : bytes) byte = static_cast<char>(seed % 2 ? byte & 3 : (byte & 63) == 0);
    return bytes;
}

// The length and place of each copy, by trying every place.
std::vector<std::pair<int, int>> copiesByTrying(const std::string& bytes) {
    const auto longest = [&](std::size_t at, std::size_t first, std::size_t end, std::size_t most) {
        std::pair<int, int> best;
        for (std::size_t from = first; from < end; ++from) {
            std::size_t length = 0;
            while (length < most && from + length < end && at + length < bytes.size() &&
                   bytes[from + length] == bytes[at + length])
                ++length;
            // Only a strictly longer copy replaces the best, so the first of equal ones stays, as
            // in the compressor.
            if (static_cast<int>(length) > best.first) best = {length, from % 256};
        }
        return best;
    };
    std::vector<std::pair<int, int>> copies;
    for (std::size_t at = 256; at < bytes.size();) {
        const auto here = longest(at, at - 256, at, 128);
        // The next byte is tried with the same end of history and one byte less to match; a tie
        // keeps the copy that begins here.
        const bool isTaken = here.first >= 3 && longest(at + 1, at - 255, at, 127).first <= here.first;
        if (isTaken) copies.push_back(here);
        at += isTaken ? here.first : 1;
    }
    return copies;
}

TEST_F(PromCompression, BeginsWithLiteralsAndThenCopies) {
    // 128 literals have the control byte 127, which is 0x7F and reversed 0xFE. Of 300 zeros 44
    // remain behind the literals: 44 + 127 is 0xAB, reversed 0xD5, and the copy comes from place
    // 0.
    const std::string literals = "\xFE" + std::string(128, '\0');
    EXPECT_EQ(compressed(""), "");
    EXPECT_EQ(compressed(std::string(256, '\0')), literals + literals);
    EXPECT_EQ(compressed(std::string(300, '\0')), literals + literals + fromHex("D5 00"));
}

TEST_F(PromCompression, TakesTheFirstLongestCopyUnlessTheNextIsLonger) {
    for (unsigned seed = 0; seed < 20; ++seed) {
        const std::string bytes = repetitive(3000 + seed, seed);
        const Expansion result = expand(compressed(bytes));
        EXPECT_EQ(result.bytes, bytes);
        EXPECT_EQ(result.copies, copiesByTrying(bytes));
    }
}

TEST_F(PromCompression, CanBeExpandedFromEveryBoundary) {
    constexpr std::size_t kBoundary = 1024;
    for (unsigned seed = 0; seed < 30; ++seed) {
        const std::string bytes = seed % 3 == 0 ? randomBytes(9000, seed) : repetitive(40000, seed);
        const std::string packets = compressed(bytes, kBoundary);
        ASSERT_GT(packets.size(), kBoundary);
        std::string expanded;
        // Each piece of 1024 bytes is expanded without the earlier ones. It is told only how many
        // bytes came before, since places in the ring count from the start of the image.
        for (std::size_t at = 0; at < packets.size(); at += kBoundary)
            expanded += expand(packets.substr(at, kBoundary), expanded.size()).bytes;
        EXPECT_TRUE(expanded == bytes) << seed;
    }
}

TEST_F(PromCompression, RefusesABoundaryOfNothing) {
    const auto images = imagesOf(BS_PROM_BIN, {{0, std::string(300, 'x')}});
    EXPECT_TRUE(images[0]->compress(0));
    // The refused image keeps its 300 bytes.
    EXPECT_EQ(images[0]->data.getnumbytes(), 300);
    EXPECT_THAT(said(), testing::HasSubstr("boundary 0"));
}

}  // namespace
