/*
 * Checks the cipher and the digest against published examples and then covers what they refuse.
 * The helpers expand a key and encrypt a string in place, and the messages that the code issues
 * are read back through said().
 */
#include "tools/bitstream/crypto/Bs_AES.h"
#include "tools/bitstream/crypto/Bs_SHA256.h"
#include "tools/bitstream/testing/Samples.h"

namespace {

using namespace samples;
using testing::HasSubstr;
using Crypto = InFolder;

const std::uint8_t* raw(const std::string& bytes) {
    return reinterpret_cast<const std::uint8_t*>(bytes.data());
}

std::unique_ptr<Bs_AES> cipherWith(const std::string& key) {
    // The key's length selects its size: 16, 24 or 32 bytes make 4, 6 or 8 words. For other
    // lengths Create() gives null, so the tests keep to these.
    auto cipher = Bs_AES::Create(4, static_cast<std::uint32_t>(key.size() / 4));
    cipher->SetKey(raw(key));
    cipher->InitKeySchedule();
    return cipher;
}

std::string encrypted(const Bs_AES& cipher, std::string text) {
    // Input and output are the same memory, so each use also checks encryption in place.
    cipher.Encrypt(reinterpret_cast<std::uint8_t*>(text.data()), raw(text), static_cast<int>(text.size()));
    return text;
}

// FIPS-197, appendix C.
TEST_F(Crypto, CipherGivesTheExamplesOfTheStandard) {
    const std::string key = fromHex("000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f");
    const std::string plain = fromHex("00112233445566778899aabbccddeeff");
    for (const auto& [size, expected] : {std::pair{16, "69c4e0d86a7b0430d8cdb78070b4c55a"},
                                         {24, "dda97ca4864cdfe06eaf70a0ec0d7191"},
                                         {32, "8ea2b7ca516745bfeafc49904b496089"}}) {
        const auto cipher = cipherWith(key.substr(0, size));
        cipher->SetMode(AES_ECB);
        // Two equal blocks must give equal cipher text in ECB mode; chaining would make the second
        // one differ.
        EXPECT_EQ(encrypted(*cipher, plain + plain), fromHex(expected) + fromHex(expected));
    }
}

// NIST SP 800-38A, F.2.1, whose vector 000102030405... is given with the bits of each word reversed.
TEST_F(Crypto, CipherChainsBlocksFromTheReflectedVector) {
    const auto cipher = cipherWith(fromHex("2b7e151628aed2a6abf7158809cf4f3c"));
    // The first word is 00010203 with its 32 bits reversed: the byte 03 becomes c0 and comes
    // first.
    cipher->SetIV(raw(fromHex("c0408000 e060a020 d0509010 f070b030")));
    // Created for a longer key on purpose, so the assignment has to replace the number of rounds
    // and the sizes of key and schedule too.
    Bs_AES copy(4, 8);
    copy = *cipher;
    // The copy must still encrypt after this, which shows that it has a schedule of its own.
    cipher->ClrKeySchedule();
    EXPECT_EQ(encrypted(copy, fromHex("6bc1bee22e409f96e93d7e117393172a ae2d8a571e03ac9c9eb76fac45af8e51")),
              fromHex("7649abac8119b246cee98e9b12e9197d 5086cb9b507219ee95db113a917678b2"));
    // Printed after encrypting, the vector still has its first value, and in the reflected order
    // 0, 1, 2, 3.
    copy.PrintIV();
    EXPECT_THAT(said(), testing::ContainsRegex("Initial Vector: 0\\s+1\\s+2\\s+3 4\\s"));
}

TEST_F(Crypto, CipherRefusesWhatIsNoStandardBlock) {
    EXPECT_FALSE(Bs_AES::Create(5, 4));
    EXPECT_FALSE(Bs_AES::Create(4, 5));
    const std::string plain(20, 'x');
    // Of 20 bytes, the first 16 are encrypted and the last four stay as they were.
    EXPECT_THAT(encrypted(*cipherWith(std::string(16, 'k')), plain), testing::EndsWith("xxxx"));
    EXPECT_THAT(said(), HasSubstr("last 4 bytes"));
    // This cipher has no key schedule either, but the block size is checked first and decides the
    // message.
    EXPECT_EQ(encrypted(*Bs_AES::Create(8, 4), plain + plain), plain + plain);
    EXPECT_THAT(said(), HasSubstr("Blocks of 8 words"));
}

TEST_F(Crypto, CipherWritesNothingWithoutAScheduleOfItsKey) {
    const std::string key(16, 'k'), plain(16, 'x');
    const auto cipher = cipherWith(key);
    // Even setting the same key again discards the schedule.
    cipher->SetKey(raw(key));
    EXPECT_EQ(encrypted(*cipher, plain), plain);
    EXPECT_THAT(said(), HasSubstr("no key schedule"));
}

TEST_F(Crypto, CipherReadsKeysFromDigits) {
    std::array<std::uint8_t, 4> bytes = {9, 9, 9, 9};
    // Five digits make three bytes, the last one from the single digit c, and the fourth byte
    // keeps its 9.
    Bs_AES::CvtHex2Bin(bytes.data(), 4, "0aFFc");
    EXPECT_THAT(bytes, testing::ElementsAre(0x0A, 0xFF, 0x0C, 9));
    // Here the count ends the conversion: only the first pair is used.
    Bs_AES::CvtHex2Bin(bytes.data(), 1, "1234");
    EXPECT_THAT(bytes, testing::ElementsAre(0x12, 0xFF, 0x0C, 9));
}

// FIPS 180-2, appendix B.
TEST_F(Crypto, DigestGivesTheExamplesOfTheStandard) {
    // The lengths exercise the padding: 24 bits fit into one block with it, 448 bits need a second
    // one, and the million letters fill 15625 blocks exactly, so the padding is a block by itself.
    const std::pair<std::string, const char*> examples[] = {
        {"abc", "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad"},
        {"abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq",
         "248d6a61d20638b8e5c026930c3e6039a33ce45964ff2167f6ecedd419db06c1"},
        {std::string(1'000'000, 'a'), "cdc76e5c9914fb9281a1c7e284d73e67f1809a48a497200e046d39ccc7112cd0"},
    };
    for (const auto& [text, expected] : examples) {
        // The text already in the digest must survive, since the result is appended.
        BS_BITSTREAM message = streamOf(text), digest = streamOf("before");
        Bs_SHA256::AddLengthPadding(message);
        EXPECT_TRUE(Bs_SHA256::ComputeMessageDigest(digest, message));
        EXPECT_EQ(bytesOf(digest), "before" + fromHex(expected));
    }
}

TEST_F(Crypto, DigestRefusesAMessageWithoutPadding) {
    BS_BITSTREAM digest;
    EXPECT_FALSE(Bs_SHA256::ComputeMessageDigest(digest, streamOf("abc")));
    // A refused message leaves the digest untouched.
    EXPECT_EQ(digest.getnumbits(), 0);
    EXPECT_THAT(said(), HasSubstr("Incorrect message length 24"));
}

}  // namespace
