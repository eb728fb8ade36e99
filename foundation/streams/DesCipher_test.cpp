#include "foundation/streams/DesCipher.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>

namespace {

using ksl::iostreams::DesCipher;
using enum DesCipher::Direction;

DesCipher::Block block(std::uint64_t value) {
    DesCipher::Block bytes;
    for (auto& byte : bytes) {
        byte = static_cast<std::uint8_t>(value >> 56);
        value <<= 8;
    }
    return bytes;
}

// The published examples of FIPS 81 and NIST SP 800-17.
TEST(DesCipher, AgreesWithPublishedVectors) {
    const struct {
        std::uint64_t key, plain, enciphered;
    } cases[] = {
        {0, 0, 0x8ca64de9c1b123a7},
        {0x0101010101010101, 0x8000000000000000, 0x95f8a5e5dd31d900},
        {0x0123456789abcdef, 0x4e6f772069732074, 0x3fa40e8a984d4815},
    };
    for (const auto& [key, plain, enciphered] : cases) {
        const DesCipher cipher(block(key));
        EXPECT_EQ(cipher.crypt(block(plain), Encipher), block(enciphered));
        EXPECT_EQ(cipher.crypt(block(enciphered), Decipher), block(plain));
    }
}

TEST(DesCipher, ChainsBlocksAndLeavesTheRest) {
    std::string text = "Now is the time for all rest";
    const std::span bytes(reinterpret_cast<std::uint8_t*>(text.data()), text.size());
    const DesCipher cipher(block(0x0123456789abcdef));
    auto vector = block(0x1234567890abcdef);
    cipher.chain(bytes.first(8), vector, Encipher);
    cipher.chain(bytes.subspan(8), vector, Encipher);
    EXPECT_EQ(std::memcmp(bytes.data(), block(0xe5c7cdde872bf27c).data(), 8), 0);
    EXPECT_EQ(vector, block(0x683788499a7c05f6));
    EXPECT_EQ(text.substr(24), "rest");

    vector = block(0x1234567890abcdef);
    cipher.chain(bytes, vector, Decipher);
    EXPECT_EQ(text, "Now is the time for all rest");
}

}  // namespace
